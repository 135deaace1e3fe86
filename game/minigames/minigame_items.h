// An item that is won in a minigame, as cells and counters show it: one kind, and the amount.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "game/inventory/rows/item_pair.h"
#include "game/minigames/minigame_item_type.h"
#include "stage/core/describe.h"

namespace Foundation {
class FeatureResolver;
}
namespace pellavo {
class Items;
}

namespace Engine {

struct MinigameItemData {
    MinigameItemType Type = MinigameItemType::None;
    std::int64_t Amount = 0;
    // The number of the token's image in the game's configuration. -1 if it has none.
    std::int64_t SubType = -1;
    // The bundle that the item was read from. Null if it wasn't read from a bundle, for example for the sum of several
    // items.
    std::shared_ptr<const pellavo::Items> Items;
    // The row that shows this item in a reward popup. Null outside of reward popups.
    stage::Ref<ItemPair> PrizeItemPair;

    STAGE_DESCRIBE(MinigameItemData, (), Type, Amount, SubType)
};

// What tokens mean in a step of a game. If a token is in several of these fields, the last one counts.
struct MinigameTokenRoles {
    std::vector<std::string> Fails, Jackpots;
    std::string Mega, Bonus, Roll;

    // None if the token means nothing in this step.
    MinigameItemType Of(const std::string& tokenId) const;
};

// Returns the item in a bundle. If the bundle contains several items, logs an error and returns one of them.
MinigameItemData ToMinigameItem(
    const pellavo::Items& items, const MinigameTokenRoles& roles, const FeatureResolver& features);

}  // namespace Engine
