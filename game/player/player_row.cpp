/*
 * Fills one row of a list with a player's data and looks up the action buttons placed below it in
 * the hierarchy.
 */
#include "game/player/player_row.h"

#include <algorithm>

#include "framework/texts/player_texts.h"

namespace Engine {

STAGE_REGISTER(PlayerRow);

void PlayerRow::Show(const Player& player) {
    constexpr std::size_t LongestName = 18;
    _picture->Show({.PictureId = player.PictureId, .Fbuid = player.FacebookId, .UserId = player.UserId});
    _name->SetText(NameUtils::ForLabel(player.Name, LongestName));
    _note->SetText(player.Note);
    // Set in both directions, so that a row filled again for another player gets back a note that
    // was hidden before.
    _note->GetObject().SetActive(!player.Note.empty());
}

// Null if no button matches, so callers asking for a particular name must be prepared for that.
stage::Ref<ExtendedButton> PlayerRow::Button(std::string_view name) const {
    const auto buttons = GetObject().FindAllInChildren<ExtendedButton>();
    const auto found = std::ranges::find_if(
        buttons, [name](const auto* button) { return name.empty() || button->GetObject().Name() == name; });
    return found == buttons.end() ? nullptr : *found;
}

}  // namespace Engine
