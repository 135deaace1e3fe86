/*
 * Collects the player's credentials for each login method and keeps on the device what the next
 * sign-in needs. GetResponseAsync resets the shared Response, fills in the common fields and calls
 * the subclass's GetCredentials, which adds its own fields and calls back; then the outcome and
 * Response go to the caller together. After the server has accepted the sign-in, SaveLoginData
 * stores the user id or, for guests, the key with its owner. The guest's key concerns the other
 * methods too: the Facebook and Apple providers send it along, and GuestKeyName decides under
 * which name it is found.
 */
#include "game/session/login_providers.h"

#include "framework/core/analytics_service.h"
#include "framework/core/chosen_environment.h"
#include "framework/logs/debugger.h"
#include "framework/net/client_version.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"
#include "stage/system/protected_storage.h"

namespace Engine {

namespace {

// Values already stored on players' devices are found by these names. With another
// ServerKeyPlayerPref, neither a guest's key nor its owner would be found, and the guest would
// sign in as a new player.
constexpr const char* ServerKeyPlayerPref = "LoginServerKey";
constexpr const char* UserIdPlayerPref = "LoginUserId";
constexpr const char* LastMethodKey = "LastLoginMethod";
constexpr const char* AppleUserIdKey = "AppleUserId";
constexpr const char* AppleEmailKey = "LoginUserEmail";
constexpr const char* AppleNicknameKey = "LoginUserNickname";
constexpr int _apiVersion = 101;
// Seconds between two attempts to save the guest's key on a full disk.
constexpr double UntilNextAttempt = 20;

// Reads the method that was saved last, which may differ from the one now under way. On a first
// start the default of -1 equals None, so the result is empty; a number outside the enum leaves
// the switch and gives the same.
std::string GetSigninOptions() {
    switch (static_cast<LoginMethod>(stage::Get<stage::Preferences>().GetInt(LastMethodKey, -1))) {
        case LoginMethod::Guest: return "guest";
        case LoginMethod::Facebook: return "facebook";
        case LoginMethod::Apple: return "apple";
        case LoginMethod::None: break;
    }
    return {};
}

// Returns the name of the preference that says into which account a guest was merged.
std::string MergedGuestKey(int guestId) { return "MergedGuest" + std::to_string(guestId); }

// A missing key, a null or a number gives an empty string, so callers need no check of their own.
std::string TextOf(const stage::Json& json, const char* key) {
    const auto found = json.find(key);
    return found != json.end() && found->is_string() ? found->get<std::string>() : std::string();
}

}  // namespace

void LoginProvider::GetResponseAsync(std::function<void(const Answer&)> onResponse, std::shared_ptr<LogReport> report) {
    _report = std::move(report);
    // Clears what an earlier attempt has left. Otherwise a UserId set by OnCredentialState, for
    // example, would still be sent when the next attempt signs in with a different Apple account.
    Response = {};
    if (const auto server = GetService<ServerService>()) Response.ConnectType = server->GetConnectType();
    Response.Cv = ClientVersionUtils::VersionCode();
    Response.ApiVersion = _apiVersion;
    if (const auto device = GetService<DeviceService>())
        Response.AdId = device->GetPersistentDeviceIdProvider().GetOrCreate();

    GetCredentials(InAnyCase([this, onResponse = std::move(onResponse)](const Result<>& outcome) {
        // This also runs when the credentials could not be collected, so the events count
        // attempts, not successes.
        EmitAnalytics();
        onResponse(Answer(outcome, Response));
    }));
}

void LoginProvider::EmitAnalytics() const {
    const auto analytics = GetAnalyticsService();
    if (!analytics) return;
    analytics->Emit(Foundation::EventName::signin_options, EventCategory::completed, {{"action", GetSigninOptions()}});
    analytics->Emit(Foundation::EventName::signin, EventCategory::intent);
}

// Builds the name anew on each call from the environment and the debug mode. In the initial
// environment it is "LoginServerKey"; in another one called "Beta" it is "LoginServerKey_Beta",
// and in debug mode "LoginServerKey_Beta_debug". OwnerName is derived from it, so a key and its
// owner change names together.
std::string LoginProvider::GuestKeyName() const {
    const auto& configs = GetConfigResolver();
    const bool isOwn = !configs || ChosenEnvironment ||
                       configs->GetEnvironment() == configs->GetEnvironmentConfig().GetInitialEnvironment();
    const std::string name = isOwn ? ServerKeyPlayerPref : ServerKeyPlayerPref + ("_" + configs->EnvironmentName());
    // The feature may be gone, because the client may restart while the player is signing in.
    const auto login = GetFeature<LoginFeature>();
    return login && login->IsDebugMode() ? name + "_debug" : name;
}

std::string LoginProvider::GuestServerKey() const {
    return stage::Get<stage::ProtectedStorage>().LoadOrMove(GuestKeyName());
}

// Skips empty text so that it can't overwrite a stored value. OnCredentialState depends on this:
// it assigns a credential with just the User, and the stored email address and name survive.
void LoginProvider::Remember(const char* key, const std::string& value) {
    if (!value.empty()) stage::Get<stage::Preferences>().SetString(key, value);
}
void LoginProvider::Remember(const char* key, int value) { stage::Get<stage::Preferences>().SetInt(key, value); }

// Clears the cancelled mark, because LoginScreenController::OnLoginComplete shows no alert for a
// cancelled sign-in.
Result<> LoginProvider::Refusal(std::string message) {
    auto refusal = Result<>::Failure(std::move(message));
    refusal.SetCanceled(false);
    return refusal;
}

void GuestLoginProvider::GetCredentials(ResultCallback callback) {
    Response.ServerKey = GuestServerKey();
    Report(Response.ServerKey.empty() ? "Guest server key doesn't exist" : "The saved guest key is used");
    if (!Response.ServerKey.empty()) return callback({});
    // Test this before the owner: the key may still be there and become readable after a restart,
    // so nothing may be deleted in this case.
    if (stage::Get<stage::ProtectedStorage>().IsUnreadable())
        return ShowRefusal("Your account can't be opened",
            "It's safe, but this device can't read it right now. Please restart the device and try again.", callback);
    const int owner = stage::Get<stage::Preferences>().GetInt(OwnerName());
    // Without a key and an owner, this is a new guest: succeed with an empty ServerKey. An owner
    // without a key, say 42, means that a key has been lost, so the player gets the alert instead
    // of silently starting a new account.
    if (owner == 0) return callback({});
    ShowRefusal("Your account can't be opened",
        stage::Format("The sign-in data on this device is damaged. Contact support: you're player {0}. Or start again "
                      "as a guest.",
            owner),
        InAnyCase([this, callback](const Result<>& refused) {
            // Deleted when the alert is closed, not earlier: if the game ends while the alert is
            // open, the next start shows it again. Afterwards the owner is 0, and the next guest
            // sign-in starts a new account. Both values are reset before the callback, so that
            // anything it starts sees the new state.
            stage::Get<stage::Preferences>().Delete(OwnerName());
            GetFeature<LoginFeature>()->SaveLoginMethod(LoginMethod::None);
            callback(refused);
        }));
}

// However the alert is closed, the sign-in ends with the same failure as a cancelled one, not with
// a Refusal, because the player has already read the reason here.
void GuestLoginProvider::ShowRefusal(std::string title, std::string reason, ResultCallback callback) const {
    GetService<ISystemAlertsService>()->ShowAlertMessage(std::move(title), std::move(reason), "Ok",
        [callback = std::move(callback)](const Result<>&) { callback(Result<>::Failure("")); });
}

void GuestLoginProvider::SaveLoginData(int userId, const std::string& serverKey) {
    // If there is no new key, keep the one that is stored.
    if (serverKey.empty()) return;
    // Stop an earlier retry first. It holds the previous key and could later write it over the new
    // one.
    GetTimerService()->StopTimer(std::exchange(_nextAttempt, nullptr));
    const bool isSaved = TrySaveServerKey(serverKey);
    // The owner is written even if the key is not saved yet, because SignOut and OnMergedInto look
    // it up while the retry is still pending.
    stage::Get<stage::Preferences>().SetInt(OwnerName(), userId);
    Report(stage::Format("Server key for user {0} saved: {1}", userId, isSaved));
    if (isSaved) return;
    Debugger::LogError(
        "[Service][Login] the guest key could not be saved; if that stays so, the next start creates a new guest");
    // Repeats until one attempt succeeds, then stops itself. With 20 seconds between attempts,
    // space that is freed after 50 seconds is used at the third attempt, after 60.
    _nextAttempt = GetTimerService()->StartRecurringTimer(UntilNextAttempt, WhileAlive([this, serverKey] {
        if (TrySaveServerKey(serverKey)) GetTimerService()->StopTimer(std::exchange(_nextAttempt, nullptr));
    }));
    GetService<ISystemAlertsService>()->ShowAlertMessage("Your device is full",
        "There's no room to save your account. Please free up some space before you close the game, or you'll start over "
        "as a new guest.",
        "Ok");
}

bool GuestLoginProvider::TrySaveServerKey(const std::string& serverKey) const {
    return stage::Get<stage::ProtectedStorage>().Save(GuestKeyName(), serverKey);
}

// Stops the retry first, or it would write the key back after the deletion. The key and its owner
// must go together: GetCredentials takes an owner without a key for damaged data.
void GuestLoginProvider::ForgetServerKey() {
    GetTimerService()->StopTimer(std::exchange(_nextAttempt, nullptr));
    stage::Get<stage::ProtectedStorage>().Delete(GuestKeyName());
    stage::Get<stage::Preferences>().Delete(OwnerName());
}

void GuestLoginProvider::OnMergedInto(int userId) {
    auto& preferences = stage::Get<stage::Preferences>();
    // Read the owner before ForgetServerKey deletes it. If guest 17 is merged into account 42,
    // "MergedGuest17" is set to 42, and AccountOf(17) then returns 42. For an id without such an
    // entry, AccountOf returns the id itself.
    preferences.SetInt(MergedGuestKey(preferences.GetInt(OwnerName())), userId);
    ForgetServerKey();
    preferences.Save();
}

void GuestLoginProvider::SignOut(int userId) {
    // If player 42 signs out while the stored key belongs to guest 17, the key stays, and that
    // guest can still sign in.
    if (stage::Get<stage::Preferences>().GetInt(OwnerName()) == userId) ForgetServerKey();
}

int GuestLoginProvider::AccountOf(int userId) const {
    return stage::Get<stage::Preferences>().GetInt(MergedGuestKey(userId), userId);
}

void FacebookLoginProvider::GetCredentials(ResultCallback callback) {
    const auto facebook = GetService<FacebookService>();
    if (!facebook) return callback(Refusal("there is no social network"));
    Report(stage::Format("FetchCredentials, _fb.IsLoggedIn {0}", facebook->IsLoggedIn()));
    // With an open Facebook session the player isn't asked again, and the callback runs before
    // this function returns.
    if (facebook->IsLoggedIn()) {
        AssignCredentials(*facebook);
        return callback({});
    }
    // Use InAnyCase, which keeps this provider alive: the client may restart while the player is still signing in.
    facebook->Login(InAnyCase([this, facebook, callback = std::move(callback)](bool hasToken) {
        Report(hasToken ? "OnFBLoginFinished success" : "OnFBLoginFinished failed");
        // No token counts as a cancelled sign-in, not as a Refusal.
        if (!hasToken) return callback(Result<>::Failure(""));
        AssignCredentials(*facebook);
        callback({});
    }));
}

void FacebookLoginProvider::AssignCredentials(const FacebookService& facebook) {
    // Also send the key of the guest on this device, so that the server links the guest's account to the player.
    Response.ServerKey = GuestServerKey();
    Response.Fbuid = facebook.Fbuid();
    Response.AccessToken = facebook.AccessToken();
    Response.AuthToken = facebook.AuthToken();
}

// Ignores the server key, so the guest's stored key stays as it is.
void FacebookLoginProvider::SaveLoginData(int userId, const std::string&) {
    Remember(UserIdPlayerPref, userId);
    Report("SaveLoginData: UserId " + std::to_string(userId));
}

void FacebookLoginProvider::Logout() {
    const auto device = GetService<DeviceService>();
    const auto facebook = GetService<FacebookService>();
    // On other platforms the Facebook session stays open, and the next GetCredentials can reuse it
    // without asking the player.
    if (facebook && device && device->GetPlatformType() == PlatformAppType::Webapp) facebook->Logout();
    stage::Get<stage::Preferences>().Delete("LoginFacebookUserId");
}

void AppleLoginProvider::AssignCredential(const AppleCredential& credential) {
    Response.Provider = "apple";
    Response.ServerKey = GuestServerKey();
    Response.Puid = credential.User;
    Response.Email = credential.Email;
    Response.Nickname = credential.FullName;
    // Stored before the server has answered. If the request then fails, the next attempt starts
    // from the stored id instead of asking the player to sign in again.
    Remember(AppleUserIdKey, credential.User);
    Remember(AppleEmailKey, credential.Email);
    Remember(AppleNicknameKey, credential.FullName);
}

AppleCredential AppleLoginProvider::StoredCredential() {
    const auto& preferences = stage::Get<stage::Preferences>();
    // The values are assigned by position and are all text, so a new order of AppleCredential's
    // fields would mix them up without an error. The same holds for HandlePayload.
    return {preferences.GetString(AppleUserIdKey), preferences.GetString(AppleEmailKey),
        preferences.GetString(AppleNicknameKey)};
}

void AppleLoginProvider::SaveLoginData(int userId, const std::string&) { Remember(UserIdPlayerPref, userId); }
// Deleting the id is enough: both Apple providers test just the User to decide whether there is a
// stored credential. The email address and name stay.
void AppleLoginProvider::SignOut() { stage::Get<stage::Preferences>().Delete(AppleUserIdKey); }

void MobileAppleLoginProvider::Initialize() {
    Keep(_apple->OnCredentialsRevoked.Subscribe([this] { SignOut(); }));
}

void MobileAppleLoginProvider::GetCredentials(ResultCallback callback) {
    if (!EnableAppleSignIn()) return callback(Refusal("GetCredentials: apple sign in is not supported"));
    // `self` is not used in the body; it keeps the provider alive until an error arrives, as
    // InAnyCase does for the other callbacks.
    const auto onError = [this, self = shared_from_this(), callback](
                             const AppleError& error) { OnError(error, callback); };
    // With a stored id, ask Apple just for its state. The player sees Apple's sign-in only if
    // there is none.
    if (const std::string userId = StoredCredential().User; !userId.empty())
        return _apple->GetCredentialState(userId,
            InAnyCase([this, callback](AppleCredentialState state) { OnCredentialState(state, callback); }), onError);

    Report("LoginWithAppleId");
    _apple->LoginWithAppleId(InAnyCase([this, callback](const AppleCredential& credential) {
        AssignCredential(credential);
        callback({});
    }),
        onError);
}

void MobileAppleLoginProvider::OnCredentialState(AppleCredentialState state, const ResultCallback& callback) {
    if (state == AppleCredentialState::Authorized) {
        // The server already knows this player's email address and name: don't send them again.
        AssignCredential({.User = StoredCredential().User});
        // The id that SaveLoginData stored after an earlier sign-in; a 0 is not sent.
        Response.UserId = stage::Get<stage::Preferences>().GetInt(UserIdPlayerPref);
        return callback({});
    }
    // Any other state ends this attempt with a failure. Because the id is gone, the next attempt
    // goes to LoginWithAppleId and asks the player afresh.
    SignOut();
    stage::Get<stage::Preferences>().Delete(UserIdPlayerPref);
    callback(Refusal(state == AppleCredentialState::Revoked ? "Apple uid was revoked" : "Apple uid was not found"));
}

void MobileAppleLoginProvider::OnError(const AppleError& error, const ResultCallback& callback) {
    Report(stage::Format("CheckStatusFail: authorizationErrorCode {0}", error.Code));
    Report("CheckStatusFail: LocalizedDescription " + error.LocalizedDescription);
    // Forgets the stored id after every error, a cancelled sign-in included, so the next attempt
    // begins with LoginWithAppleId.
    SignOut();
    stage::Get<stage::Preferences>().Delete(UserIdPlayerPref);
    const bool isCanceled = error.Code == AppleError::Canceled || error.Code == AppleError::UserCanceled;
    callback(isCanceled ? Result<>::Failure("") : Refusal(stage::Format("Other error code: {0}", error.Code)));
}

bool WebAppleLoginProvider::EnableAppleSignIn() const {
    const auto device = GetService<DeviceService>();
    return device && device->GetPlatformType() == PlatformAppType::Webapp;
}

void WebAppleLoginProvider::GetCredentials(ResultCallback callback) {
    // Unlike on phones, a stored credential is used without asking Apple about its state, and the
    // email address and name are sent again.
    if (const AppleCredential stored = StoredCredential(); !stored.User.empty()) {
        AssignCredential(stored);
        return callback({});
    }
    _apple->SignInOnWebPage(InAnyCase([this, callback = std::move(callback)](const std::string& error,
                                          const std::string& payload) { callback(HandlePayload(error, payload)); }));
}

Result<> WebAppleLoginProvider::HandlePayload(const std::string& error, const std::string& payload) {
    if (!error.empty()) {
        // The error can be JSON or plain text, and the parser is told not to throw. Both
        // {"error":"denied"} and the bare text denied become "Error: denied".
        const stage::Json json = stage::Json::parse(error, nullptr, false);
        return Refusal("Error: " + (json.is_object() ? TextOf(json, "error") : error));
    }
    if (payload.empty()) return Refusal("payload is empty");
    const stage::Json json = stage::Json::parse(payload, nullptr, false);
    if (!json.is_object()) return Refusal("the answer to the sign-in with Apple is not a JSON object");
    AssignCredential({TextOf(json, "puid"), TextOf(json, "email"), TextOf(json, "fullName")});
    return {};
}

void DebugLoginProvider::GetCredentials(ResultCallback callback) {
    const auto config = GetConfigResolver()->GetConfig<LoginServiceConfig>();
    // Without a config the UserId stays 0, and the sign-in goes on without an id.
    if (config) Response.UserId = config->DebugUserId();
    callback({});
}

}  // namespace Engine
