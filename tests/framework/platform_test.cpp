// The install id, device information, Facebook, and tables that the client caches.
#include "framework/net/feature_cache.h"
#include "framework/net/http_service.h"
#include "framework/net/proto_serializer.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/net/network.h"
#include "stage/screen/texture.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"
#include "stage/system/protected_storage.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

// A social network that answers each login immediately. `logins` holds the next answers, in order.
class FakeFacebook final : public IFacebookSdk {
public:
    void Initialize(const std::string&, bool, std::function<void()> onComplete) override { onComplete(); }
    bool IsInitialized() const override { return true; }
    void ActivateApp() override {}
    bool IsLoggedIn() const override { return token.has_value(); }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override { return token; }
    std::string AuthenticationToken() const override { return {}; }
    std::string ProfileUserId() const override { return {}; }
    // Takes the front entry of `logins` as the answer. With an empty queue it uses a default
    // answer, which is neither cancelled nor an error and so counts as a success. With one queued
    // error, the first call fails and a second call logs the player in.
    void LogIn(const std::vector<std::string>& permissions, Callback onComplete) override {
        journal += "login/" + std::to_string(permissions.size()) + ' ';
        const FacebookAnswer answer = logins.empty() ? FacebookAnswer{} : logins.front();
        if (!logins.empty()) logins.erase(logins.begin());
        // The token is set before the callback runs, so a callback that asks for the login state
        // already sees the new one. A cancelled or failed login leaves an earlier token as it was.
        if (!answer.Cancelled && answer.Error.empty()) token = {"a-long-token", "ada", expires};
        onComplete(answer);
    }
    void LogInLimited(const std::vector<std::string>&, Callback) override {}
    void LogOut() override {
        journal += "logout ";
        token.reset();
    }
    // A refresh fails every time here, so the SDK cannot extend the life of a token during a test.
    void RefreshAccessToken(Callback onComplete) override { onComplete({.Error = "no"}); }
    void Get(const std::string&, Callback onComplete) override {
        journal += "ask ";
        onComplete({});
    }
    void ShareLink(const FacebookShare&, Callback) override {}
    void AppRequest(const std::string&, const std::string&, Callback) override {}
    // Keeps the callback without calling it. The purchase stays open until a test calls the stored
    // entry itself, which lets the test act while a payment is pending.
    void Pay(const std::string&, const std::string&, Callback onComplete) override {
        payments.push_back(std::move(onComplete));
    }

    std::vector<FacebookAnswer> logins;
    std::vector<Callback> payments;
    std::optional<FacebookAccessToken> token;
    // Fixed once, when the fake is built: 24 hours after the time of the test clock at that
    // moment. Later logins with the same fake reuse this time, even when the clock has moved past
    // it.
    stage::UtcTime expires = stage::Get<stage::Clock>().UtcNow() + std::chrono::hours(24);
    std::string journal;
};

// The test is itself the server behind the host name "house". A request is answered from `_files`,
// whose keys are the path with its query, and is noted in `_requests`, so a test can check both
// what was received and what was asked for.
class PlatformTest : public ClientTest, public stage::wire::Service {
protected:
    PlatformTest() {
        _network->Listen("house", *this);
        stage::Get<stage::Network>().Use(_network);
        Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        Inject<IHttpService>(std::make_shared<HTTPService>());
    }
    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) override {
        // Noted before the lookup, so requests that end in a 404 are listed as well. Each entry
        // ends with a space, which the expected strings below have to repeat.
        _requests += request.url + ' ';
        const auto found = _files.find(request.url);
        found == _files.end() ? reply({.status = 404}) : reply({.body = found->second});
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}

    // Starts the Facebook service, as each start of the client does.
    std::shared_ptr<FacebookService> StartFacebook() {
        FacebookConfig config;
        config.GraphUrl = "http://house";
        _client.GetConfigResolver()->SetConfig(config);
        // Each call makes a new service on top of the same fake SDK. What the SDK and the storage
        // hold survives this "restart", while the fields of the service begin afresh.
        auto facebook = std::make_shared<FacebookService>(_facebook);
        facebook->Init(Services(), *_client.GetConfigResolver());
        facebook->InitializeFacebookSDK([](const Result<>& result) { EXPECT_TRUE(result.Success()); });
        return facebook;
    }
    // Returns the SDK calls of this one login, followed by its result, for example "login/3 in".
    // The string is complete on return only because the fake answers inside the call.
    std::string LogIn(FacebookService& facebook) {
        _facebook->journal.clear();
        facebook.Login([this](bool isLoggedIn) { _facebook->journal += isLoggedIn ? "in" : "out"; });
        return _facebook->journal;
    }

    const std::shared_ptr<stage::wire::MemoryNetwork> _network = std::make_shared<stage::wire::MemoryNetwork>();
    const std::shared_ptr<FakeFacebook> _facebook = std::make_shared<FakeFacebook>();
    std::map<std::string, std::string> _files;
    std::string _requests;
};

TEST_F(PlatformTest, EachInstallKeepsOneId) {
    auto& storage = stage::Get<stage::ProtectedStorage>();
    const std::string nobody = "00000000-0000-0000-0000-000000000000",
                      advertising = "6f9619ff-8b86-d011-b42d-00cf4fc964ff";
    // Runs one case: puts an id into the storage, lets the platform offer another one, and returns
    // the id that the provider settles on. The "AppSetIdCache" entry is deleted first so that an
    // earlier case cannot influence this one.
    const auto getOrCreate = [&](const std::string& stored, const std::string& fromPlatform) {
        storage.Delete("AppSetIdCache");
        storage.Save("PersistentDeviceId", stored);
        const PersistentDeviceIdProvider provider([=] { return fromPlatform; });
        std::string id = provider.GetOrCreate();
        // The second question must give the same id, which matters most when the id is random.
        EXPECT_EQ(provider.GetOrCreate(), id);
        EXPECT_TRUE(PersistentDeviceIdProvider::IsValidId(id)) << id;
        return id;
    };
    EXPECT_EQ(getOrCreate("", advertising), advertising);
    // A stored value that is not a valid id counts as missing, so the id of the platform is taken.
    EXPECT_EQ(getOrCreate("damaged", advertising), advertising);
    const std::string own = getOrCreate(nobody, nobody);
    EXPECT_NE(own, nobody) << "a player who limits tracking gets a random id";
    // A valid stored id wins over the one from the platform. An install that began with its own id
    // therefore keeps it when the platform offers another one later.
    EXPECT_EQ(getOrCreate(own, advertising), own);

    // Two services start one after the other on the same storage. The first start must leave a
    // mark that the second one finds, and the ids saved above must not be mistaken for that mark.
    for (const bool isFirst : {true, false}) {
        const auto device = std::make_shared<DeviceService>();
        device->Init(Services(), *_client.GetConfigResolver());
        EXPECT_EQ(device->ProbablyNew(), isFirst);
    }
    EXPECT_EQ(DeviceService::GetLocalPlayerID("Android"), DeviceService::GetLocalPlayerID("iOS"));
}

TEST(DeviceInfo, TellsTabletsFromPhones) {
    const auto isTablet = [](stage::Vector2 pixels, float dotsPerInch) {
        return DeviceInfo::CheckTablet(pixels, DeviceInfo::DiagonalInInches(pixels, dotsPerInch));
    };
    // The diagonal is 2560 pixels, which at 264 dots per inch is about 9.7 inches. The two phones
    // below come to about 6.6 inches (2632 / 400) and 4.6 inches (1469 / 320).
    EXPECT_TRUE(isTablet({2048, 1536}, 264));
    EXPECT_FALSE(isTablet({1080, 2400}, 400));
    EXPECT_FALSE(isTablet({1280, 720}, 320));
    // A height of zero leaves a diagonal of 800 / 100 = 8 inches. The check must still give an
    // answer, although a ratio of the sides cannot be formed in the usual way.
    EXPECT_TRUE(isTablet({800, 0}, 100));
}

// The steps build on each other: each one starts from the token, the clock and the storage that
// the step before left behind.
TEST_F(PlatformTest, FacebookLoginSurvivesRestarts) {
    auto facebook = StartFacebook();
    EXPECT_EQ(LogIn(*facebook), "login/3 in");
    EXPECT_EQ(facebook->Fbuid(), "ada");
    // The token must not be in the ordinary preferences. The next step still finds it after the
    // SDK has lost its own, so the client keeps its copy elsewhere.
    EXPECT_FALSE(stage::Get<stage::Preferences>().Has("facebookAccessToken"));

    // The SDK forgets its token, so only the copy that the client stored can make the new service
    // logged in.
    _facebook->token.reset();
    facebook = StartFacebook();
    EXPECT_TRUE(facebook->IsLoggedIn()) << "the stored token is still valid";

    // 25 hours are more than the 24 hours for which the fake issues a token, so the stored copy is
    // now out of date.
    stage::Get<stage::Clock>().Pass(25 * 3600);
    facebook = StartFacebook();
    EXPECT_FALSE(facebook->IsLoggedIn()) << "the stored token has expired";

    // A cancelled login is the player's decision: it is neither retried nor followed by a logout.
    _facebook->logins = {{.Cancelled = true}};
    EXPECT_EQ(LogIn(*facebook), "login/3 out");
    // Only one error is queued. The service logs out and tries again, and the second attempt finds
    // the queue empty and succeeds.
    _facebook->logins = {{.Error = "busy"}};
    EXPECT_EQ(LogIn(*facebook), "login/3 logout login/3 in") << "a failed login is retried once";
    facebook->Logout();
    EXPECT_FALSE(facebook->IsLoggedIn());
    // Both attempts fail, and the journal ends after the second one: there is no third attempt.
    _facebook->logins = {{.Error = "busy"}, {.Error = "busy"}};
    EXPECT_EQ(LogIn(*facebook), "login/3 logout login/3 out");

    int paid = 0;
    // The second purchase comes while the first is still open. It does not reach the SDK, so only
    // one payment is waiting afterwards.
    for (int i = 0; i < 2; ++i) facebook->Purchase("coins", "1", [&](const FacebookAnswer&) { ++paid; });
    ASSERT_EQ(_facebook->payments.size(), 1u);
    // Answering the open payment calls back the first buyer only, hence `paid` is 1 and not 2. It
    // also frees the service for the next purchase, which becomes the second entry.
    _facebook->payments[0]({});
    facebook->Purchase("coins", "2", {});
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(_facebook->payments.size(), 2u);
    // The fake belongs to the fixture and outlives this body. The callbacks are dropped here
    // because the first one leads to the local `paid`.
    _facebook->payments.clear();
}

TEST_F(PlatformTest, ProfilePicturesFallBackToSmallerSizes) {
    using Resolution = FacebookProfilePictureResolution;
    const auto png = stage::Texture(2, 2).EncodePng();
    // Only the 128 pixel picture exists, so the 256 pixel request gets a 404 and the service has
    // to go down one size. The length is passed explicitly because PNG data contains zero bytes,
    // at which a plain C string would end.
    _files["/ada/picture?width=128&height=128"] = std::string(reinterpret_cast<const char*>(png.data()), png.size());
    const auto facebook = StartFacebook();
    std::vector<FacebookService::Picture> pictures;
    const auto get = [&](const char* who, Resolution resolution) {
        facebook->GetProfilePicture(
            who, resolution, [&](const FacebookService::Picture& picture) { pictures.push_back(picture); });
    };
    get("ada", Resolution::High);
    get("ada", Resolution::High);
    Step(0.05, 10);
    ASSERT_EQ(pictures.size(), 2u);
    // Both calls were made before any answer could arrive. They get the same picture, and the
    // request list shows each size only once, so the second call joined the first one.
    EXPECT_TRUE(pictures[0] && pictures[0] == pictures[1]);
    EXPECT_EQ(_requests, "/ada/picture?width=256&height=256 /ada/picture?width=128&height=128 ");
    EXPECT_EQ(facebook->GetAnyCachedProfilePicture("ada"), pictures[0]);

    // Two pictures have been collected so far, so the list must grow to 3 and then to 4. There is
    // no file for "bob": the first round fails after asking, and the second must report the
    // failure again instead of staying silent.
    for (std::size_t i = 3; i < 5; ++i) {
        get("bob", Resolution::Low);
        Step(0.05, 10);
        ASSERT_EQ(pictures.size(), i) << "a repeated request must call back, too";
        EXPECT_FALSE(pictures.back());
    }
}

TEST_F(PlatformTest, TablesAreCachedUntilTheirAddressChanges) {
    // Returns the requests that the load caused, followed by the loaded text or the last error
    // message. "/1 one" therefore means a download and plain "one" a copy from the cache. If no
    // answer comes within 200 steps of 0.05 seconds, the result ends in "never".
    const auto load = [&](FeatureCacheService& cache, const std::string& address) {
        std::string outcome = "never";
        _requests.clear();
        cache.Load<pellavo::LoginRequest>("rooms", address, [&](const auto& result) {
            outcome = result.Success() ? result.Data().nickname() : result.Messages().back();
        });
        for (int i = 0; i < 200 && outcome == "never"; ++i) Step(0.05);
        return _requests + outcome;
    };
    // The login message merely serves as a table here, because it has a text field that is easy to
    // compare.
    const auto table = [](const char* content) {
        pellavo::LoginRequest message;
        message.set_nickname(content);
        return message.SerializeAsString();
    };
    // The bytes FF FF are not a valid message: both have the top bit set, which announces a
    // further byte, so the first number in the data never ends.
    _files = {{"/1", table("one")}, {"/2", table("two")}, {"/broken", "\xFF\xFF"}};
    const std::string noCopy = "[Service][FeatureCache] Failed loading embedded data! rooms";

    Inject<DeviceService>(std::make_shared<DeviceService>());
    const auto cache = Inject<FeatureCacheService>(std::make_shared<FeatureCacheService>());
    // The result names no request: while the embedded table is preferred, the network is not
    // asked, and there is no embedded table called "rooms" in this test.
    EXPECT_EQ(load(*cache, "http://house/1"), noCopy) << "a new install must not wait for a download";
    cache->ForceEmbedded(false);
    EXPECT_EQ(load(*cache, "http://house/1"), "/1 one");
    EXPECT_EQ(load(*cache, "http://house/1"), "one");
    EXPECT_EQ(load(*cache, "http://house/2"), "/2 two");
    // A failed download is tried three times before the error is reported. Data that arrives but
    // cannot be read, as in the next case, is asked for only once.
    EXPECT_EQ(load(*cache, "http://house/missing"),
        "/missing /missing /missing [Service][FeatureCache] Failed to download data: rooms");
    EXPECT_EQ(load(*cache, "http://house/broken"),
        "/broken [Service][FeatureCache] Failed to deserialize binary data for feature: rooms");
    // Neither failure may replace the stored table or the address it belongs to. That is why
    // address 2 still matches and no request is made.
    EXPECT_EQ(load(*cache, "http://house/2"), "two") << "the old copy remains";
    EXPECT_EQ(load(*cache, ""), "two");

    // Damages the stored copy behind the back of the service. The address still matches, so the
    // next load reads the copy, fails without a request and falls back to the embedded table,
    // which is missing. The load after that downloads the table again.
    stage::WriteFile(stage::Get<stage::Folders>().Data() / "rooms.bin", "\xFF\xFF");
    EXPECT_EQ(load(*cache, "http://house/2"), noCopy);
    EXPECT_EQ(load(*cache, "http://house/2"), "/2 two") << "the next load replaces a damaged copy";
}

}  // namespace
}  // namespace Foundation
