#include "game/round_end/end_game_state.h"

#include "framework/core/operations_queue.h"
#include "framework/states/fsm.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/guide/tutorial_feature.h"
#include "game/lobby/top_panel.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/round_end/end_game_controller.h"
#include "game/round_end/ride/end_game_popup.h"
#include "game/session/state_ids.h"

namespace Engine {

void EndGameState::OnStateReady(const Result<>&) {
    // If the player has left at the last moment, another state is about to begin. Skip the ride then, but still add the
    // round's minigame tokens to the inventory.
    if (GetService<ClientFSM>()->IsInTransition())
        return GetFeature<SquareMinigameFeature>()->HandleEndGameSummary([](const Result<>&) {});
    const auto analytics = CreateController<GameSummaryAnalyticsController>();
    const auto exit = CreateController<EndGameController>();
    OperationsQueue queue;
    // Give new players their first car before the ride, because they ride in it.
    queue
        .ThenOptional([tutorial = GetFeature<TutorialFeature>()](
                          ResultCallback done) { tutorial->HandleEndGameSummary(std::move(done)); })
        .ThenOptional([this, self = shared_from_this()](ResultCallback done) { ShowEndGamePopup(std::move(done)); });
    AddSteps(queue, _afterRide, GetServiceResolver());
    queue.ThenOptional([analytics](ResultCallback done) { analytics->Initialize(std::move(done)); })
        .AndOptional([exit](ResultCallback done) { exit->Initialize(std::move(done)); })
        .Run("EndGameState initialization");
}

void EndGameState::ShowEndGamePopup(ResultCallback onComplete) {
    const auto popup = GetControllerFactory()->Create<EndGamePopupController>();
    popup->Init(CreateController<TopPanelController>());
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, std::move(onComplete),
        PopupOptions{.AllowedStates = {StateId::EndGame},
            .AllowedClosingByHotkey = false,
            .CloseOnBlockerClick = false,
            .Priority = 1000});
}

}  // namespace Engine
