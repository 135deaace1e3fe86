// What each login provider sends to the server, and how the server's time is kept.
#include "framework/core/action_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/time_utils.h"
#include "framework/net/http_service.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/session/server_time_service.h"
#include "game/session/socket_events_mapper.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataReload.pb.h"
#include "stage/system/preferences.h"
#include "stage/system/protected_storage.h"
#include "tests/framework/practice_fixture.h"

namespace Engine {
namespace {

// These tests sign in to a practice server with fake Apple and Facebook SDKs, and inspect the
// request that arrives there. The fixture connects the real login feature and its services.
// SignIn() runs one attempt and returns its outcome as a word, while _sent and _commands keep what
// the server received. The fake Apple answers within the call, but the fake Facebook waits until
// the test calls `answer`, so a test can act in between. The last two tests use the same fixture
// for the session: a restart that the server requests, and a server time that must not follow the
// device's clock.
class FakeApple final : public IAppleSignIn {
public:
    bool IsCurrentPlatformSupported() const override { return true; }
    void GetCredentialState(
        const std::string&, std::function<void(AppleCredentialState)> onState, ErrorCallback) override {
        onState(state);
    }
    void LoginWithAppleId(std::function<void(const AppleCredential&)> onSuccess, ErrorCallback onError) override {
        // Zero means success. Any other number is passed on as Apple's error code, with an empty
        // message.
        error ? onError({error, {}}) : onSuccess({"apple-1", "ada@example.org", "Ada"});
    }
    void SignInOnWebPage(std::function<void(const std::string&, const std::string&)> onAnswer) override {
        // The web page returns another user than LoginWithAppleId, so a test can tell which of the
        // two ways was taken.
        onAnswer({}, R"({"puid": "apple-2", "email": "bob@example.org", "fullName": "Bob"})");
    }

    AppleCredentialState state = AppleCredentialState::Authorized;
    int error = 0;
};

// Answers when the test calls `answer`.
class FakeFacebook final : public MissingFacebookSdk {
public:
    bool IsLoggedIn() const override { return isLoggedIn; }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override {
        // The expiry is counted from the clock that the tests control, so the token is valid for
        // an hour of test time.
        return FacebookAccessToken{"a-long-token", "ada", stage::Get<stage::Clock>().UtcNow() + std::chrono::hours(1)};
    }
    void LogIn(const std::vector<std::string>&, Callback onComplete) override { answer = std::move(onComplete); }
    void LogOut() override { isLoggedIn = false; }
    // Refreshing and logging in share one callback, so the test answers either in the same way. A
    // later call replaces a callback that hasn't been answered.
    void RefreshAccessToken(Callback onComplete) override { answer = std::move(onComplete); }
    void Get(const std::string&, Callback onComplete) override { onComplete({}); }

    bool isLoggedIn = false;
    Callback answer;
};

// The test server has its own guests, so their keys are stored under a name of their own.
constexpr const char* GuestKey = "LoginServerKey_debug";

class LoginTest : public PracticeTest {
protected:
    LoginTest() {
        SocketEventsMapper::MapSocketEvents(*_socket);
        LoginServiceConfig config;
        // The address of the test server goes in as the debug entry point, which is why the debug
        // mode is switched on below.
        config.DebugEntryPointUrl = _server.Address();
        _client.GetConfigResolver()->SetConfig(config);
        Inject<DeviceService>(std::make_shared<DeviceService>());
        Inject<IActionService>(std::make_shared<ActionService>());
        Inject<IHttpService>(std::make_shared<HTTPService>());
        _session = Inject<ServerService>(std::make_shared<ServerService>());
        _time = Inject<ServerTimeService>(std::make_shared<ServerTimeService>());
        Inject<GuestLoginProvider>(std::make_shared<GuestLoginProvider>());
        Inject<MobileAppleLoginProvider>(std::make_shared<MobileAppleLoginProvider>(_apple));
        // The services and providers are registered before the features are initialized, so that
        // the login feature can find them.
        const auto features = Inject<FeatureResolver>(std::make_shared<FeatureResolver>());
        features->Inject(_login);
        features->InitFeatures();
        _login->SetDebugMode(true);
        _server.onTraffic = [this](const practice::Traffic& traffic) {
            // The login arrives as a page request with a serialized message. Parsing replaces the
            // former content, so _sent holds the latest login only.
            if (traffic.kind == practice::Traffic::Page) _sent.ParseFromString(traffic.payload);
            // Each name is followed by a space, so a single request for the time reads "Alive ".
            if (traffic.kind == practice::Traffic::Request) _commands += traffic.name + ' ';
        };
    }

    // Returns how the sign-in ended, as the player sees it.
    std::string SignIn(LoginMethod method) {
        // This word remains if the callback is never called, which keeps a lost answer apart from
        // a refusal.
        std::string outcome = "never";
        // Cleared so that an attempt which sends nothing leaves an empty message, and not the one
        // of the attempt before.
        _sent.Clear();
        _login->Login(method, [&](const Result<pellavo::LoginResponse>& result) {
            outcome = result.Success() ? "in" : result.Canceled() ? "cancelled" : "refused";
        });
        // 300 steps of 0.05 make 15 seconds, enough for an attempt to fail when the server stays
        // silent.
        Step(0.05, 300);
        return outcome;
    }
    // Both the platform and the configuration have to say that this is a web page. Tests call this
    // before they add the provider or sign out.
    void OpenOnAWebPage() {
        Services().Resolve<DeviceService>()->SetCurrentPlatform(PlatformType::WebGL);
        WebglBaseConfig config;
        config.isWebapp = true;
        _client.GetConfigResolver()->SetConfig(config);
    }
    std::vector<std::string> TakeAnalytics() {
        // Taking the list empties it, so each call returns only the events since the last one.
        return std::exchange(
            std::dynamic_pointer_cast<AnalyticsRecorder>(Services().Resolve<IAnalyticsService>())->Emitted, {});
    }

    const std::shared_ptr<FakeApple> _apple = std::make_shared<FakeApple>();
    const std::shared_ptr<LoginFeature> _login = std::make_shared<LoginFeature>();
    std::shared_ptr<ServerService> _session;
    std::shared_ptr<ServerTimeService> _time;
    pellavo::LoginRequest _sent;
    std::string _commands;
};

TEST_F(LoginTest, GuestSignsInWithStoredKey) {
    // An earlier version stored the key unprotected.
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(GuestKey, _player.GetAccount().serverkey());

    // The stored key alone isn't enough to sign in without asking. That is allowed only after the
    // first successful sign-in below.
    EXPECT_FALSE(_login->CanAutoConnect());
    EXPECT_EQ(SignIn(LoginMethod::Guest), "in");
    EXPECT_EQ(_login->UserId(), _player.Id());
    // Signing in moves the key: it has to disappear from the preferences and turn up unchanged in
    // the protected storage.
    EXPECT_FALSE(preferences.Has(GuestKey));
    EXPECT_EQ(stage::Get<stage::ProtectedStorage>().Load(GuestKey), _player.GetAccount().serverkey());
    EXPECT_TRUE(_login->CanAutoConnect());

    EXPECT_EQ(_sent.connecttype(), "android");
    EXPECT_EQ(_sent.apiversion(), 101);
    EXPECT_EQ(_sent.platformtype(), "Android");
    EXPECT_EQ(_sent.appseed(), Services().Require<DeviceService>()->AppSeed);
    EXPECT_TRUE(PersistentDeviceIdProvider::IsValidId(_sent.adid()));
    EXPECT_EQ(TakeAnalytics(), (std::vector<std::string>{"signin_options completed", "signin intent",
                                   "system_info completed", "signin completed"}));

    pellavo::LoginResponse answer = *_login->LoginData();
    // An answer without a key must not overwrite the stored one, or the guest would lose the
    // account at the next start.
    answer.clear_serverkey();
    _login->OnLoginResponse(Result<pellavo::LoginResponse>(answer));
    EXPECT_EQ(stage::Get<stage::ProtectedStorage>().Load(GuestKey), _player.GetAccount().serverkey());
    EXPECT_EQ(_login->LastRequest()->serverkey(), _player.GetAccount().serverkey());
}

TEST_F(LoginTest, SilentServerCountsAsFailureNotCancellation) {
    // Nobody answers at this address any more, so the attempt can only end by giving up.
    _network->StopListening("practice");
    EXPECT_EQ(SignIn(LoginMethod::Guest), "refused");
    EXPECT_EQ(TakeAnalytics().back(), "signin failed");
    // A method that failed isn't remembered, so the next start won't try it by itself.
    EXPECT_EQ(_login->GetLastLoginMethod(), LoginMethod::None);

    std::string first = "never";
    // This attempt is still waiting when the server returns and the second one begins. Its
    // callback must be called nevertheless, because "never" would fail the check below.
    _login->Login(LoginMethod::Guest, [&](const auto& result) { first = result.Canceled() ? "cancelled" : "refused"; });
    _network->Listen("practice", _server);
    EXPECT_EQ(SignIn(LoginMethod::Guest), "in");
    EXPECT_EQ(first, "cancelled") << "the second sign-in cancels the first";
}

TEST_F(LoginTest, AppleSignInSendsTheUserId) {
    EXPECT_EQ(SignIn(LoginMethod::Guest), "in");
    // Noted now, because later answers may change the last request.
    const std::string guestKey = _login->LastRequest()->serverkey();

    _apple->error = AppleError::UserCanceled;
    EXPECT_EQ(SignIn(LoginMethod::Apple), "cancelled");
    // Any code other than UserCanceled is a refusal. SignIn() has cleared _sent, so a size of zero
    // shows that the server got nothing.
    _apple->error = -1000;
    EXPECT_EQ(SignIn(LoginMethod::Apple), "refused");
    EXPECT_EQ(_sent.ByteSizeLong(), 0u) << "no request may be sent after an error of Apple";

    _apple->error = 0;
    EXPECT_EQ(SignIn(LoginMethod::Apple), "in");
    EXPECT_EQ(_sent.provider() + " " + _sent.puid() + " " + _sent.email() + " " + _sent.nickname(),
        "apple apple-1 ada@example.org Ada");
    EXPECT_EQ(_sent.serverkey(), guestKey) << "the server needs the guest's key to merge the accounts";

    // The second time, the id is known from the first. The two fields together give just
    // "apple-1", so the address was left empty, and the request names the account that is signed
    // in.
    EXPECT_EQ(SignIn(LoginMethod::Apple), "in");
    EXPECT_EQ(_sent.puid() + _sent.email(), "apple-1");
    EXPECT_EQ(_sent.userid(), _login->UserId());

    // When Apple reports that the permission was withdrawn, the sign-in has to fail and the
    // remembered id has to go.
    _apple->state = AppleCredentialState::Revoked;
    EXPECT_EQ(SignIn(LoginMethod::Apple), "refused");
    EXPECT_FALSE(stage::Get<stage::Preferences>().Has("AppleUserId"));
}

TEST_F(LoginTest, AppleSignInOnAWebPageSendsTheName) {
    OpenOnAWebPage();
    Inject<WebAppleLoginProvider>(std::make_shared<WebAppleLoginProvider>(_apple));
    EXPECT_EQ(SignIn(LoginMethod::Apple), "in");
    EXPECT_EQ(_sent.provider() + " " + _sent.puid() + " " + _sent.email() + " " + _sent.nickname(),
        "apple apple-2 bob@example.org Bob");
}

TEST_F(LoginTest, FacebookSignInSendsItsToken) {
    EXPECT_EQ(SignIn(LoginMethod::Guest), "in");
    const std::string guestKey = _login->LastRequest()->serverkey();
    const auto network = std::make_shared<FakeFacebook>();
    const auto facebook = Inject<FacebookService>(std::make_shared<FacebookService>(network));
    Inject<FacebookLoginProvider>(std::make_shared<FacebookLoginProvider>());
    // Pretend that the player used Facebook the last time. Whether the game may sign in by itself
    // depends on this method.
    _login->SaveLoginMethod(LoginMethod::Facebook);

    network->isLoggedIn = true;
    std::string next;
    // The question is asked inside the callback, because the answer matters at the moment when the
    // SDK is ready.
    facebook->InitializeFacebookSDK([&](const auto&) { next = _login->CanAutoConnect() ? "signs in" : "asks"; });
    Step();
    // The callback is taken out before it is called, so one that is stored during the call isn't
    // lost. If the game hadn't asked for anything, calling the empty function would throw.
    std::exchange(network->answer, {})({});
    EXPECT_EQ(next, "signs in");
    // The test doesn't call `answer` here, so this succeeds only if the existing session and its
    // token are used without another login.
    EXPECT_EQ(SignIn(LoginMethod::Facebook), "in");
    EXPECT_EQ(_sent.fbuid() + " " + _sent.access_token(), "ada a-long-token");
    EXPECT_EQ(_sent.serverkey(), guestKey);

    // The client quits before the social network has answered.
    facebook->Logout();
    // After the logout there is no session to reuse, so this attempt has to wait for the network's
    // answer.
    _login->Login(LoginMethod::Facebook,
        [](const auto&) { ADD_FAILURE() << "a sign-in must not call back after the client has quit"; });
    _client.QuitApplication();
    std::exchange(network->answer, {})({});
    // These steps give a callback that was merely postponed the time to arrive and fail the test.
    Step(0.05, 10);
}

// A browser stays signed in to the social network until the game signs out.
TEST_F(LoginTest, LogoutOnAWebPageAllowsAnotherFacebookAccount) {
    OpenOnAWebPage();
    const auto network = std::make_shared<FakeFacebook>();
    network->isLoggedIn = true;
    Inject<FacebookService>(std::make_shared<FacebookService>(network));
    Inject<FacebookLoginProvider>(std::make_shared<FacebookLoginProvider>());
    // The game itself hasn't signed in here. The logout must still reach the network, since the
    // session belongs to the browser.
    _login->Logout();
    EXPECT_FALSE(network->isLoggedIn);
}

TEST_F(LoginTest, ServerCanRequestARestart) {
    const auto connect = [&] {
        _session->Connect(_server.Address(), _player.GetAccount().jwt(), "token", {});
        Step(0.01, 10);
    };
    EXPECT_TRUE(_session->GetBasicConfig().Headers.empty()) << "there is no token before the sign-in";
    connect();
    ASSERT_EQ(_session->GetBasicConfig().Headers.size(), 1u);
    EXPECT_EQ(_session->GetBasicConfig().Headers[0].Value, "Bearer " + _player.GetAccount().jwt());

    pellavo::Reload reload;
    int told = 0;
    auto listening = _session->OnConnectionIsAboutToClose.Subscribe([&] { ++told; });
    // Without `force`, listeners are told that the connection will close, but it stays open.
    _player.Push(reload);
    Step(0.01, 10);
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(_socket->ForcedDisconnect()) << "the player may finish the round first";

    reload.set_force(true);
    _player.Push(reload);
    Step(0.01, 10);
    // The forced request closes the connection and must not tell the listeners a second time, so
    // the count stays at 1.
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(_socket->ForcedDisconnect());
}

TEST_F(LoginTest, ServerTimeIgnoresDeviceClockChanges) {
    // Every message takes exactly 50 ms, so a request and its answer need at least 100 ms.
    _network->SetFaults({.shortestDelay = 0.05, .longestDelay = 0.05});
    _socket->Connect(_server.Address(), {{"jwt", _player.GetAccount().jwt()}}, {});
    Step(0.01, 60);
    ASSERT_EQ(_socket->ConnectionStatus(), SocketConnectionStatus::Connected);
    auto& clock = stage::Get<stage::Clock>();
    // The device is now seven hours ahead of the server. A time taken from the device would miss
    // the expected value by far.
    clock.SetUtc(clock.UtcNow() + std::chrono::hours(7));

    std::int64_t serverTime = 0, answered = 0;
    // This listener notes when the answer arrived, so that the test can work out the expected time
    // independently of the service.
    const auto listening = _socket->Register<pellavo::AliveResponse>([&](const auto& answer) {
        serverTime = answer.Data().servertime();
        answered = TimeUtils::GenerateRelativeTimestamp();
    });
    const std::int64_t sent = TimeUtils::GenerateRelativeTimestamp();
    const auto fetch = [&] {
        std::string outcome = "never";
        _time->FetchServerTime(
            [&](const Result<>& result) { outcome = result.Success() ? "told" : result.Messages().front(); });
        Step(0.01, 30);
        return outcome;
    };
    EXPECT_EQ(fetch(), "told");
    const std::int64_t roundTrip = answered - sent, since = TimeUtils::GenerateRelativeTimestamp() - answered;
    EXPECT_GE(roundTrip, 100);
    const std::int64_t now = serverTime + roundTrip + roundTrip / 2 + since;
    EXPECT_EQ(_time->GetUtcTime(), TimeUtils::LongToDateTime(now));

    // Zero leaves that side of the span open, so two zeros are always active. The end doesn't
    // belong to the span: one that ends exactly now is over, and one that starts in half a second
    // hasn't begun.
    EXPECT_TRUE(_time->IsTimeSpanCurrentlyActive(0, 0));
    EXPECT_TRUE(_time->IsTimeSpanCurrentlyActive(now, now + 2000));
    EXPECT_FALSE(_time->IsTimeSpanCurrentlyActive(now + 500, 0));
    EXPECT_FALSE(_time->IsTimeSpanCurrentlyActive(0, now));

    // Set the device's clock. After a large change, the time must not jump before the server has been asked again.
    _commands.clear();
    clock.SetUtc(clock.UtcNow() + std::chrono::hours(1));
    // Asking for the time is what makes the service notice a changed clock. A change of one hour
    // is small enough to need no request.
    _time->GetUtcTime();
    Step(0.01, 30);
    EXPECT_EQ(_commands, "");
    const auto before = _time->GetUtcTime();
    clock.SetUtc(clock.UtcNow() + std::chrono::days(400));
    // After 400 days the service keeps returning the last time it gave. It moves on only when the
    // answer to its single request is in.
    EXPECT_EQ(_time->GetUtcTime(), before);
    Step(0.01, 30);
    EXPECT_EQ(_commands, "Alive ");
    EXPECT_LT(std::chrono::abs(_time->GetUtcTime() - _server.UtcNow()), std::chrono::seconds(1));

    // The time goes on while the device sleeps.
    const auto asleep = _time->GetUtcTime();
    // Here time really passes, unlike after SetUtc, so the 7200 seconds must be counted as two
    // hours.
    clock.Pass(7200);
    EXPECT_LT(std::chrono::abs(_time->GetUtcTime() - asleep - std::chrono::hours(2)), std::chrono::seconds(1));
    Step(0.01, 30);

    // The first answer with the time is lost, so the next one arrives too late to be precise. The game must then
    // request the time again.
    _server.DropNextAnswer("Alive");
    _time->FetchServerTime({});
    // 150 steps of 0.1 are 15 seconds, which leaves room for the lost answer, the late one and the
    // request that follows it.
    Step(0.1, 150);
    EXPECT_LT(std::chrono::abs(_time->GetUtcTime() - _server.UtcNow()), std::chrono::seconds(1));

    // Set the clock back while the request is under way.
    _time->FetchServerTime({});
    // The change falls between the request and its answer, so the travel time must not be measured
    // with the device's clock.
    clock.SetUtc(clock.UtcNow() - std::chrono::hours(5));
    Step(0.01, 60);
    EXPECT_LT(std::chrono::abs(_time->GetUtcTime() - _server.UtcNow()), std::chrono::seconds(1));

    _server.RefuseNext("Alive", 5);
    EXPECT_EQ(fetch(), "Failed to fetch time");
    _commands.clear();
    // The refused request will be repeated anyway. The changed clock gives a second reason to ask,
    // but may not lead to a second request.
    clock.SetUtc(clock.UtcNow() + std::chrono::hours(3));
    _time->GetUtcTime();
    Step(0.01, 30);
    EXPECT_EQ(_commands, "") << "only one request for the time at once";
    // No request is sent during the first 0.3 seconds, and exactly one within the next six.
    Step(0.1, 60);
    EXPECT_EQ(_commands, "Alive ");
    EXPECT_LT(std::chrono::abs(_time->GetUtcTime() - _server.UtcNow()), std::chrono::seconds(1));
}

}  // namespace
}  // namespace Engine
