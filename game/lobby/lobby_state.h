// Where the player is between rounds: the deck of rooms, all that he owns, and the way to everything else.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/states/fsm_state.h"
#include "game/session/step.h"

namespace Engine {

class PostcardNavigationWidgetController;

class LobbyState final : public FSMState {
public:
    // What is done beside its screens, each time; and once the player has seen it for the first time.
    LobbyState(const Steps& whileItOpens, const Steps& firstVisit)
        : _whileItOpens(whileItOpens), _firstVisit(firstVisit) {}

private:
    void OnStateEnter(ResultCallback onComplete) override;
    void OnStateReady(const Result<>& result) override;
    void OnStateExit() override;

    void AddScreens(OperationsQueue& queue);
    void OnLobbyInitialized(const Result<>& result);
    void OpenOnceUnlocked();
    // Once in each run of the game, when the lobby has been seen.
    void BeginFirstVisit();
    // Who is taken into his first round at once sees nothing of the lobby.
    void SkipTutorial();
    void OnContinentUpdated();
    void ShowContinent(const std::shared_ptr<PostcardNavigationWidgetController>& next);

    const Steps &_whileItOpens, &_firstVisit;
    std::shared_ptr<PostcardNavigationWidgetController> _postcardWidget;
    // On its way, while the one above is still shown.
    std::shared_ptr<PostcardNavigationWidgetController> _nextPostcardWidget;
    // Until he sees it for the first time.
    stage::Subscription _arrival;
    bool _isOnStateEntryFirstTime = true;
    bool _isSkipped = false;
};

}  // namespace Engine
