/*
 * Signs the player in, in two stages: a login provider obtains the credentials, and a request
 * built from them, the link and the device goes to the server. SignIn starts an attempt,
 * OnLoginResponse judges the server's answer, and Accept or Fail leads to Complete, which calls
 * the caller's callback. Each attempt has its own report object, which also identifies it, so that
 * late answers to a replaced attempt are dropped. Logging out or changing the method stores the
 * method for the next run and restarts the application.
 */
#include "game/session/login_feature.h"

#include "framework/core/action_service.h"
#include "framework/core/analytics_service.h"
#include "framework/core/client.h"
#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/net/feature_cache.h"
#include "framework/platform/crash_reports.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "framework/platform/links/deep_link_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/session/bingo_actions.h"
#include "game/session/generic_info_popup.h"
#include "game/session/marketing_analytics.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(LoginServiceConfig);

namespace {

// Appended to EntryPoint(), which ends with a slash, so this has no leading one.
constexpr const char* SignInApi = "user/signin";
constexpr const char* DebugModeKey = "LoginDebugMode";

// Without a device service the type is Unknown, which takes neither the web app's nor Facebook's
// special paths.
PlatformAppType AppType(const std::shared_ptr<DeviceService>& device) {
    return device ? device->GetPlatformType() : PlatformAppType::Unknown;
}

// The web app remembers its last method under a key of its own. Changing either key would make the
// game forget how its players signed in.
const char* LastLoginKey(PlatformAppType type) {
    return type == PlatformAppType::Webapp ? "LastLoginMethodInPV2Webapp" : "LastLoginMethod";
}

// Lets the report say whether a secret exists without containing it: the name "Sk" with an empty
// secret gives "Sk missing".
std::string DescribePresence(std::string_view name, const std::string& secret) {
    return stage::Format("{0} {1}", name, secret.empty() ? "missing" : "present");
}

}  // namespace

std::string LoginServiceConfig::EntryPointUrl() const { return BootstrapLoader::RebaseToLogin(_entryPointUrl); }
int LoginServiceConfig::DebugUserId() const { return stage::Get<stage::Preferences>().GetInt(DebugUserIDKey); }

void LoginFeature::Initialize() {
    _config = GetConfig<LoginServiceConfig>();
    const auto actions = GetService<IActionService>();
    // Both actions run the same Logout, which signs out of Apple and Facebook alike.
    for (const BingoActions action : {BingoActions::Logout, BingoActions::LogOutOfApple})
        actions->BindAction(action, [this](ResultCallback done) { Logout(done); });
    actions->BindAction(BingoActions::ShowLogOutConfirm, [this](const ResultCallback&) { ShowLogoutConfirm(); });
    actions->BindAction(BingoActions::ReLoginAsFacebook, [this](ResultCallback done) { ReLoginToFacebook(done); });
    actions->BindAction(BingoActions::ReLoginAsApple, [this](ResultCallback done) { ReLoginToApple(done); });
}

// Needs both a debug configuration and a positive stored id, so an id left in the preferences has
// no effect elsewhere.
bool LoginFeature::IsDebugUser() const { return GetConfigResolver()->IsDebug() && _config->DebugUserId() > 0; }

// Tells whether the stored method can be used without asking the player. Apple always can, a guest
// can except in the web app, and Facebook can only while its session is live. With None stored,
// the answer is false.
bool LoginFeature::CanAutoConnect() const {
    if (IsDebugUser()) return true;
    const LoginMethod method = GetLastLoginMethod();
    const bool isWebapp = AppType(GetService<DeviceService>()) == PlatformAppType::Webapp;
    const auto facebook = GetService<FacebookService>();
    const bool canConnect = method == LoginMethod::Apple || (method == LoginMethod::Guest && !isWebapp) ||
                            (method == LoginMethod::Facebook && facebook && facebook->IsLoggedIn());
    Debugger::Log(stage::Format("[Service][Login] canConnect {0}, loginMethod {1}", canConnect, method));
    return canConnect;
}

// The order of the tests matters. A debug user overrides everything, and the Facebook platform
// overrides the method, so even Guest gets the Facebook provider there. Of the remaining methods,
// all but Apple, including None, fall to the guest provider. The result is null if the chosen
// provider isn't available.
std::shared_ptr<LoginProvider> LoginFeature::GetProvider(LoginMethod method) const {
    const PlatformAppType type = AppType(GetService<DeviceService>());
    if (IsDebugUser()) return GetService<DebugLoginProvider>();
    if (type == PlatformAppType::Facebook || method == LoginMethod::Facebook)
        return GetService<FacebookLoginProvider>();
    if (method != LoginMethod::Apple) return GetService<GuestLoginProvider>();
    if (type == PlatformAppType::Webapp) return GetService<WebAppleLoginProvider>();
    return GetService<MobileAppleLoginProvider>();
}

void LoginFeature::SignIn(LoginMethod method, bool isChosen, Callback onComplete) {
    // End an earlier sign-in that is still under way, and tell its caller.
    if (_onLoginComplete)
        Complete(Result<pellavo::LoginResponse>::Failure("another sign-in was started in the meantime"));
    // Set only after the earlier attempt has been completed, or that attempt's failure would go to
    // the new caller.
    _onLoginComplete = std::move(onComplete);
    // Only a method that the player chose is remembered. An automatic sign-in leaves None here,
    // and Accept then doesn't touch the stored method.
    _newLoginMethod = isChosen ? method : LoginMethod::None;
    // A new object for each attempt. The callbacks compare this pointer with their own copy to
    // learn whether they still belong to the current attempt.
    _report = std::make_shared<LogReport>();
    _report->Write(stage::Format(isChosen ? "Login: {0}" : "AutoLogin {0}", method));
    _loginProvider = GetProvider(method);
    if (!_loginProvider)
        return Complete(Result<pellavo::LoginResponse>::Failure(
            "there is no login provider for the method " + stage::EnumName(method)));

    // `self` keeps the feature's memory alive until the provider answers, so that IsDisposed can
    // still be asked then.
    const auto onResponse = [this, self = shared_from_this(), report = _report](const LoginProvider::Answer& answer) {
        if (IsDisposed() || report != _report) return;
        if (answer.Success()) return SendLoginRequest(CreateRequest(answer.Data()));
        // Don't log an error if the player has closed the sign-in window.
        if (answer.Canceled()) Debugger::Log("[Service][Login] The sign-in was canceled", report->Get());
        else Debugger::LogError("[Service][Login] Failed to get response from a login provider", report->Get());
        // The provider's answer holds another type of data, so only its failure part is carried
        // over, including whether it was canceled. The response itself is null.
        const Result<>& failure = answer;
        Complete(Result<pellavo::LoginResponse>(failure, std::shared_ptr<const pellavo::LoginResponse>()));
    };
    _loginProvider->GetResponseAsync(onResponse, _report);
}

pellavo::LoginRequest LoginFeature::CreateRequest(const LoginProviderResponse& provided) const {
    pellavo::LoginRequest request;
    request.set_connecttype(provided.ConnectType);
    request.set_cv(provided.Cv);
    request.set_apiversion(provided.ApiVersion);
    request.set_serverkey(provided.ServerKey);
    request.set_fbuid(provided.Fbuid);
    request.set_access_token(provided.AccessToken);
    request.set_puid(provided.Puid);
    request.set_provider(provided.Provider);
    // The id is left unset when the provider knows none.
    if (provided.UserId > 0) request.set_userid(provided.UserId);
    request.set_email(provided.Email);
    request.set_nickname(provided.Nickname);
    request.set_adid(provided.AdId);
    request.set_authorization_token(provided.AuthToken);

    // The link that opened the game may name another server, or another player's account.
    if (const auto links = GetService<IDeepLinkService>()) {
        request.set_gv(links->TryGetValue("gv").value_or(""));
        request.set_host(links->TryGetValue("host").value_or(""));
        request.set_port(links->TryGetValue("port").value_or(""));
        request.set_sk(links->TryGetValue("sk").value_or(""));
    }
    if (const auto device = GetService<DeviceService>()) {
        request.set_platformtype(stage::EnumName(device->GetPlatformType()));
        request.set_ostype(device->OsType());
        request.set_devicetype(stage::EnumName(device->Info().GetDeviceType()));
        request.set_appseed(device->AppSeed);
    }
    if (const auto attribution = GetService<AppsFlyerService>()) request.set_afid(attribution->AppsFlyerId());

    _report->Write(DescribePresence("ServerKey", request.serverkey()));
    _report->Write(stage::Format("UserId {0}, ConnectType {1}, Host {2}, Port {3}, Gv {4}", request.userid(),
        request.connecttype(), request.host(), request.port(), request.gv()));
    _report->Write(DescribePresence("Sk", request.sk()));
    return request;
}

void LoginFeature::SendLoginRequest(const pellavo::LoginRequest& request) {
    // Kept because OnLoginResponse needs the keys that were sent in order to decide which key to
    // save.
    _loginRequest = std::make_shared<const pellavo::LoginRequest>(request);
    const auto server = GetService<ServerService>();
    if (!server)
        return Fail(Result<pellavo::LoginResponse>::Failure("the sign-in can't be sent: ServerService is missing"));
    // Don't repeat a new player's request: the server might create two accounts.
    const bool isKnown = !_loginRequest->serverkey().empty();
    const HTTPRequestConfig config = server->GetBasicConfig();
    // The answer is dropped if the feature has ended or if another sign-in has replaced this one
    // in the meantime.
    server->Post<pellavo::LoginResponse>(EntryPoint() + SignInApi, *_loginRequest,
        WhileAlive([this, report = _report](const auto& response) {
            if (report == _report) OnLoginResponse(response);
        }),
        isKnown ? config.Repeatable() : config);
}

void LoginFeature::OnLoginResponse(const Result<pellavo::LoginResponse>& response) {
    // Replaces the previous answer, and is null if the request failed without data, so later code
    // tests it before use.
    _loginData = response.SharedData();
    // There are three ways to fail: the request failed, it brought no data, or the server answered
    // but refused the sign-in.
    if (response.Failed() || !_loginData || !_loginData->success()) {
        // The server's own code is preferred. The request's code serves when there is no answer to
        // read.
        _report->Write(stage::Format("ErrorCode {0}", _loginData ? _loginData->errorcode() : response.ErrorCode()));
        return Fail(response);
    }
    // The sign-in succeeds even during maintenance. The next state of the game tells the player about it.
    if (_loginData->maintenance()) {
        // This path skips SaveLoginData and Accept, so during maintenance neither the key nor the
        // chosen method is stored.
        Report(EventCategory::completed);
        return Complete(response);
    }

    // A link can open another player's account for this run. Don't let that account's key replace the key of the guest
    // on this device. If the device has no key yet, save the new one.
    const bool isOnlyVisiting = !_loginRequest->sk().empty() && !_loginRequest->serverkey().empty();
    // With an sk in the link and a key already sent, an empty key is passed here. With an sk but
    // no key sent, the new account's key is passed.
    _loginProvider->SaveLoginData(_loginData->userid(), isOnlyVisiting ? std::string() : _loginData->serverkey());
    // The stored request is const and shared, so it is replaced by a changed copy. Whoever holds
    // the old one sees no change.
    auto request = std::make_shared<pellavo::LoginRequest>(*_loginRequest);
    if (!_loginData->serverkey().empty()) request->set_serverkey(_loginData->serverkey());
    _loginRequest = std::move(request);
    // When the server asks for a merge check and somebody listens, the sign-in pauses: neither
    // Accept nor Complete is called here, and the caller's callback stays pending. Without a
    // subscriber the sign-in simply goes on. The flag tells whether the mobile Apple provider was
    // used.
    if (_loginData->checkmerge() && OnCheckMerge.HasSubscribers())
        return OnCheckMerge.Raise(std::dynamic_pointer_cast<MobileAppleLoginProvider>(_loginProvider) != nullptr);
    Accept(response);
}

// Does what remains after a successful sign-in. It reads _loginData without a test, so call it
// only after an answer with data. Complete comes last, so the caller continues when the steps
// before it have been started.
void LoginFeature::Accept(const Result<pellavo::LoginResponse>& response) {
    if (const auto cache = GetService<FeatureCacheService>()) cache->ForceEmbedded(_loginData->isnew());
    if (_loginData->isnew())
        if (const auto marketing = GetService<IMarketingAnalyticsService>())
            marketing->SendEvent(MarketingAnalyticsEvent::registration);
    if (const auto device = GetService<DeviceService>()) device->EmitSystemInfoAnalytics();
    Report(EventCategory::completed);
    if (_loginData->has_preloader()) OnPreloaderChosen.Raise(_loginData->preloader());
    if (const auto crashes = GetService<FirebaseCrashlyticsService>())
        crashes->SetCrashlyticsUserId(std::to_string(_loginData->userid()));
    // Saved only on success, so a failed attempt with a new method doesn't change how the next run
    // signs in.
    if (_newLoginMethod != LoginMethod::None) SaveLoginMethod(_newLoginMethod);
    Debugger::Log("[Service][Login] report " + _report->Get());
    Complete(response);
}

// Takes a copy because it changes the result. A refusal by the server arrives as a successful
// request, and must be marked as failed before the caller sees it.
void LoginFeature::Fail(Result<pellavo::LoginResponse> response) {
    Debugger::LogError("[Service][Login] LoginResponse failed", _report->Get());
    response.SetFailure("LoginResponse failed");
    // Report a failure, not a cancellation: the player must be told about it.
    response.SetCanceled(false);
    Report(EventCategory::failed);
    Complete(response);
}

void LoginFeature::Report(EventCategory category) const {
    if (const auto analytics = GetAnalyticsService()) analytics->Emit(Foundation::EventName::signin, category);
}

void LoginFeature::Complete(const Result<pellavo::LoginResponse>& response) {
    // The member is emptied before the call. The callback may start another sign-in, which would
    // otherwise find the old callback and call it again. A second Complete does nothing.
    if (const Callback onComplete = std::exchange(_onLoginComplete, {})) onComplete(response);
}

// The result ends with a slash, so callers append paths directly: an address ending in "/api"
// becomes "/api/", and then "/api/user/signin".
std::string LoginFeature::EntryPoint() const {
    std::string address = IsDebugMode() ? _config->DebugEntryPointUrl : _config->EntryPointUrl();
    if (!address.ends_with('/')) address += '/';
    return address;
}

void LoginFeature::SetDebugMode(bool debugMode) { stage::Get<stage::Preferences>().SetInt(DebugModeKey, debugMode); }
bool LoginFeature::IsDebugMode() const {
    // The stored switch counts only if the config has a debug address. Otherwise EntryPoint would
    // use an empty one.
    return !_config->DebugEntryPointUrl.empty() && stage::Get<stage::Preferences>().GetInt(DebugModeKey);
}

LoginMethod LoginFeature::GetLastLoginMethod() const {
    // If nothing is stored, -1 fails the range test and gives None. So does any number above
    // Apple, so a method added after it needs a new upper limit here.
    const int stored = stage::Get<stage::Preferences>().GetInt(LastLoginKey(AppType(GetService<DeviceService>())), -1);
    return stored >= 0 && stored <= static_cast<int>(LoginMethod::Apple) ? static_cast<LoginMethod>(stored)
                                                                         : LoginMethod::None;
}

void LoginFeature::SaveLoginMethod(LoginMethod method) const {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetInt(LastLoginKey(AppType(GetService<DeviceService>())), static_cast<int>(method));
    // Written out at once, because ReLogin restarts the application soon after.
    preferences.Save();
}

// 0 means that no sign-in has been answered yet.
int LoginFeature::UserId() const { return _loginData ? _loginData->userid() : 0; }
bool LoginFeature::IsSystemUser() const { return _loginData && _loginData->issystem(); }
// Returns a reference into the last answer, or into protobuf's default instance, which outlives
// all callers, if there is none. Don't keep the reference across a sign-in: the next answer
// replaces the data.
const std::string& LoginFeature::MailboxEndPoint() const {
    return (_loginData ? *_loginData : pellavo::LoginResponse::default_instance()).mailboxendpoint();
}

void LoginFeature::ForgetGuest(int mergedInto) { GetService<GuestLoginProvider>()->OnMergedInto(mergedInto); }

// This only shows the popup and signs nobody out.
void LoginFeature::ShowLogoutConfirm() {
    const auto popup = Create<GenericInfoPopupController>();
    popup->Init("LogoutConfirmPopup");
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.OverrideSortingLayerName = "System", .Priority = 1000});
}

void LoginFeature::Logout(const ResultCallback& onComplete) {
    // The last method must be read before ReLogin overwrites it with None. A player whose last
    // method was Guest isn't signed out of the guest provider.
    if (GetLastLoginMethod() != LoginMethod::Guest) GetService<GuestLoginProvider>()->SignOut(UserId());
    if (const auto apple = GetService<MobileAppleLoginProvider>()) apple->SignOut();
    if (const auto facebook = GetService<FacebookLoginProvider>()) facebook->Logout();
    // With None stored, CanAutoConnect returns false in the next run, except for a debug user, so
    // the player can choose again.
    ReLogin(LoginMethod::None, onComplete);
}

void LoginFeature::ReLoginToFacebook(const ResultCallback& onComplete) {
    // After the restart the stored method is Facebook, but CanAutoConnect accepts it only with a
    // live Facebook session.
    if (const auto facebook = GetService<FacebookLoginProvider>()) facebook->Logout();
    ReLogin(LoginMethod::Facebook, onComplete);
}

void LoginFeature::ReLogin(LoginMethod method, const ResultCallback& onComplete) {
    SaveLoginMethod(method);
    // Otherwise CreateRequest could again take the server or the account from the old link after
    // the restart.
    if (const auto links = GetService<IDeepLinkService>()) links->Forget();
    // The caller is told before the restart, which ends the current session of the game.
    if (onComplete) onComplete({});
    Client::RestartApplication(stage::Format("Re-login as: {0}", method));
}

}  // namespace Engine
