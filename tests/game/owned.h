#pragma once

#include "game/inventory/inventory_bingo_service.h"
#include "tests/game/game.h"

namespace Engine {

// How much of something the player owns, as his top bar shows it.
inline std::int64_t Has(ItemType type) {
    return Game::GetService<InventoryBingoService>()->GetAmount(type)->GetAmount();
}

}  // namespace Engine
