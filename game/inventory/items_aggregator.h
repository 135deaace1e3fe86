// Merges the entries of a reward: into one for each currency, and one for each id of most artifacts. Chests stay
// separate.
#pragma once

namespace pellavo {
class Items;
}

namespace Engine::ItemsAggregator {

// Only for showing the reward: deposit the original, because the ids of power-ups and cards get lost.
pellavo::Items Aggregate(const pellavo::Items& items);

}  // namespace Engine::ItemsAggregator
