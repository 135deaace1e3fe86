// The data that the screens of a saga share. A saga has tracks, a track tells stories, and each stop of a story has a
// jigsaw.
//
// assets/catalogue/saga.json contains the tracks and their stops. assets/catalogue/sagas/ contains the rooms and the
// jigsaws. practice/stories.json contains the text that belongs to each jigsaw piece. A room belongs to the track
// whose leading room has the same collection. The `asset` of a track is the name of its road's template, which adds
// scenery to the template "sagas/Road". RoadTrack.json places stops and props.
#pragma once

#include <memory>
#include <string>

#include "game/sagas/saga.h"

namespace Engine {

class PendingReward;

// A stop on a saga's road. It is done when the player owns every piece of its jigsaw. The jigsaw is a tier of the
// track's collection.
using SagaEpisode = SagaTrackStory::SagaStoryLevel;

// Whether a saga is running now.
enum class SagaState { InActive = 0, Active = 1, StartSoon = 2, EndSoon = 3 };
BOOST_DESCRIBE_ENUM(SagaState, InActive, Active, StartSoon, EndSoon)

// All sagas, by the names that the server uses.
enum class SagaType { nosaga = 0, weekendsaga = 1, christmassaga = 2, fairytalesaga = 3 };
BOOST_DESCRIBE_ENUM(SagaType, nosaga, weekendsaga, christmassaga, fairytalesaga)

// A stop, with its track and its story.
struct EpisodeData {
    // `currentEpisodeId`: the id of the stop that the player has reached on this track.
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
    // The index of the stop in its story.
    int EpisodeControllerIndex;
    // Whether this is the last stop of its story.
    bool IsFinal;
};

// The story that a track shows.
struct StoryData {
    StoryData(const GameContentSagaTrack& track, int storyIndex) : SagaTrack(&track), StoryIndex(storyIndex) {}

    const GameContentSagaTrack* SagaTrack;
    int StoryIndex;
};

// A finished stop that hasn't been celebrated on the road yet.
struct CompletedEpisodeData {
    const SagaEpisode* CompletedEpisode = nullptr;
    // The chests that fly during the celebration. Null if the prize contains none, or if the player has them already.
    std::shared_ptr<PendingReward> Chests;
};

// How many pieces of a stop's jigsaw the player has, and how many there are.
struct CollectibleCount {
    int current = 0;
    int max = 0;
};

}  // namespace Engine
