/*
 * Merges entries in a copy of the bundle, leaving currencies and artifacts to pellavo::Aggregate
 * and joining the cards itself.
 */
#include "game/inventory/items_aggregator.h"

#include "protocol/bundles/items.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

pellavo::Items ItemsAggregator::Aggregate(const pellavo::Items& items) {
    pellavo::Items merged = items;
    auto& container = *merged.mutable_container();
    if (container.has_currencies()) pellavo::Aggregate(*container.mutable_currencies());
    if (container.has_artifacts()) pellavo::Aggregate(*container.mutable_artifacts());
    if (container.cards().data_size() > 1) {
        auto& cards = *container.mutable_cards()->mutable_data();
        std::int64_t sum = 0;
        for (const auto& card : cards) sum = stage::WrappingAdd(sum, card.amount());
        // Keeps the last card with its other fields and gives it the sum: amounts 2, 3 and 4 leave
        // the third card, with 9.
        cards.DeleteSubrange(0, cards.size() - 1);
        cards[0].set_amount(sum);
    }
    return merged;
}

}  // namespace Engine
