// A saga: an event with tracks. Each track tells stories, and is played in one room at a time.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/time_utils.h"
#include "framework/engine.h"
#include "game/catalogue/room.h"

namespace pellavo {
class SagasFetchResponse_Saga;
class SagasFetchResponse_Track;
}  // namespace pellavo

namespace Engine {

struct GameContentSagaTrack;
class SagaTrackRoomRotationController;
struct GameContentCollection;
struct GameContentModel;

struct SagaTrackStory {
    struct SagaStoryLevel {
        // The room in which the track is played now.
        const GameContentRoom* Room() const;

        std::string Name;
        // The id of this stop. It is also the tier of the track's collection that contains the stop's jigsaw.
        int RollingGroup = 0;
        bool ComingSoon = false;
        const GameContentSagaTrack* Track = nullptr;
    };

    std::string Name;
    std::vector<SagaStoryLevel> Levels;
};

struct GameContentSagaTrack final : RoomGroup {
    GameContentSagaTrack(const pellavo::SagasFetchResponse_Track& track, const GameContentModel& content);
    GameContentSagaTrack(const GameContentSagaTrack&) = delete;

    // Starts the rotation, which gives the track another room from time to time.
    void SetRoomRotationManager(std::shared_ptr<SagaTrackRoomRotationController> roomRotationController);
    const std::shared_ptr<SagaTrackRoomRotationController>& RoomRotationController() const {
        return _roomRotationController;
    }
    // If the catalogue doesn't have this room, logs an error and keeps the current room.
    void SetCurrentRoom(int currentCycleRoomId);

    const std::string AssetName;
    const int UnlockLevel;
    const std::string RoomRotation;
    // The track's collection. Null if the catalogue doesn't have it.
    const GameContentCollection* const Collection;
    // The room in which the track is played now. Null until the server has said which one it is.
    const GameContentRoom* Room = nullptr;
    std::vector<SagaTrackStory> Stories;

private:
    const GameContentModel& _content;
    std::shared_ptr<SagaTrackRoomRotationController> _roomRotationController;
};

// A saga as the server describes it. SagaFeature fetches the sagas: they aren't part of GameContentModel.
struct GameContentSaga {
    GameContentSaga(const pellavo::SagasFetchResponse_Saga& saga, const GameContentModel& content);

    std::string Hri;
    std::string Title;
    std::string AssetName;
    Foundation::Recurrence Recurrence;
    std::vector<std::unique_ptr<GameContentSagaTrack>> Tracks;
};

}  // namespace Engine
