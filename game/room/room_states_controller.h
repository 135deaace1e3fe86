// Follows the player through a room: they buy cards, wait for the round, and play it. Exactly one state is active at a
// time.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/round/room_data.h"

namespace Engine {

class IRoomStateController : public BaseController<> {
public:
    // Called for the device's back button.
    virtual void HandleBackButton() = 0;
};

class RoomStatesController final : public BaseController<> {
public:
    // Raised when the screens of a new state are ready.
    stage::Event<RoomSubState> OnStateInitialized;

    void HandleBackButton();

private:
    // Completes when the player can buy cards.
    void OnInitialize(ResultCallback operationComplete) override;
    void OnDispose() override { _cardsInPlay.End(); }
    void Enter(RoomSubState state);
    void Install(std::shared_ptr<IRoomStateController> controller, RoomSubState state);

    std::shared_ptr<IRoomStateController> _currentState;
    // From the purchase of cards to the end of the round, keeps popups with `.WaitsWhileBusy` from opening.
    stage::Subscription _cardsInPlay;
    // Called when the first state is ready.
    ResultCallback _onComplete;
};

// The state in which the player buys cards, and waits until their round begins.
class PurchaseCardsState final : public IRoomStateController {
public:
    void HandleBackButton() override;

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // Leaves this instance of the room if the server is about to close it. Does nothing while a minigame is running.
    void LeaveClosingInstance();
    void OnInstanceClosingStateChange(InstanceClosingState state);

    // Opens the round's screen when the server starts a round for which the player has cards. While the player waits in
    // the state PreGame, PreGameController does this instead.
    stage::Subscription _serverState;
};

}  // namespace Engine
