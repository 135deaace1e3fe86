/*
 * Fills in the two example rows; a RewardRow leaves the drawing of its items to the inventory
 * service, which must be available by then.
 */
#include "tests/game/showroom_rows.h"

#include "framework/texts/player_texts.h"
#include "game/inventory/inventory_bingo_service.h"

namespace Showroom {

STAGE_REGISTER(PlayerRow);
STAGE_REGISTER(RewardRow);

void PlayerRow::Show(const std::string& name, const std::string& note) {
    constexpr std::size_t LongestName = 18;
    _picture->Show({});
    _name->SetText(NameUtils::ForLabel(name, LongestName));
    _note->SetText(note);
    // Hiding the object, rather than only clearing its text, lets the name take the middle.
    _note->GetObject().SetActive(!note.empty());
}

void RewardRow::Show(const std::string& title, const pellavo::Items& items) {
    _title->SetText(title);
    GetService<InventoryBingoService>()->Display(items, *_rewards);
}

}  // namespace Showroom
