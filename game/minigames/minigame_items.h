// What is won in a minigame, as its cells and counters show it: one kind of thing, and how many.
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
    // Which token of a game it is, as its configuration counts them.
    std::int64_t SubType = -1;
    // The bundle that it comes from. Nothing for a sum.
    std::shared_ptr<const pellavo::Items> Items;
    // Its row in a reward.
    stage::Ref<ItemPair> PrizeItemPair;

    STAGE_DESCRIBE(MinigameItemData, (), Type, Amount, SubType)
};

// What tokens mean in a step of a game. The later ones go first.
struct MinigameTokenRoles {
    std::vector<std::string> Fails, Jackpots;
    std::string Mega, Bonus, Roll;

    // None for a token that means nothing there.
    MinigameItemType Of(const std::string& tokenId) const;
};

// Of several kinds in a bundle the last one is shown, of several entries the first. The log tells of both.
MinigameItemData ToMinigameItem(
    const pellavo::Items& items, const MinigameTokenRoles& roles, const FeatureResolver& features);

}  // namespace Engine
