/*
 * Obtains a token for the social network, checks it and keeps it for later sessions.
 * UpdateLoginCredentials first tries the stored token, which must be complete, unexpired and
 * accepted by Facebook, and only then opens a login. The base class handles storage and
 * validation, while the two derived classes decide how to log in and what counts as being signed
 * in. Answers arrive in callbacks that capture a shared pointer to the provider, so it stays alive
 * until they have run. Initialize has to come first, since it starts the library that the other
 * calls use.
 */
#include "framework/platform/facebook_token_provider.h"

#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "stage/core/stage.h"
#include "stage/system/dates.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"
#include "stage/system/protected_storage.h"

namespace Foundation {

STAGE_REGISTER(FacebookConfig);

namespace {

// Names the token in the protected storage. The expiry and the user's id are kept in the ordinary
// preferences. A token can only be restored if all three are present.
constexpr const char* AccessTokenKey = "facebookAccessToken";
constexpr const char* AccessTokenExpiryKey = "facebookAccessTokenExpiry";
constexpr const char* FacebookUserIDKey = "facebookUserId";
// A token of 9 characters is rejected without asking Facebook, one of 10 is sent for validation.
constexpr std::size_t ShortestToken = 10;

// Lets callers pass an empty callback, which would throw if it were called.
void SendMessage(const FacebookTokenProvider::TokenCallback& callback, bool hasToken) {
    if (callback) callback(hasToken);
}

}  // namespace

TextFormatter FacebookConfig::ProductUrl() const { return BootstrapLoader::BindTemplateToCdn(_productUrlTemplate); }

void FacebookTokenProvider::Initialize(ResultCallback callback) {
    const auto onComplete = [self = shared_from_this(), callback = std::move(callback)] {
        // The library's callback carries no result, so success has to be read from its state.
        const bool isInitialized = self->_sdk->IsInitialized();
        Debugger::Log(stage::Format("[Service][Facebook] initialized callback, IsInitialized: {0}", isInitialized));
        self->EmitAnalytics(isInitialized ? EventCategory::completed : EventCategory::failed, "init", isInitialized);
        if (!isInitialized) {
            Debugger::LogError("[Service][Facebook] Failed to Initialize Facebook SDK");
            return callback(Result<>::Failure(""));
        }
        self->_sdk->ActivateApp();
        self->OnInitialized(callback);
    };
    // The library may already be running, in which case its start is skipped. The callback then
    // can run before this method returns.
    _sdk->IsInitialized() ? onComplete() : _sdk->Initialize(_config.AppID, _config.Status, onComplete);
}

void FacebookTokenProvider::UpdateLoginCredentials(TokenCallback onTokenReceived, Permissions permissionsList) {
    Debugger::Log("[Service][Facebook] Login");
    UpdateLoginCredentialsWithoutLogin([=, self = shared_from_this()](bool hasToken) {
        // Login is virtual, so the derived class decides which kind of login the player sees.
        hasToken ? SendMessage(onTokenReceived, true) : self->Login(onTokenReceived, permissionsList);
    });
}

void FacebookTokenProvider::UpdateLoginCredentialsWithoutLogin(TokenCallback onTokenReceived) {
    const auto token = TryRestoreAccessToken();
    // A token that is missing, incomplete or expired ends here, without a request. What is stored
    // stays as it is; only a token that fails validation is deleted below.
    if (!token) return SendMessage(onTokenReceived, false);
    ValidateAccessToken(token->TokenString, [=, self = shared_from_this()](bool isValid) {
        // The state changes before the callback runs, so the callback already sees the right
        // IsLoggedIn and Fbuid.
        isValid ? self->UpdateAccessTokenCache(*token) : self->CleanAccessTokenCache();
        SendMessage(onTokenReceived, isValid);
    });
}

void FacebookTokenProvider::Logout() {
    Debugger::Log("[Service][Facebook] Logout");
    CleanAccessTokenCache();
    _sdk->LogOut();
}

void FacebookTokenProvider::Share(const FacebookShare& share, std::function<void(bool)> callback) {
    _sdk->ShareLink(share, [callback = std::move(callback)](const FacebookAnswer& answer) {
        if (!answer.Error.empty()) Debugger::LogError("[Service][Facebook] ShareLink failed", "Error: " + answer.Error);
        // Cancelling isn't an error and isn't logged as one, but it doesn't count as shared
        // either.
        if (callback) callback(answer.Error.empty() && !answer.Cancelled);
    });
}

std::optional<FacebookAccessToken> FacebookTokenProvider::TryRestoreAccessToken() {
    auto& preferences = stage::Get<stage::Preferences>();
    const std::string token = stage::Get<stage::ProtectedStorage>().LoadOrMove(AccessTokenKey);
    const std::string userId = preferences.GetString(FacebookUserIDKey);
    const std::string expiry = preferences.GetString(AccessTokenExpiryKey);
    if (token.empty() || userId.empty() || expiry.empty()) return std::nullopt;

    // The expiry must be in the format that UpdateAccessTokenCache writes with IsoText. Text that
    // can't be parsed is treated like a missing token.
    const auto expiryTime = stage::ParseIsoText(expiry);
    if (!expiryTime) {
        Debugger::LogError("[Service][Facebook] TryRestoreAccessToken - Invalid expiry format", expiry);
        return std::nullopt;
    }
    FacebookAccessToken restored{token, userId, *expiryTime};
    if (!_sdk->HasExpired(restored)) return restored;
    Debugger::Log("[Service][Facebook] TryRestoreAccessToken - Token expired", expiry);
    return std::nullopt;
}

void FacebookTokenProvider::UpdateAccessTokenCache(const FacebookAccessToken& token) {
    // Changes the state in memory through the derived class. The rest stores the same token for
    // TryRestoreAccessToken, so what is written here and what is read there have to match.
    SetToken(token.TokenString, token.UserId);
    stage::Get<stage::ProtectedStorage>().Save(AccessTokenKey, token.TokenString);
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(AccessTokenExpiryKey, stage::IsoText(token.ExpirationTime));
    preferences.SetString(FacebookUserIDKey, token.UserId);
    preferences.Save();
}

void FacebookTokenProvider::CleanAccessTokenCache() {
    // Empty values sign the player out in memory, in both derived classes.
    SetToken({}, {});
    stage::Get<stage::ProtectedStorage>().Delete(AccessTokenKey);
    // The token's key is deleted from the preferences as well as from the protected storage, so
    // that no copy of it remains in either.
    for (const char* key : {AccessTokenKey, AccessTokenExpiryKey, FacebookUserIDKey})
        stage::Get<stage::Preferences>().Delete(key);
}

void FacebookTokenProvider::ValidateAccessToken(
    const std::string& token, std::function<void(bool isValid)> onComplete) {
    if (token.size() < ShortestToken) {
        Debugger::LogError("[Service][Facebook] ValidateAccessToken aborted - token is null, empty or too short");
        return onComplete(false);
    }
    // Asks for the profile that belongs to the token. Any error in the answer makes the token
    // invalid, whatever its cause, and the contents of the profile aren't looked at.
    _sdk->Get("me?access_token=" + token,
        [onComplete = std::move(onComplete)](const FacebookAnswer& answer) { onComplete(answer.Error.empty()); });
}

FacebookTokenProvider::Permissions FacebookTokenProvider::WithDefaults(Permissions permissionsList) {
    // The defaults are appended without looking for duplicates: {"email"} becomes email,
    // user_friends, public_profile, email.
    permissionsList.insert(permissionsList.end(), {"user_friends", "public_profile", "email"});
    return permissionsList;
}

void FacebookTokenProvider::EmitAnalytics(EventCategory category, const std::string& action, bool alreadyLogged) const {
    if (const auto analytics = GetAnalyticsService())
        analytics->Emit(EventName::fb_sdk_init, category, {{"action", action}, {"already_logged", alreadyLogged}});
}

void FacebookEngineSdkTokenProvider::SetToken(std::string token, std::string userId) {
    // IsLoggedIn needs a user id in any case, and a token unless the library itself reports a
    // login. Both are therefore set together.
    _accessToken = std::move(token);
    _fbuid = std::move(userId);
}

void FacebookEngineSdkTokenProvider::OnInitialized(ResultCallback callback) {
    const auto token = _sdk->CurrentAccessToken();
    // The library knows of no login, so the token stored by an earlier session is tried. Its
    // outcome is ignored, because starting up succeeds either way.
    if (!_sdk->IsLoggedIn()) return UpdateLoginCredentialsWithoutLogin([callback](bool) { callback({}); });
    if (!token) return callback({});
    ValidateAccessToken(token->TokenString, [this, self = shared_from_this(), callback](bool isValid) {
        // The library's own token is taken over only after validation and a refresh. If it is
        // invalid, start-up still succeeds, and nothing is stored.
        isValid ? RefreshAccessToken(callback) : callback({});
    });
}

// Calls back when Facebook has answered, even if there is no new token. The caller then checks whether the player is
// signed in.
void FacebookEngineSdkTokenProvider::RefreshAccessToken(ResultCallback callback) {
    _sdk->RefreshAccessToken(
        [this, self = shared_from_this(), callback = std::move(callback)](const FacebookAnswer& answer) {
            // Read when the answer has arrived, not before the request, to get the token that the
            // refresh has produced. It is stored only if it has both a text and a user id;
            // otherwise the earlier state remains.
            const auto token = _sdk->CurrentAccessToken();
            if (!answer.Error.empty())
                Debugger::LogError("[Service][Facebook][LT] OnAccessTokenRefreshed Failed", answer.Error);
            else if (token && !token->TokenString.empty() && !token->UserId.empty()) UpdateAccessTokenCache(*token);
            callback({});
        });
}

void FacebookEngineSdkTokenProvider::Login(TokenCallback onTokenReceived, Permissions permissionsList) {
    // The event includes IsLoggedIn, which at this point tells whether the player was already
    // signed in before this attempt.
    EmitLoginAnalytics(EventCategory::intent);
    _sdk->LogIn(WithDefaults(std::move(permissionsList)),
        [this, self = shared_from_this(), onTokenReceived](
            const FacebookAnswer& answer) { OnLoginResponse(answer, onTokenReceived); });
}

void FacebookEngineSdkTokenProvider::OnLoginResponse(const FacebookAnswer& answer, TokenCallback onTokenReceived) {
    // Checked before the error, so a cancelled login is never retried.
    if (answer.Cancelled) {
        Debugger::Log("[Service][Facebook][LT] OnLoginResponse, cancelled by user");
        EmitLoginAnalytics(EventCategory::failed);
        return SendMessage(onTokenReceived, false);
    }
    if (answer.Error.empty()) {
        const auto token = _sdk->CurrentAccessToken();
        // A login without an error can still lack a token or a user id. It then counts as failed,
        // but isn't retried.
        const bool isUsable = token && !token->TokenString.empty() && !token->UserId.empty();
        if (isUsable) {
            _retryingLogin = false;
            // Has to come before the event, which reads IsLoggedIn and would otherwise miss the
            // new token.
            UpdateAccessTokenCache(*token);
            EmitLoginAnalytics(EventCategory::completed);
        } else {
            Debugger::LogError("[Service][Facebook][LT] OnLoginResponse", "no token, or no user id");
        }
        return SendMessage(onTokenReceived, isUsable);
    }
    // exchange sets the flag and returns its old value. On the first error it returns false, so
    // the login is retried. If the second attempt fails too, it returns true and the failure is
    // reported below. Without the flag, this method and LogIn would call each other for as long as
    // errors occur.
    if (!std::exchange(_retryingLogin, true)) {
        Debugger::Log("[Service][Facebook][LT] Retrying login due to error on first attempt");
        // Clears the library's login state before the second attempt, which asks only for the
        // default permissions and not for those that the caller had added.
        _sdk->LogOut();
        return _sdk->LogIn(
            WithDefaults({}), [this, self = shared_from_this(), onTokenReceived](
                                  const FacebookAnswer& second) { OnLoginResponse(second, onTokenReceived); });
    }
    Debugger::LogError("[Service][Facebook][LT] OnLoginResponse, error", answer.Error);
    EmitLoginAnalytics(EventCategory::failed);
    SendMessage(onTokenReceived, false);
}

void FacebookEngineSdkTokenProvider::AppRequest(
    const std::string& message, const std::string& title, AppRequestCallback onComplete) {
    _sdk->AppRequest(message, title, [onComplete = std::move(onComplete)](const FacebookAnswer& answer) {
        if (answer.Cancelled) Debugger::LogError("[Service][Facebook][LT] AppRequest Cancelled");
        else if (!answer.Error.empty())
            Debugger::LogError("[Service][Facebook][LT] AppRequest failed", "Error: " + answer.Error);
        // Called after a cancellation or an error, too. Callers recognize these by the empty
        // request id, not by a separate flag.
        if (onComplete) onComplete(answer.RequestId, answer.Recipients);
    });
}

void FacebookEngineSdkTokenProvider::Pay(
    const std::string& productId, const std::string& requestId, IFacebookSdk::Callback onComplete) {
    // The flag is set before the library is called, and only its answer clears it.
    if (std::exchange(_isPayInProgress, true))
        return Debugger::LogError("[Service][Facebook][LT] Duplicate FB.Canvas.Pay call ignored");
    // Puts the product's id into the placeholder of the configured address. The library gets this
    // address, not the id.
    const std::string productUrl = _config.ProductUrl().GetFormattedString({productId});
    _sdk->Pay(productUrl, requestId,
        [this, self = shared_from_this(), onComplete = std::move(onComplete)](const FacebookAnswer& answer) {
            // Cleared before the callback runs, so that the callback can start the next payment.
            _isPayInProgress = false;
            if (onComplete) onComplete(answer);
        });
}

// Nothing is stored by this kind of login, and TryRestoreAccessToken returns nothing here.
// UpdateLoginCredentials therefore always reaches this method and asks the player.
void FacebookLimitedLoginTokenProvider::Login(TokenCallback onTokenReceived, Permissions permissionsList) {
    EmitLoginAnalytics(EventCategory::intent);
    _sdk->LogInLimited(WithDefaults(std::move(permissionsList)),
        [this, self = shared_from_this(), onTokenReceived](const FacebookAnswer& answer) {
            // There is no access token in this kind of login, so an authentication token from the
            // library is the proof of success. The field is set before the event and the callback,
            // because IsLoggedIn depends on it.
            _isLoggedIn = !answer.Cancelled && answer.Error.empty() && !_sdk->AuthenticationToken().empty();
            if (!answer.Error.empty())
                Debugger::LogError("[Service][Facebook][LL] OnLoginResponse, error", answer.Error);
            EmitLoginAnalytics(_isLoggedIn ? EventCategory::completed : EventCategory::failed);
            SendMessage(onTokenReceived, _isLoggedIn);
        });
}

void FacebookLimitedLoginTokenProvider::AppRequest(
    const std::string&, const std::string&, AppRequestCallback onComplete) {
    Debugger::LogError("[Service][Facebook][LL] AppRequest is not supported by this login type");
    // Answers at once with an empty request id, which means that no request was sent, so the
    // caller doesn't wait.
    if (onComplete) onComplete({}, {});
}

void FacebookLimitedLoginTokenProvider::Pay(const std::string&, const std::string&, IFacebookSdk::Callback onComplete) {
    Debugger::LogError("[Service][Facebook][LL] Pay is not supported by this login type");
    // Reports the refusal as an error in the answer, so callers can treat it like any other failed
    // payment.
    if (onComplete) onComplete({.Error = "not supported by this login type"});
}

}  // namespace Foundation
