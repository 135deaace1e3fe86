// A saga: an event whose tracks tell stories, each in one room at a time.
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
        // The room that the track plays in right now.
        const GameContentRoom* Room() const;

        std::string Name;
        // A tier of the track's collection, which is also the level's id.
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

    // Also starts it: from then on the track changes its rooms.
    void SetRoomRotationManager(std::shared_ptr<SagaTrackRoomRotationController> roomRotationController);
    const std::shared_ptr<SagaTrackRoomRotationController>& RoomRotationController() const {
        return _roomRotationController;
    }
    // A room that does not exist changes nothing.
    void SetCurrentRoom(int currentCycleRoomId);

    const std::string AssetName;
    const int UnlockLevel;
    const std::string RoomRotation;
    // Nothing when the catalogue does not know it.
    const GameContentCollection* const Collection;
    // Nothing before the server has told.
    const GameContentRoom* Room = nullptr;
    std::vector<SagaTrackStory> Stories;

private:
    const GameContentModel& _content;
    std::shared_ptr<SagaTrackRoomRotationController> _roomRotationController;
};

// Comes from the server, not with the catalogue.
struct GameContentSaga {
    GameContentSaga(const pellavo::SagasFetchResponse_Saga& saga, const GameContentModel& content);

    std::string Hri;
    std::string Title;
    std::string AssetName;
    Foundation::Recurrence Recurrence;
    std::vector<std::unique_ptr<GameContentSagaTrack>> Tracks;
};

}  // namespace Engine
