// Shared by the popups that show the stops of a story.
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

// The index of the last stop of a story that can be shown: the current stop, or the end of the story if the current
// stop is in another one.
int LastOpenStop(const GameContentSagaTrack& track, const SagaTrackStory& story, const SagaFeature& sagas);

}  // namespace Engine
