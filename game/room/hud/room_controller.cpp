/*
 * Connects the room's screen to the round. OnInitialize takes the view that RoomScreenFeature
 * already holds and queues the loading of the room's own templates, which are left in that
 * feature, and the update of the lobby's continent. OnViewLoaded creates the controllers of the
 * panels and subscribes to the room's state, the intermission timer and the theme. When the state
 * Game has been initialized, the screen is divided between the cards and the panel, which needs
 * the board's view. A theme goes from the feature to RoomView, whose own event passes it on to the
 * ball board and the chat.
 */
#include "game/room/hud/room_controller.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/mono_service.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/room.h"
#include "game/chat/room_chat.h"
#include "game/collections/collection_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/find_in_room.h"
#include "game/room/hud/ball_board.h"
#include "game/room/hud/ball_board_view.h"
#include "game/room/hud/card_switch_controller.h"
#include "game/room/hud/collection_icon_view.h"
#include "game/room/hud/dashboard.h"
#include "game/room/hud/leader_board_controller.h"
#include "game/room/hud/room_popups.h"
#include "game/room/hud/room_view.h"
#include "game/room/room_screen_feature.h"
#include "game/room/room_states_controller.h"
#include "game/room/wheel/room_wheel_controller.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "stage/widgets/narrow_place.h"

namespace Engine {

STAGE_REGISTER(RoomView);

namespace {

// The countdown note is only for this last part of the intermission. A higher value of the timer
// allows a new request.
constexpr int LastSeconds = 5;

// Loads a view that only this room uses. Leaves `place` empty if the template is missing or incomplete.
template <class TView>
void LoadOwn(IAssetBundlesService& assets, const std::string& name, bool (*isValid)(const TView&),
    const std::shared_ptr<RoomScreenFeature>& screen, stage::Ref<TView> RoomScreenFeature::*place,
    const ResultCallback& onComplete) {
    (*screen).*place = {};
    // The place has been cleared before this check, so a template from an earlier room can't
    // remain in use when this one fails to load.
    if (!assets.AssetExists(name)) return onComplete(Result<>::Failure("there is no template " + name));
    const auto keep = [=](const Result<stage::Ref<TView>>& loaded) {
        // A template that `isValid` rejects still completes with the result of the load itself. To
        // learn whether there is a usable template, look at the place, not at the result.
        if (loaded.Data() && isValid(*loaded.Data())) (*screen).*place = loaded.Data();
        onComplete(loaded);
    };
    assets.LoadAsset<TView>(name, stage::InAnyCase(keep), {.Instantiate = false});
}

bool HasSquares(const CardBaseView& card) {
    constexpr std::size_t Squares = 25;
    return card.SquareViews().size() == Squares;
}

// LoadOwn calls a check for whatever it has loaded. This kind of template has no requirement
// beyond being there.
bool IsAlwaysValid(const SquareCompoundPatternView&) { return true; }

}  // namespace

void RoomView::SetTheme(std::string theme) { _currentRoomTheme = std::move(theme); }

void RoomView::ChangeRoomTheme() {
    // The name of the theme is also the name of the trigger, so the animator needs a trigger for
    // each theme, for example "Light". The event below is raised even without an animator, because
    // the panels must follow the theme in any case.
    if (_themeAnimator) _themeAnimator->SetTrigger(_currentRoomTheme);
    OnChageThemeFromRoomUi.Raise();
}

stage::Vector2 RoomView::PanelSpace() const {
    if (!_panel) return {};
    // Update the panel's place here: a closed panel doesn't notice that the screen was rotated.
    if (auto* const place = _panel->GetObject().Find<stage::NarrowPlace>()) place->OnLateUpdate();
    // Both rectangles are in the coordinates of this view, so their edges can be compared.
    const stage::Rect panel = _panel->BoundsIn(*GetRect()), screen = GetRect()->LocalRect();
    // A panel wider than half the screen counts as lying below the cards. On a screen from x =
    // -500 to 500, a panel that is 300 wide and starts at 200 is beside them and takes {300, 0}.
    // If it were 900 wide, the result would be {0, height}, measured from the bottom of the screen
    // to the top of the panel. DivideSpace relies on x being 0 in that case.
    const bool isBelow = panel.width > screen.width / 2;
    return isBelow ? stage::Vector2{0, panel.Max().y - screen.y} : stage::Vector2{screen.Max().x - panel.x, 0};
}

void RoomController::OnInitialize(ResultCallback operationComplete) {
    const auto screen = GetFeature<RoomScreenFeature>();
    const auto view = screen->GetRoomView();
    if (!view) return operationComplete(Result<>::Failure("The view of the room was not loaded"));
    Initialize(*view);

    OperationsQueue queue = CreateOperationQueue(true);
    const RoomData& data = *GetFeature<RoomFeature>()->Data();
    // Load the template for this room's kind of card. If it is missing or doesn't have 25 squares, the standard card is
    // used.
    if (!screen->IsCardStandard())
        queue.AndOptional([this, config = data.RoomIdConfig, screen](const ResultCallback& done) {
            LoadOwn(*GetAssetBundlesService(), config->CardAssetViewName, HasSquares, screen,
                &RoomScreenFeature::CardBaseView, done);
        });
    if (!data.RoomIdConfig->CompoundAssetName.empty())
        queue.AndOptional([this, config = data.RoomIdConfig, screen](const ResultCallback& done) {
            LoadOwn(*GetAssetBundlesService(), config->CompoundAssetName, IsAlwaysValid, screen,
                &RoomScreenFeature::SquareCompoundPatternView, done);
        });
    // Let the lobby show the continent where the player is. Rooms of a saga aren't in the lobby.
    const auto lobby = GetFeature<LobbyRoomFeature>();
    // The ids are copied so that the steps, which may run after this method has returned, don't
    // depend on `data`.
    const int continentId = data.GcContinentRoom->ContinentId, roomId = data.RoomId;
    if (!data.IsSaga)
        queue.ThenOptional([lobby, continentId, roomId](
                               const ResultCallback& done) { lobby->SetContinent(continentId, roomId, done); });
    // Unlike the continent itself, the background is also set for rooms of a saga.
    queue.AndOptional([lobby, continentId, roomId](ResultCallback done) {
        lobby->SetContinentBackground(continentId, true, roomId, std::move(done));
    });
    queue.Finally(std::move(operationComplete)).Run("RoomController Initialization");
}

void RoomController::OnViewLoaded() {
    // This has to come first. The theme handler below uses _ballBoardController without a check,
    // and ChangeRoomTheme raises its event at the end of this method.
    CreateWidgets();
    const auto screen = GetFeature<RoomScreenFeature>();
    if (const auto states = FindInRoom<RoomStatesController>(*this))
        Keep(states->OnStateInitialized.Subscribe([this](RoomSubState state) { OnStateInitialized(state); }));
    Keep(GetFeature<RoomFeature>()->OnInterMissionTimerChanged.Subscribe(
        [this](RoomData& data) { OnInterMissionTimerChanged(data); }));
    // OnInterMissionTimerChanged ignores the timer outside PreGame, so a note that is still there
    // when the round starts gets its last text here.
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::Game && _intermissionTimerToasterView) ShowCountdown(*_intermissionTimerToasterView);
    }));
    Keep(screen->OnRoomThemeChanged.Subscribe([this] { ChangeTheme(); }));
    // The ball board and the chat listen to the view and not to the feature, so they change when
    // RoomView applies the theme.
    Keep(View()->OnChageThemeFromRoomUi.Subscribe([this, screen] {
        _ballBoardController->SetBallItemsRoomTheme();
        if (_roomChatController) _roomChatController->UpdateMassagesTheme(screen->ChosenRoomTheme());
    }));
    View()->EnableCanvasGroup(!GetFeature<TutorialFeature>()->IsTutorialUILock());
    // SetTheme must come before ChangeRoomTheme, which reads the stored name. The subscription
    // above already exists, so the first theme also reaches the ball board and the chat.
    View()->SetTheme(screen->ChosenRoomTheme());
    View()->ChangeRoomTheme();
}

// The dashboard and the ball board are used without a check, so each room's template must have
// them. The wheel, the collection icon, the leaderboard and the chat may be missing, and then they
// get no controller.
void RoomController::CreateWidgets() {
    _dashboardController = Create<DashboardController>();
    _dashboardController->Initialize(*View()->GetDashboardView(), false);
    if (const auto& wheel = View()->GetRoomWheelView()) {
        _roomWheelController = Create<RoomWheelController>();
        _roomWheelController->Initialize(*wheel, false);
    }
    _ballBoardController = Create<BallBoardController>();
    _ballBoardController->Initialize(*View()->GetBallBoardView(), false);
    if (const auto& icon = View()->CollectionIconView()) {
        const auto collection = Create<RoomCollectionProgressIconController>();
        collection->SetOnShowCollectionPopup([this] { ShowCollectionPopup(); });
        collection->Initialize(*icon);
    }
    if (const auto& leaderBoard = View()->GetLeaderBoardView())
        Create<LeaderBoardController>()->Initialize(*leaderBoard, false);
    if (const auto& chat = View()->ChatView()) {
        _roomChatController = Create<RoomChatController>();
        _roomChatController->UpdateMassagesTheme(GetFeature<RoomScreenFeature>()->ChosenRoomTheme());
        _roomChatController->Initialize(*chat, false);
    }
}

void RoomController::ChangeTheme() {
    // The name is stored before the event is raised, so whatever the template does in response
    // finds the new theme. Unlike OnViewLoaded, this method doesn't call ChangeRoomTheme itself.
    View()->SetTheme(GetFeature<RoomScreenFeature>()->ChosenRoomTheme());
    View()->RoomThemeChanged();
}

void RoomController::OnStateInitialized(RoomSubState state) {
    if (!View() || state != RoomSubState::Game) return;
    View()->StartGameplay();
    const auto board = FindInRoom<BoardController>(*this);
    if (!board || !board->View()) return;
    DivideSpace(*board);
    AddCardSwitch();
    // Check again when the visible cards change: after the window has been resized, some cards may be out of view.
    if (auto* const rows = dynamic_cast<BoardPanelMobileView*>(board->View().Get()))
        Keep(rows->OnMoved.Subscribe([this] { AddCardSwitch(); }));
}

void RoomController::AddCardSwitch() {
    // OnMoved can call this many times. The flag is set only once the cards scroll, so earlier
    // calls leave the way open for a later one, and after that no second switch or guide is added.
    if (_hasCardSwitch || !GetFeature<RoomScreenFeature>()->IsInScrollGameMode()) return;
    _hasCardSwitch = true;
    Create<CardSwitchController>()->Initialize();
    GetFeature<TooltipFeature>()->ShowCursorGuide("scroll_down", FindInRoom<BoardController>(*this)->View()->GetRect());
}

// Opens the panel if all cards fit beside it and stay large enough. Otherwise closes it, and the player can open it.
void RoomController::DivideSpace(BoardController& board) {
    const auto& toggle = View()->PanelToggle();
    if (!toggle) return;
    // While the panel is open, leave space for it beside the cards. While it is closed, leave space for the small view
    // of hidden cards, if there are any.
    const auto share = [this, view = board.View()](bool isOpen) {
        const stage::Vector2 panel = View()->PanelSpace();
        // The small view takes the same side as the panel would. A panel space of {300, 0} gives
        // {SpaceNeeded, 0}, and {0, 400} gives {0, SpaceNeeded}.
        const stage::Vector2 others = panel.x > 0 ? stage::Vector2{CardSwitchController::SpaceNeeded, 0}
                                                  : stage::Vector2{0, CardSwitchController::SpaceNeeded};
        // The subscriptions below keep this function, so the board's view may be gone when it
        // runs.
        if (view) view->ShareSpace(isOpen ? panel : view->HidesCards() ? others : stage::Vector2());
    };
    Keep(toggle->OnValueChanged.Subscribe(share));
    // Divide the screen again in each frame, because the panel moves when the screen is rotated.
    Keep(GetMonoService()->OnUpdate.Subscribe([share, toggle](double) {
        if (toggle) share(toggle->IsOn());
    }));
    const bool isOpen = !board.View()->HidesCards() && board.View()->CanSpare(View()->PanelSpace());
    toggle->SetOn(isOpen);
    // Share the space directly as well, because the toggle may already have been in this state,
    // and then its event can't be relied on.
    share(isOpen);
}

void RoomController::OnInterMissionTimerChanged(const RoomData& room) {
    const auto popups = GetPopupService();
    // The note is for players who can't see the room because of a popup. A popup that is still
    // loading counts too, since it is about to cover the screen.
    const bool isCovered = popups->IsActiveAnyPopup() || popups->IsLoadingAnyPopup();
    const int seconds = room.IntermissionTimer;
    // This prepares the next intermission: 6 clears the flag, 5 requests a note, and 4 to 0
    // request no other.
    if (seconds > LastSeconds) _isCountdownRequested = false;
    if (!isCovered || seconds > LastSeconds ||
        GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::PreGame)
        return;
    // This must come before the check of the flag, which is still set while the note is shown.
    // Otherwise the note would keep its first number.
    if (_intermissionTimerToasterView) return ShowCountdown(*_intermissionTimerToasterView);
    // The note may not exist yet although an earlier second has requested it. Without the flag,
    // each second of waiting would request another.
    if (std::exchange(_isCountdownRequested, true)) return;
    GetService<ToasterService>()->ShowToaster<BaseToasterView>("ToasterIntermissionTimer", "",
        InAnyCase([this](BaseToasterView& view) {
            _intermissionTimerToasterView = &view;
            ShowCountdown(view);
        }),
        {}, {.OutDelay = seconds});
}

void RoomController::ShowCountdown(BaseToasterView& note) const {
    // Read the timer again instead of using the value from the request. A note that was requested
    // at 5 but appears at 3 starts with 3. At 0 it still counts down, and only a negative value
    // gives the other text.
    const int seconds = GetFeature<RoomFeature>()->Data()->IntermissionTimer;
    note.SetText(seconds >= 0 ? "Round starts in " + std::to_string(seconds) : "Your round has started");
}

void RoomController::GotoWheelOfFortune(bool highWheel) {
    // Without a wheel in the template, there is no controller and nothing to go to.
    if (!View() || !_roomWheelController) return;
    if (const auto& panel = View()->PanelToggle()) panel->SetOn(true);
    // The tab is used without a check, so a template with a wheel must also have its tab.
    View()->TogglesWheelOfFortune()->SetOn(true);
    _roomWheelController->Choose(highWheel);
}

void RoomController::ShowCollectionPopup() {
    const GameContentRoom& room = *GetFeature<RoomFeature>()->Data()->GcContinentRoom;
    const auto collections = GetFeature<CollectionFeature>();
    const auto lobby = GetFeature<LobbyRoomFeature>();
    if (!room.IsSagaRoom)
        return collections->ShowCollectionPopup(room.CollectionId, lobby->FilterRooms(lobby->Continent()));
    // In a saga, show the jigsaw of the stop that the player has selected on the saga's road.
    if (const SagaEpisode* const stop = GetFeature<SagaFeature>()->SelectedEpisode())
        collections->ShowCollectionPopup(room.CollectionId, {&room}, stop->RollingGroup);
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::RoomView);

}  // namespace stage
