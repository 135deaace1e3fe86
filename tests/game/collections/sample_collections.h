// Changes the game's own catalogue so that it has collections of every kind, to see how they look.
#pragma once

#include <string>

#include "content/gcMain.pb.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/collection_data.h"

namespace Engine {

struct SampleCollection {
    int Id;
    CollectionDisplayType Kind;
    // The number of collectibles in the first set. 0 keeps the collection as it is.
    int Things = 0;
};
inline constexpr SampleCollection SampleCollections[] = {
    {101, CollectionDisplayType::Collection},
    {102, CollectionDisplayType::Collection, 3},
    {103, CollectionDisplayType::Balls},
    {104, CollectionDisplayType::Dishes},
    {105, CollectionDisplayType::Buttons},
    {106, CollectionDisplayType::Collection15, 12},
    {114, CollectionDisplayType::Puzzle},
    {201, CollectionDisplayType::WorldTour},
};

inline void InstallSampleCollections(GameContentFeature& feature) {
    pellavo::GameContent content = feature.GameContent();
    for (const SampleCollection& sample : SampleCollections)
        for (auto& collection : *content.mutable_c_collection()) {
            if (collection.id() != sample.Id) continue;
            collection.set_collection_display_type_id(static_cast<int>(sample.Kind));
            if (sample.Things == 0) continue;
            // Keep only this many collectibles, and put them into one set.
            while (collection.collectible_ids_size() > sample.Things)
                collection.mutable_collectible_ids()->RemoveLast();
            for (auto& collectible : *content.mutable_c_collectible())
                if (std::ranges::count(collection.collectible_ids(), collectible.id()) > 0)
                    collectible.set_rolling_group_id(1);
        }
    feature.Install(content);
}

// Which collectibles the player has: none, every second one, or all. They have several copies of some.
enum class SampleHoldings { Nothing, Half, Everything };
BOOST_DESCRIBE_ENUM(SampleHoldings, Nothing, Half, Everything)

inline CollectibleDictionary HoldingsOf(const GameContentCollection& collection, SampleHoldings holdings) {
    CollectibleDictionary held;
    int place = 0;
    for (const auto& [tier, set] : collection.Collectibles)
        for (const GameContentCollectible* collectible : set)
            if (++place; holdings == SampleHoldings::Everything || (holdings == SampleHoldings::Half && place % 2 == 1))
                held.Set(collectible->Id, place % 3 == 0 ? 5 : 1);
    return held;
}

}  // namespace Engine
