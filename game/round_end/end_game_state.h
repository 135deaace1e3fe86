// After a round: the ride through what the player has won, and all that follows before he goes on.
#pragma once

#include "framework/engine.h"
#include "framework/states/fsm_state.h"
#include "game/session/step.h"

namespace Engine {

class EndGameState final : public FSMState {
public:
    // What the round brought besides its rewards is told after the ride.
    explicit EndGameState(const Steps& afterRide) : _afterRide(afterRide) {
        // The end-of-round controllers ask for popups when their time has come.
        TriggerPopupsAutomatically = false;
    }

private:
    // Its popups may follow those of the round.
    bool ClosePopupsOnEnter() const override { return false; }
    void OnStateEnter(ResultCallback onComplete) override { onComplete({}); }
    void OnStateReady(const Result<>& result) override;
    void ShowEndGamePopup(ResultCallback onComplete);

    const Steps& _afterRide;
};

}  // namespace Engine
