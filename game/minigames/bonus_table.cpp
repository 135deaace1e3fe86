/*
 * Fills the bonus table once, when its view loads. A tier's prize goes to the slot at its amount
 * minus one, so amount 1 uses the first slot. Tiers without a prize or a slot are skipped.
 */
#include "game/minigames/bonus_table.h"

#include "game/catalogue/package.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/minigames/square_minigame_feature.h"

namespace Engine {

REGISTER_SCREEN(BonusTableView, BonusTableViewController);

void BonusTableViewController::OnViewLoaded() {
    const auto& minigame = GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    if (!minigame) return;
    const auto& prizes = View()->_prizes;
    for (const auto& [amount, prize] : minigame->BaseData().BonusTiersTable)
        if (prize && amount >= 1 && amount <= static_cast<int>(prizes.size()))
            GetService<InventoryBingoService>()->Display(prize->Items, *prizes[static_cast<std::size_t>(amount) - 1]);
}

}  // namespace Engine
