// Now and then the line plays another game: follows the rooms that a track plays in, one after another.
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
        // What its room has besides: boosters, by the names that the catalogue gives them.
        std::vector<std::string> ComplementaryTimedBoosters;
        std::string GameplayName;
        // Names of the icons that show.
        std::vector<std::string> GameplayIcons;
    };

    stage::Event<> OnCycleUpdated;

    CycleData CurrentCycle, NextCycle;
    // Milliseconds since 1970. Nothing is planned while it is below 1.
    std::int64_t NextCycleAt = 0;

    // Tells the track its room, now and whenever that changes.
    void Init(GameContentSagaTrack& track);
    // Asks the server which game it is.
    void Fetch(ResultCallback onComplete = {});
    // What is known is old, or nothing: whoever needs it asks first.
    bool RotationFetchNeeded() const { return _isFetchNeeded; }
    // It is always the same game.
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

}  // namespace Engine
