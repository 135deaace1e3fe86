// In a room of a saga: follows the line into its next game, and leads back to the road when the stop is done. Whoever
// has cards plays them first.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class SagaTrackRoomRotationController;

class SagaRoomController final : public BaseController<> {
public:
    // When the room is seen: which game it is, once for each. Nothing where a game shows its own rules.
    void ShowInfoPopup();

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // As soon as he has no cards.
    void GoOn();
    bool IsFree() const;

    std::shared_ptr<SagaTrackRoomRotationController> _currentRotation;
    // His jigsaw became whole here, by a trade.
    bool _isStopDone = false;
    bool _isLeaving = false;
};

}  // namespace Engine
