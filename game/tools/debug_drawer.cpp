/*
 * Runs the debug drawer, a sliding panel whose buttons trigger parts of the game directly.
 * OnViewLoaded connects everything once: a table of plain buttons, then two test films, then the
 * text that follows the state machine. The films are started and stopped by the buttons' own
 * components, so the code here reads the channel from those components and adds only rewinding,
 * cleaning up at the end, and showing or hiding the screen of the custom film.
 */
#include "game/tools/debug_drawer.h"

#include "framework/core/client.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/screen_registry.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/minigames/base_minigame_controller.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/recovery/pending_maintenance_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/session/login_feature.h"
#include "game/session/login_providers.h"
#include "game/tools/made_up_summary.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

constexpr float SlideSeconds = 1;
// The room that the collectibles in the made-up summary belong to.
constexpr int SampleRoom = 11;

}  // namespace

REGISTER_SCREEN(DebugPanel, DebugDrawerController);

void DebugDrawerController::OnViewLoaded() {
    const DebugPanel& view = *View();
    // Pairs each button with its action, so that one loop can subscribe them all. The first half
    // refers to the field in the view and doesn't copy it.
    const std::pair<const stage::Ref<stage::Button>&, std::function<void()>> buttons[] = {
        {view._hide, [this] { ShowHide(); }},
        {view._deleteKey,
            [] {
                Debugger::Log("Removed saved Login Method");
                stage::Get<stage::Preferences>().Delete("LastLoginMethod");
            }},
        {view._deleteUserId,
            [this] {
                auto& preferences = stage::Get<stage::Preferences>();
                // The id is read before it is deleted, so that the log can still name it. A value
                // of -1 means that none was saved.
                Debugger::Log("Removed saved UserID: " + std::to_string(preferences.GetInt("LoginUserId", -1)));
                preferences.Delete("LoginUserId");
                GetService<GuestLoginProvider>()->ForgetServerKey();
            }},
        {view._loginFB,
            [this] {
                Debugger::Log("Login FB pressed");
                // The empty callback drops the result of the login, so the drawer itself doesn't
                // report a failure.
                GetFeature<LoginFeature>()->Login(LoginMethod::Facebook, [](const auto&) {});
            }},
        {view._showEndGameSummary,
            [this] { GetFeature<EndGameSummaryFeature>()->OnReceiveGameSummary(MadeUpSummary(), SampleRoom); }},
        {view._colProgPopupBtn, [this] { ShowCurrencyAnim(); }},
        {view._reloadBtn, [] { Client::RestartApplication("Debug panel"); }},
        {view._forceUpdateBtn, [this] { GetService<DeviceService>()->OpenAppStore(); }},
        {view._pendingMaintenanceBtn,
            [this] { GetFeature<PendingMaintenanceFeature>()->TryShowMaintenancePopup(1'000'000); }},
        // Works only in a room with a minigame.
        {view._runMinigame,
            [this] {
                if (const auto& game = GetFeature<SquareMinigameFeature>()->ActiveMinigame()) game->StartMinigame();
            }},
    };
    for (const auto& [button, action] : buttons) Keep(button->OnClick.Subscribe(action));

    SetUpFilm(*view._startDefaultVideo, *view._stopDefaultVideo, view._rewindDefaultVideo);
    SetUpFilm(*view._startCustomVideo, *view._stopCustomVideo, view._rewindCustomVideo);
    ShowScreenWithFilm();

    // The event reports only later changes, so the current state is shown by hand first.
    ShowState(*Fsm()->CurrentState());
    Keep(Fsm()->OnStateChange.Subscribe([this](const FSMState& state) { ShowState(state); }));
}

void DebugDrawerController::ShowState(const FSMState& state) {
    // State 3 with the name Lobby, for example, would read "[3] Lobby".
    View()->_stateIndicator->SetText("[" + std::to_string(state.StateId()) + "] " + state.StateIdName());
}

// Opens or closes the drawer. If it is still moving, it continues in the same direction.
void DebugDrawerController::ShowHide() {
    stage::RectTransform& panel = *View()->_panel;
    // The arrow follows the direction in which the drawer is about to move: "<" while it opens,
    // ">" while it closes.
    View()->_hide->GetObject().FindInChildren<stage::Text>()->SetText(_isHidden ? "<" : ">");
    Tweens().KillAllTweens();
    // The panel is open at x = 0 and hidden at minus its own width, so one that is 400 wide moves
    // to -400. The flag changes only when the move completes; until then, another press works out
    // the same target and starts a new move towards it with the full duration.
    Tweens().Register(stage::Tween::MoveAnchoredX(panel, _isHidden ? 0 : -panel.Size().x, SlideSeconds)
                          .OnComplete([this, isHidden = !_isHidden] { _isHidden = isHidden; }));
}

void DebugDrawerController::ShowCurrencyAnim() {
    GetFeature<CurrencyAnimationEffectFeature>()
        ->MakeEffect(ItemType::Coins)
        ->StartEffect(
            {.ParticleAmount = 3, .CurrencyAmount = 3, .Origin = View()->_colProgPopupBtn->GetObject().GetRect()});
}

// Connects the button that rewinds a film, and removes the film when it has ended. The buttons that start and stop the
// film have actions of their own.
void DebugDrawerController::SetUpFilm(
    const BingoActionButton& start, const BingoActionButton& stop, const stage::Ref<stage::Button>& rewind) {
    const auto* const begin = start.GetObject().Find<BeginVideoPlayDataComponent>();
    const auto* const end = stop.GetObject().Find<EndVideoPlayDataComponent>();
    // Without both components there is no channel to follow, so this film gets neither rewinding
    // nor cleaning up.
    if (!begin || !end) return;
    const std::string channel = begin->ChannelUniqueId();
    // The two ids must be equal: the handlers below recognise the film by the channel of the start
    // button, but dispose of it with the data of the stop button.
    if (end->ChannelUniqueId() != channel)
        Debugger::LogError("[Tools][Drawer] the buttons to start and to stop a video have different channels", channel);
    const auto films = GetService<IVideoPlayService>();
    // The service raises this event for other channels too, so the id is compared first. The
    // handler holds a bare pointer to the component on the stop button, and must not outlive that
    // button.
    Keep(films->OnLoopPointReached.Subscribe([this, channel, end](VideoChannel& film) {
        if (film.ChannelUniqueId() != channel) return;
        const auto films = GetService<IVideoPlayService>();
        films->DisposeVideoChannel(films->BuildEndVideoPlayData(*end));
    }));
    Keep(rewind->OnClick.Subscribe([this, channel] {
        // There may be no film in the channel, before the start or after the end for example, and
        // then the button does nothing.
        if (const auto film = GetService<IVideoPlayService>()->GetChannel(channel)) film->Rewind(0.5f);
    }));
}

void DebugDrawerController::ShowScreenWithFilm() {
    const auto* const film = View()->_startCustomVideo->GetObject().Find<BeginVideoPlayDataComponent>();
    if (!film) return;
    // The mount data must have a root, because the object behind it is the screen. The handlers
    // below keep a reference to that object, so it has to exist for as long as they are
    // subscribed.
    stage::Object& screen = film->CustomMountData.Root->GetObject();
    // Hidden from the beginning, so that no empty screen is visible before the film is started.
    screen.Hide();
    Keep(View()->_startCustomVideo->OnClick.Subscribe([&screen] { screen.Show(); }));
    Keep(View()->_stopCustomVideo->OnClick.Subscribe([&screen] { screen.Hide(); }));
    Keep(GetService<IVideoPlayService>()->OnLoopPointReached.Subscribe([&screen](VideoChannel&) { screen.Hide(); }));
}

}  // namespace Engine
