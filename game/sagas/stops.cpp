/*
 * Finds a stop's jigsaw, and how far into a story the player can look.
 */
#include "game/sagas/stops.h"

#include <algorithm>

#include "framework/core/feature_resolver.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_data.h"
#include "game/sagas/saga_feature.h"

namespace Engine {

std::shared_ptr<CollectionData> JigsawOf(const SagaEpisode& episode, const FeatureResolver& features) {
    return std::make_shared<CollectionData>(CollectionData{.Collection = episode.Track->Collection,
        .Tier = episode.RollingGroup,
        .UserCollectibles = features.Require<CollectibleItemFeature>()->UserCollectibles(),
        .LeadsToCollection = true});
}

int LastOpenStop(const GameContentSagaTrack& track, const SagaTrackStory& story, const SagaFeature& sagas) {
    const SagaEpisode* const current = sagas.TryGetCurrentEpisode(track);
    // Counts available stops only: if the first stop is available, the second is coming soon and
    // the third is current, the result is 1, not 2. A story without available stops gives 0.
    int last = -1;
    for (const SagaEpisode& stop : story.Levels) {
        if (!stop.ComingSoon) ++last;
        if (&stop == current) break;
    }
    return std::max(last, 0);
}

}  // namespace Engine
