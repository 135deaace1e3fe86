// What the screens about single stops of a story have in common.
#pragma once

#include <memory>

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

}  // namespace Engine
