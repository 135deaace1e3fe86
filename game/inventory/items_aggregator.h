// Merges the entries of a reward: into one for each currency, and one for each id of most artifacts. Chests stay
// separate.
#pragma once

namespace pellavo {
class Items;
}

namespace Engine::ItemsAggregator {

// Use the result only to show the reward, and deposit the original: the result lacks the ids of power-ups and cards.
pellavo::Items Aggregate(const pellavo::Items& items);

}  // namespace Engine::ItemsAggregator
