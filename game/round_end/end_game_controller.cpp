#include "game/round_end/end_game_controller.h"

#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/room.h"
#include "game/guide/tutorial_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/bingo_analytics.h"
#include "game/session/marketing_analytics.h"
#include "game/session/state_ids.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

namespace {

bool IsShowingAny(const IPopupService& popups) { return popups.IsActiveAnyPopup() || popups.IsLoadingAnyPopup(); }

}  // namespace

void EndGameController::OnInitialize(ResultCallback operationComplete) {
    const auto popups = GetPopupService();
    _lastPopupClosed = popups->OnNoMorePopupsToShow.Subscribe([this] { ShowBulletins(); });
    operationComplete({});
    // Show the letters now if no popup is open: OnNoMorePopupsToShow isn't raised then.
    if (!IsShowingAny(*popups)) ShowBulletins();
}

void EndGameController::ShowBulletins() {
    _lastPopupClosed.End();
    // Do nothing if the popups were closed because the player is being taken to another screen.
    if (GetService<ClientFSM>()->IsInTransition()) return;
    const auto popups = GetPopupService();
    if (!GetFeature<EndGameSummaryFeature>()->TryInvokeBulletins() || !IsShowingAny(*popups))
        return LeaveEndGameSummary();
    _lastPopupClosed = popups->OnNoMorePopupsToShow.Subscribe([this] { LeaveEndGameSummary(); });
    // If a button in a letter takes the player out of the room, stop waiting for the last popup, and don't take them
    // anywhere else.
    _roomLeft = GetFeature<RoomFeature>()->OnRoomLeft.Subscribe([this](const RoomData&) { _lastPopupClosed.End(); });
}

void EndGameController::LeaveEndGameSummary() {
    _lastPopupClosed.End();
    const auto fsm = GetService<ClientFSM>();
    if (fsm->IsInTransition() || !fsm->CurrentState()->Is(StateId::EndGame)) return;
    const auto stay = GetFeature<RoomFeature>();
    // If a button in a letter is taking the player out of the room, don't bring them back into it: nothing would work
    // there.
    if (stay->IsLeavingRoom()) return;
    try {
        const GameContentRoom* const room = GetFeature<EndGameSummaryFeature>()->Data().Room;
        const auto saga = GetFeature<SagaFeature>();
        // Whether the player is still in the saga's room and has completed the jigsaw of the current stop. Compare the
        // collections, because the player may have joined another room in the meantime.
        const auto isStopDone = [&] {
            return stay->Data()->GcContinentRoom->CollectionId == room->CollectionId &&
                   saga->IsEpisodeCompleted(room->CollectionId);
        };
        const bool isStopOver = room && room->IsSagaRoom && (!stay->IsActiveRoom() || isStopDone());
        if (isStopOver) stay->LeaveRoom([saga, room](const Result<>&) { saga->ShowSaga(room->CollectionId); });
        else if (!stay->IsActiveRoom()) fsm->PerformTransition(StateTransitionId::ToLobby);
        else if (room && room->RoomType == RoomType::Tutorial && GetFeature<TutorialFeature>()->IsTutorialCompleted())
            LeaveTutorial();
        else fsm->PerformTransition(StateTransitionId::ToCardsPurchasing);
    } catch (...) {
        Debugger::LogException("[Controller][EGS] the next screen can't open; the game goes to the lobby instead");
        fsm->PerformTransition(StateTransitionId::ToLobby);
    }
}

void EndGameController::LeaveTutorial() {
    const auto loadingScreen = GetService<LoadingScreenService>()->CreateLoadingScreen();
    loadingScreen->ShowLoadingScreen();
    GetFeature<RoomFeature>()->LeaveRoom();
    GetFeature<TutorialFeature>()->CompleteTutorial(
        [loadingScreen](const Result<>&) { loadingScreen->HideLoadingScreen({}, true); });
}

void GameSummaryAnalyticsController::OnInitialize(ResultCallback operationComplete) {
    const double start = stage::Get<stage::Clock>().Time();
    Keep(GetFeature<EndGameSummaryFeature>()->OnRideFinished.Subscribe([this, start] {
        EndSubscriptions();
        EmitAnalytics((stage::Get<stage::Clock>().Time() - start) * 1000);
    }));
    operationComplete({});
}

void GameSummaryAnalyticsController::EmitAnalytics(double milliseconds) const {
    GetService<IMarketingAnalyticsService>()->SendOnce(MarketingAnalyticsEvent::first_end_game_summery);
    GetService<BingoAnalyticsService>()->Emit(
        EventName::street_ride, EventCategory::completed, {{"duration", static_cast<std::int64_t>(milliseconds)}});
}

}  // namespace Engine
