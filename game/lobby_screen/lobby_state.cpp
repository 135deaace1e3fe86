/*
 * Loads the lobby, keeps its deck of postcards in step with the current continent, and sends the
 * player onwards on the first visit. OnStateEnter queues the screens and ends with
 * OnLobbyInitialized, whose subscriptions drive the later changes. _isSkipped decides whether
 * there are screens at all, so code that touches the deck must cope with a null _postcardWidget.
 * While a new continent loads there are two decks, and _nextPostcardWidget tells a late callback
 * whether its deck is still wanted.
 */
#include "game/lobby_screen/lobby_state.h"

#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/texts/localization_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/guide/skip_lobby_tutorial.h"
#include "game/guide/tutorial_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/lobby/top_panel.h"
#include "game/lobby_screen/bottom_panel.h"
#include "game/lobby_screen/lobby_screen.h"
#include "game/lobby_screen/postcard_navigation_widget.h"
#include "game/recovery/reload_feature.h"
#include "game/room/room_screen_feature.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "game/session/bingo_analytics.h"
#include "game/session/preloader_feature.h"
#include "game/session/state_ids.h"
#include "game/shop/shop_feature.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr int ProgressOfLobby = 5;

}  // namespace

void LobbyState::OnStateEnter(ResultCallback onComplete) {
    GetSoundService()->Prepare("sounds/lobby");
    OperationsQueue queue;
    queue.EnableLogs();
    _isSkipped = GetFeature<SkipLobbyTutorialFeature>()->IsDue();
    if (!_isSkipped) AddScreens(queue);
    queue.AndOptional([texts = GetService<ILocalizationService>()](
                          ResultCallback done) { texts->LoadSelectedOrDefaultLanguage(std::move(done)); });
    const auto tracked = GetService<BingoAnalyticsService>()->Track(EventName::lobby_shown, std::move(onComplete));
    // The captured self keeps the state alive until the queue ends. OnLobbyInitialized comes
    // before tracked, which completes the entry, so the subscriptions and the hold on popups are
    // in place by then.
    queue.Finally([this, self = shared_from_this(), tracked](const Result<>& result) {
        OnLobbyInitialized(result);
        tracked(result);
    });
    queue.Run("Lobby state initialization");
}

void LobbyState::AddScreens(OperationsQueue& queue) {
    const auto lobby = CreateController<LobbyController>();
    const auto topPanel = CreateController<TopPanelController>();
    _postcardWidget = CreateController<PostcardNavigationWidgetController>();
    const bool hasNewBar = GetService<ABTestingService>()->FlagEnabled("lobby_bottom_bar_v2");
    const std::shared_ptr<LobbyBottomPanelController> bottomPanel =
        hasNewBar ? CreateController<LobbyBottomPanelV2Controller>() : CreateController<LobbyBottomPanelController>();

    // The lambdas own copies of the pointers, because lobby, topPanel and bottomPanel are local
    // and go out of scope before OnStateEnter runs the queue.
    for (const std::shared_ptr<ControllerBase>& screen :
        std::initializer_list<std::shared_ptr<ControllerBase>>{lobby, _postcardWidget, topPanel, bottomPanel})
        queue.And([screen](ResultCallback done) { screen->Initialize(std::move(done)); });
    AddSteps(queue, _whileItOpens, GetServiceResolver());
    const auto preloader = GetFeature<PreLoaderFeature>();
    preloader->TrackOperationQueueProgress(queue, ProgressOfLobby);
    preloader->DisplayLoadingProgressText("Charging Power-ups...");
}

void LobbyState::OnLobbyInitialized(const Result<>&) {
    Debugger::Log("App launch to Lobby initialized Time MS: " +
                  std::to_string(static_cast<int>(stage::Get<stage::Clock>().RealTime() * 1000)));
    stage::Get<stage::Preferences>().Save();
    Keep(GetFeature<LobbyRoomFeature>()->OnContinentUpdated.Subscribe([this] { OnContinentUpdated(); }));
    // If the game is about to return the player to a room or saga, hold back popups with the option WaitsWhileBusy.
    // They open there instead of in the lobby.
    if (_isOnStateEntryFirstTime && GetFeature<ReloadFeature>()->IsReturnPending())
        _heldPopups = GetService<IPopupService>()->MarkBusy();
    GetFeature<ShopFeature>()->TryToRestorePurchasing();
    ReopenWhenUnlocked();
}

// The last souvenir of the tutorial's room may be the reward in a popup. It unlocks the rest of the lobby, so open the
// lobby again when the popups are closed.
void LobbyState::ReopenWhenUnlocked() {
    if (!GetFeature<TutorialFeature>()->IsTutorialUILock()) return;
    // The lock is read again when the popups close, since closing them needn't have unlocked
    // anything. A transition already in progress wins over reopening the lobby.
    Keep(GetService<IPopupService>()->OnNoMorePopupsToShow.Subscribe([this] {
        const auto fsm = GetService<ClientFSM>();
        if (!GetFeature<TutorialFeature>()->IsTutorialUILock() && !fsm->IsInTransition())
            fsm->PerformTransition(StateTransitionId::ToLobby);
    }));
}

void LobbyState::OnStateReady(const Result<>&) {
    GetSoundService()->Prepare("sounds/popups");
    // The exchange clears the flag and yields its old value, so BeginFirstVisit runs once per
    // state object, and later visits prepare the room's assets instead.
    if (std::exchange(_isOnStateEntryFirstTime, false)) return BeginFirstVisit();
    GetFeature<RoomScreenFeature>()->PrepareRoomAssets();
}

void LobbyState::BeginFirstVisit() {
    const auto reload = GetFeature<ReloadFeature>();
    const auto rooms = GetFeature<RoomFeature>();
    // Both recoveries are asked for before choosing, so both calls are made even when the tutorial
    // is skipped. If a room and a saga are both recovered, the room wins.
    const auto room = reload->TryRecoverReloadRoomState();
    const auto saga = reload->TryRecoverReloadSagaState();
    if (_isSkipped) SkipTutorial();
    else if (room) rooms->JoinRoom(*room, rooms->PassThroughLobby());
    else if (saga) GetFeature<SagaFeature>()->ShowSaga(*saga, rooms->PassThroughLobby());
    // Ends the hold whichever way was chosen, including when there was nothing to recover.
    // Otherwise popups would stay held until OnStateExit.
    _heldPopups.End();
    OperationsQueue queue;
    queue.EnableLogs();
    AddSteps(queue, _firstVisit, GetServiceResolver());
    queue.Run("Lobby really ready event");
}

// Keep the loading screen until the room is visible. If the player can't join the room, keep it until the lobby is
// visible.
void LobbyState::SkipTutorial() {
    OperationsQueue queue;
    queue.EnableLogs();
    queue.Then(
        [skip = GetFeature<SkipLobbyTutorialFeature>()](ResultCallback done) { skip->GoToRoom(std::move(done)); });
    const auto preloader = GetFeature<PreLoaderFeature>();
    preloader->TrackOperationQueueProgress(queue, ProgressOfLobby);
    preloader->DisplayLoadingProgressText("Preparing a round...");
    queue.Run("Skip the lobby's tutorial");
}

void LobbyState::OnStateExit() {
    _heldPopups.End();
    // Clearing both pointers also disarms late callbacks: OnContinentUpdated returns without a
    // deck, and the callback in ShowContinent finds that its deck is no longer the awaited one.
    _postcardWidget.reset();
    _nextPostcardWidget.reset();
}

void LobbyState::OnContinentUpdated() {
    // There is no deck if the player has skipped the lobby.
    if (!_postcardWidget) return;
    // Discard a deck that is still loading.
    const auto unwanted = std::exchange(_nextPostcardWidget, nullptr);
    // The pointer was cleared first, so if disposing ends the load, the callback in ShowContinent
    // sees a deck that isn't awaited and leaves it alone.
    if (unwanted) unwanted->Dispose();
    if (!_postcardWidget->CheckCurrentContinent())
        return ShowContinent(CreateController<PostcardNavigationWidgetController>());
    const auto lobby = GetFeature<LobbyRoomFeature>();
    // Restore the background of the current continent, because the discarded deck may already have changed it.
    if (unwanted) lobby->SetContinentBackground(lobby->Continent().Id, true, LobbyRoomFeature::NoRoom, {});
    if (!_postcardWidget->CheckContinentRoom()) _postcardWidget->ImmediateScrollTo(lobby->RoomId());
}

void LobbyState::ShowContinent(const std::shared_ptr<PostcardNavigationWidgetController>& next) {
    // Must be set before Initialize, because the callback compares against it and would otherwise
    // ignore a deck that loads at once.
    _nextPostcardWidget = next;
    // The new deck uses the direction to choose its first card in CalcCardIndex, so it continues
    // from the side where the old deck ended.
    next->CardsDirection = _postcardWidget->CardsDirection;
    next->Initialize([this, self = shared_from_this(), next](const Result<>& result) {
        if (_nextPostcardWidget != next) return;
        _nextPostcardWidget.reset();
        // The old deck is still visible, so after a failed load the player stays there and the
        // lobby goes back to that continent.
        if (result.Failed()) {
            next->Dispose();
            return _postcardWidget->ReturnToOwnContinent();
        }
        // The exchange makes the new deck current before the old one starts its way out. The old
        // deck disposes of itself when its transition ends.
        std::exchange(_postcardWidget, next)->DisposeAfterTransition();
        next->In();
    });
}

}  // namespace Engine
