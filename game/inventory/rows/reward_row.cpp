/*
 * Fills the row for one reward: an empty title hides the title's object, and the inventory service
 * draws the items into the package view.
 */
#include "game/inventory/rows/reward_row.h"

#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

STAGE_REGISTER(RewardRow);

void RewardRow::Show(const std::string& title, const pellavo::Items& items) {
    _title->SetText(title);
    _title->GetObject().SetActive(!title.empty());
    GetService<InventoryBingoService>()->Display(items, *_rewards);
}

}  // namespace Engine
