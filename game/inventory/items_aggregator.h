// Merges entries of a reward that have the same kind and id, such as two amounts of coins. Some kinds stay separate,
// such as chests and album cards.
#pragma once

namespace pellavo {
class Items;
}

namespace Engine::ItemsAggregator {

// Use the result only to show the reward, and deposit the original: the result has a single entry for all power-ups,
// whatever their ids, and one for all bingo cards.
pellavo::Items Aggregate(const pellavo::Items& items);

}  // namespace Engine::ItemsAggregator
