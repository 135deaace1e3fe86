// Works in a room of a saga: leads the player to another room when the track changes its game, and back to the road
// when the stop is done. Players who have cards play them first.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class SagaTrackRoomRotationController;

class SagaRoomController final : public BaseController<> {
public:
    // Called when the room has appeared. Explains its game, unless that was the last game explained, or the track
    // always has the same one.
    void ShowInfoPopup();

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // Leads the player on, unless they have cards.
    void GoOn();
    bool IsFree() const;

    std::shared_ptr<SagaTrackRoomRotationController> _currentRotation;
    // A trade in this room has completed the jigsaw.
    bool _isStopDone = false;
    bool _isLeaving = false;
};

}  // namespace Engine
