// What the screens about single stops of a story have in common.
#pragma once

#include <memory>

#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/sagas/saga_data.h"

namespace Foundation {
class FeatureResolver;
}

namespace Engine {

struct CollectionData;
class SagaFeature;

// Its jigsaw, with the player's pieces.
std::shared_ptr<CollectionData> JigsawOf(const SagaEpisode& episode, const FeatureResolver& features);

// How far a story can be looked at: to the stop that the player is at, or to its end when that is in another one.
int LastOpenStop(const GameContentSagaTrack& track, const SagaTrackStory& story, const SagaFeature& sagas);

// From the road into the room where this stop is played; he comes back to the same stop.
void PlayStop(const EpisodeData& stop, const FeatureResolver& features, ResultCallback onComplete);

}  // namespace Engine
