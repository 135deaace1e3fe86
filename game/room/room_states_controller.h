// Follows the player through a room: he buys cards, waits with them, plays. Exactly one of these states is alive.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/round/room_data.h"

namespace Engine {

class IRoomStateController : public BaseController<> {
public:
    // The device's back button.
    virtual void HandleBackButton() = 0;
};

class RoomStatesController final : public BaseController<> {
public:
    // Its screens are there.
    stage::Event<RoomSubState> OnStateInitialized;

    void HandleBackButton();

private:
    // Complete when the player can buy cards.
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override { _cardsInPlay.End(); }
    void Enter(RoomSubState state);
    void Install(std::shared_ptr<IRoomStateController> controller, RoomSubState state);

    std::shared_ptr<IRoomStateController> _currentState;
    // From the purchase of cards on.
    stage::Subscription _cardsInPlay;
    // Until the first state is ready.
    ResultCallback _onComplete;
};

// From the purchase of cards until their round begins.
class PurchaseCardsState final : public IRoomStateController {
public:
    void HandleBackButton() override;

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // Not from a small game.
    void LeaveClosingInstance();
    void OnInstanceClosingStateChange(InstanceClosingState state);

    // Once cards are bought, the panel that waits with the player knows when their round begins.
    stage::Subscription _serverState;
};

}  // namespace Engine
