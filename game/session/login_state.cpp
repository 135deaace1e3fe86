/*
 * Runs the sign-in as a queue of two steps, the Facebook SDK and then the login, and moves the
 * state machine on when the queue succeeds. Login picks automatic sign-in, Facebook or the login
 * screen. OnLogin receives the answer of the first two and, unless the game is hosted on Facebook,
 * falls back to the login screen after a failure. The same completion callback is handed along
 * these paths, and the login step stays open until one of them calls it.
 */
#include "game/session/login_state.h"

#include "framework/core/client.h"
#include "framework/logs/debugger.h"
#include "framework/net/http_service.h"
#include "framework/platform/browser.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/session/login_screen.h"
#include "game/session/preloader_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataLogin.pb.h"

namespace Engine {

namespace {

// Percentage points of the loading bar given to this queue. If it counts two operations, each
// completed one is worth 70 / 2 = 35.
constexpr int ProgressOfLogin = 70;

}  // namespace

void LoginState::OnStateEnter(ResultCallback onComplete) {
    OperationsQueue queue;
    queue.EnableLogs();
    // Ignore a failure: guests don't need the social network.
    queue.ThenOptional([this](ResultCallback done) {
        const auto facebook = GetService<FacebookService>();
        facebook ? facebook->InitializeFacebookSDK(std::move(done)) : done({});
    });
    queue.Then([this](ResultCallback done) { Login(std::move(done)); });
    // The captured self keeps this state alive until the queue ends, as Fsm() is called through
    // it. The caller hears the result either way, but only a success leads to the transition.
    queue.Finally([this, self = shared_from_this(), onComplete = std::move(onComplete)](const Result<>& result) {
        onComplete(result);
        if (result.Failed()) return Debugger::LogError("Login flow failed");
        Fsm()->PerformTransition(StateTransitionId::ToInitializeConnection);
    });
    // The preloader works out the weight of a step when the queue reports its start, so it has to
    // subscribe before Run.
    GetFeature<PreLoaderFeature>()->TrackOperationQueueProgress(queue, ProgressOfLogin);
    queue.Run("Login state");
}

void LoginState::Login(ResultCallback onComplete) {
    const auto login = GetFeature<LoginFeature>();
    // onComplete is copied, not moved, because the login screen at the end of this method may
    // still need it.
    const auto onLogin = [this, self = shared_from_this(), onComplete](
                             const Result<pellavo::LoginResponse>& result) { OnLogin(result, onComplete); };
    if (login->CanAutoConnect()) return login->AutoLogin(onLogin);
    if (GetService<DeviceService>()->GetPlatformType() == PlatformAppType::Facebook)
        return login->Login(LoginMethod::Facebook, onLogin);
    ShowLoginScreen(onComplete);
}

void LoginState::OnLogin(const Result<pellavo::LoginResponse>& result, const ResultCallback& onComplete) {
    if (result.Success()) return onComplete(result);
    const auto alerts = GetService<ISystemAlertsService>();
    // This branch never calls onComplete: the login step stays open until the player closes the
    // alert and the client restarts.
    if (BrowserInfo::IsHostedOnFacebook())
        return alerts->ShowAlertMessage("Oops", "Something went wrong", "Ok",
            [](const Result<>&) { Client::RestartApplication("Login failed, IsHostedOnFacebook"); });
    ShowLoginScreen(onComplete);
    // If the server has refused the sign-in, the player can choose another way to sign in on the login screen. If the
    // server hasn't answered, the other ways wouldn't work either: show an alert, which also says that the player's
    // progress is safe.
    const bool isSilent = result.ErrorCode() == 0 || result.ErrorCode() == HTTPService::TimedOut;
    // A refusal with a code of its own, say 5, makes isSilent false and leaves just the login
    // screen. Code 0 or a timeout adds the alert, provided that a request was made and brought no
    // data.
    if (GetFeature<LoginFeature>()->LastRequest() && !result.HasData() && isSilent)
        alerts->ShowAlertMessage("You're not signed in",
            "Your progress is safe. Please check your connection and try again.", "Try again",
            [](const Result<>&) { Client::RestartApplication("Login failed, no answer"); });
}

void LoginState::ShowLoginScreen(ResultCallback onComplete) {
    const auto preloader = GetFeature<PreLoaderFeature>();
    preloader->SetRelativeLoadingProgressVisible(false);
    const auto screen = CreateController<LoginScreenController>();
    // The bar is shown again before onComplete runs, because completing the login step can move it
    // and start the next step.
    screen->InjectOnLoginComplete([preloader, onComplete = std::move(onComplete)](const Result<>& result) {
        preloader->SetRelativeLoadingProgressVisible(true);
        onComplete(result);
    });
    // This callback only deals with a screen that can't be shown. It doesn't end the login step,
    // which waits for the callback injected above.
    screen->Initialize([this](const Result<>& shown) {
        if (shown.Failed())
            GetService<ISystemAlertsService>()->ShowAlertMessage(
                "Something's missing", "The game can't start without it. Please reinstall it.", "Ok");
    });
}

}  // namespace Engine
