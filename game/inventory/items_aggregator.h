// Rewards that arrive in pieces, as one: a row for each currency, and for most artifacts one for each id. Chests stand
// one by one.
#pragma once

namespace pellavo {
class Items;
}

namespace Engine::ItemsAggregator {

// Ids of power-ups and cards are lost, so show the result and deposit the original.
pellavo::Items Aggregate(const pellavo::Items& items);

}  // namespace Engine::ItemsAggregator
