// Takes the player out of a saga's room when it is time to leave: to another room when the game changes, or back to the
// saga's road when the player has completed the jigsaw of the current stop. Players who have cards play them first.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class SagaTrackRoomRotationController;

class SagaRoomController final : public BaseController<> {
public:
    // Call this when the room has appeared. Opens a popup that explains the room's game, but doesn't explain the same
    // game twice in a row. If the saga's track has only one game, no popup opens.
    void ShowInfoPopup();

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // Takes the player to the next room if the game has changed. Takes them out of the room if the jigsaw of the
    // current stop is complete or the saga has ended. Does nothing while the player has cards.
    void GoOn();
    // Whether the player has no cards, and isn't buying any.
    bool IsFree() const;

    std::shared_ptr<SagaTrackRoomRotationController> _currentRotation;
    // Whether the player has completed the jigsaw of the current stop while they had no cards, for example by trading
    // pieces.
    bool _isStopDone = false;
    bool _isLeaving = false;
};

}  // namespace Engine
