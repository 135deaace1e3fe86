// What the screens of a saga tell each other: a saga has tracks, a track tells stories, and each stop of a story is a
// jigsaw.
//
// Sagas, stops and rooms stand in assets/catalogue/saga.json and sagas/, the paragraphs behind the pieces in
// practice/stories.json. A room belongs to the track whose collection it has. A road is a template on "sagas/Road",
// called as its track's `asset` says, and brings scenery; RoadTrack.json places stops and props.
#pragma once

#include <memory>
#include <string>

#include "game/sagas/saga.h"

namespace Engine {

class PendingReward;

// A stop. It is done when the player owns every piece of its jigsaw, which is a tier of the track's collection.
using SagaEpisode = SagaTrackStory::SagaStoryLevel;

// What is going on with a saga right now.
enum class SagaState { InActive = 0, Active = 1, StartSoon = 2, EndSoon = 3 };
BOOST_DESCRIBE_ENUM(SagaState, InActive, Active, StartSoon, EndSoon)

// The sagas that there are, by the names that the server gives them.
enum class SagaType { nosaga = 0, weekendsaga = 1, christmassaga = 2, fairytalesaga = 3 };
BOOST_DESCRIBE_ENUM(SagaType, nosaga, weekendsaga, christmassaga, fairytalesaga)

// One stop, as its road shows it.
struct EpisodeData {
    // `currentEpisodeId`: the stop of the track that the player stands at.
    EpisodeData(const GameContentSagaTrack& track, const SagaEpisode& episode, int currentEpisodeId,
        const SagaTrackStory& story, int episodeControllerIndex, bool isFinal)
        : Track(&track),
          Episode(&episode),
          CurrentEpisodeId(currentEpisodeId),
          Story(&story),
          EpisodeControllerIndex(episodeControllerIndex),
          IsFinal(isFinal) {}

    const GameContentSagaTrack* Track;
    const SagaEpisode* Episode;
    int CurrentEpisodeId;
    const SagaTrackStory* Story;
    // Its place in the story.
    int EpisodeControllerIndex;
    // The last one of its story.
    bool IsFinal;
};

// Which story of a track shows.
struct StoryData {
    StoryData(const GameContentSagaTrack& track, int storyIndex) : SagaTrack(&track), StoryIndex(storyIndex) {}

    const GameContentSagaTrack* SagaTrack;
    int StoryIndex;
};

// A stop that the player has finished, and that the road has not celebrated yet.
struct CompletedEpisodeData {
    const SagaEpisode* CompletedEpisode = nullptr;
    // They fly there. Nothing when he has them already.
    std::shared_ptr<PendingReward> Chests;
};

// The pieces of a stop that the player owns, and all there are.
struct CollectibleCount {
    int current = 0;
    int max = 0;
};

}  // namespace Engine
