// Works in a room of a saga. Takes the player to another room when the track changes its game, and back to the road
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
    // Takes the player to the track's next room if its game has changed, or out of the room if the stop is done or the
    // saga has ended. Does nothing while the player has cards.
    void GoOn();
    // Whether the player has no cards, and isn't buying any.
    bool IsFree() const;

    std::shared_ptr<SagaTrackRoomRotationController> _currentRotation;
    // Whether a trade in this room has completed the jigsaw.
    bool _isStopDone = false;
    bool _isLeaving = false;
};

}  // namespace Engine
