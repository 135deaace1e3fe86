// The state after a round: the ride that shows what the player has won, and everything that follows it.
#pragma once

#include "framework/engine.h"
#include "framework/states/fsm_state.h"
#include "game/session/step.h"

namespace Engine {

class EndGameState final : public FSMState {
public:
    // `afterRide` contains the steps that collect the round's minigame tokens and lanterns, and offer the prizes for
    // luggage labels, which are the tokens of sagas.
    explicit EndGameState(const Steps& afterRide) : _afterRide(afterRide) {
        // Don't open waiting popups as soon as this state is ready: the ride comes first. They open when its popup has
        // closed.
        TriggerPopupsAutomatically = false;
    }

private:
    // Popups that opened during the round may stay open.
    bool ClosePopupsOnEnter() const override { return false; }
    void OnStateEnter(ResultCallback onComplete) override { onComplete({}); }
    void OnStateReady(const Result<>& result) override;
    void ShowEndGamePopup(ResultCallback onComplete);

    const Steps& _afterRide;
};

}  // namespace Engine
