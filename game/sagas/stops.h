// Functions for the popups that show the stops of a story.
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

// The jigsaw of a stop, with the player's pieces.
std::shared_ptr<CollectionData> JigsawOf(const SagaEpisode& episode, const FeatureResolver& features);

// Returns the index of the last stop that the player can look at in this story: the current stop or, if that is in
// another story, the last stop of this one. Skips stops that aren't available yet.
int LastOpenStop(const GameContentSagaTrack& track, const SagaTrackStory& story, const SagaFeature& sagas);

}  // namespace Engine
