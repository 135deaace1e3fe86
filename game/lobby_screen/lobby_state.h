// The state in which the player is in the lobby. Its screens show the deck of rooms and what the player owns, and lead
// to everything else.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/states/fsm_state.h"
#include "game/session/step.h"

namespace Engine {

class PostcardNavigationWidgetController;

class LobbyState final : public FSMState {
public:
    // `whileItOpens` runs each time the lobby's screens load. `firstVisit` runs once after each start of the game, when
    // the lobby is ready. game/shell/steps.cpp lists the steps of both.
    LobbyState(const Steps& whileItOpens, const Steps& firstVisit)
        : _whileItOpens(whileItOpens), _firstVisit(firstVisit) {}

private:
    void OnStateEnter(ResultCallback onComplete) override;
    void OnStateReady(const Result<>& result) override;
    void OnStateExit() override;

    void AddScreens(OperationsQueue& queue);
    void OnLobbyInitialized(const Result<>& result);
    void ReopenWhenUnlocked();
    // Called when the lobby is ready for the first time since the game started. May take a new player to the first
    // round, or return the player to where they were before a restart.
    void BeginFirstVisit();
    // Takes a new player straight to the first round, without showing the lobby.
    void SkipTutorial();
    void OnContinentUpdated();
    void ShowContinent(const std::shared_ptr<PostcardNavigationWidgetController>& next);

    const Steps &_whileItOpens, &_firstVisit;
    std::shared_ptr<PostcardNavigationWidgetController> _postcardWidget;
    // The deck of the next continent, while it is loading. In the meantime, `_postcardWidget` stays visible.
    std::shared_ptr<PostcardNavigationWidgetController> _nextPostcardWidget;
    // Holds back some popups until the game returns the player to the room or saga where they were before a restart.
    stage::Subscription _heldPopups;
    bool _isOnStateEntryFirstTime = true;
    bool _isSkipped = false;
};

}  // namespace Engine
