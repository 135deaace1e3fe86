// Knows the current room of a track, and the next one. From time to time, a track changes its room, and with it the
// game that is played there.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace pellavo {
class RoomRotationFetchResponse;
}

namespace Engine {

struct GameContentSagaTrack;

class SagaTrackRoomRotationController final : public BaseController<> {
public:
    struct CycleData {
        int RoomId = 0;
        // The boosters that work in this room, by their names in the catalogue.
        std::vector<std::string> ComplementaryTimedBoosters;
        std::string GameplayName;
        // The names of the game's icons.
        std::vector<std::string> GameplayIcons;
    };

    stage::Event<> OnCycleUpdated;

    CycleData CurrentCycle, NextCycle;
    // Milliseconds since 1970. Below 1 if no change is planned.
    std::int64_t NextCycleAt = 0;

    // Fetches the track's room, and again when it changes while the player is on a saga.
    void Init(GameContentSagaTrack& track);
    // Fetches the current and the next game.
    void Fetch(ResultCallback onComplete = {});
    // Whether the current game is out of date or not known yet. Then call Fetch before using it.
    bool RotationFetchNeeded() const { return _isFetchNeeded; }
    // Whether the next game is the same as the current one.
    bool IsSingleRotation() const { return CurrentCycle.RoomId == NextCycle.RoomId; }

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void DisposeOwned() override;
    void Apply(const pellavo::RoomRotationFetchResponse& answer);
    void WaitFor(double seconds);
    void OnCycleOver();

    GameContentSagaTrack* _track = nullptr;
    TimerPtr _timer;
    bool _isFetchNeeded = true;
};

// Shows the icons of the current game, and hides all others. Each object in `icons` has a name that
// CycleData::GameplayIcons can contain.
void ShowGame(
    const std::vector<stage::Ref<stage::Object>>& icons, const SagaTrackRoomRotationController::CycleData& cycle);

}  // namespace Engine
