// HTTP requests, server addresses, and the check of the internet connection.
#include "framework/net/bootstrap_loader.h"
#include "framework/net/client_version.h"
#include "framework/net/http_service.h"
#include "framework/net/internet_connection_service.h"
#include "framework/net/proto_serializer.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/net/network.h"
#include "stage/system/preferences.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

namespace wire = stage::wire;

// A server whose behaviour depends on the path of the request. It notes each path in `journal`, so
// that tests can check the number and order of the requests, and returns the body of a request for
// any path without a special meaning. Requests to paths that begin with /silent stay open: their
// reply functions are collected in `silent`, in the order of arrival, and a test can call them
// later.
class FakeServer final : public wire::Service {
public:
    void OnRequest(wire::Request request, std::function<void(wire::Answer)> reply) override {
        journal += request.url + " ";
        if (request.url.starts_with("/silent")) return silent.push_back(std::move(reply));
        if (request.url == "/missing") return reply({.status = 404, .body = "no"});
        if (request.url == "/empty") return reply({});
        if (request.url == "/broken") return reply({.body = "\xFF\xFF\xFF"});
        // The spaces and the capital letter in the name of the environment are intended: the
        // document must still be recognised as the one for `dev`.
        if (request.url == "/bootstrap")
            return reply({.body = R"({"payload": {" Dev ": {"login": "new.server/v2"}}})"});
        reply({.body = request.body});
    }
    void OnSocket(std::string, std::shared_ptr<wire::WebSocket>) override {}
    std::vector<std::function<void(wire::Answer)>> silent;
    std::string journal;
};

class HttpTest : public ClientTest {
protected:
    HttpTest() {
        _network->Listen("server", _server);
        stage::Get<stage::Network>().Use(_network);
        Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        // The configuration is in place before the service is added. A test that needs another one
        // has to create a new service after setting it.
        HTTPServiceConfig config;
        config.RequestConfig.HttpDataFormat = HTTPDataFormats::Bytes;
        // DownloadCanBeCancelledFromProgressCallback relies on the timeout of 1 s below, and
        // HighPriorityRequestsGoFirst on both values.
        config.RequestConfig.MaxConnectionPerServer = 2;
        config.RequestConfig.TimeoutMS = 1000;
        _client.GetConfigResolver()->SetConfig(config);
        _http = Inject<IHttpService>(std::make_shared<HTTPService>());
    }
    // Writes one word for each answer: the received key with a plus sign, or the error code. A
    // second answer to the same request would add a second word and fail the comparison.
    ResultCallbackOf<pellavo::LoginRequest> Note() {
        return [this](const Result<pellavo::LoginRequest>& answer) {
            _told += answer.Success() ? answer.Data().serverkey() + "+" : std::to_string(answer.ErrorCode());
            _told += ' ';
        };
    }
    std::string Post(const std::string& path, std::optional<HTTPRequestConfig> config = {}) {
        _told.clear();
        pellavo::LoginRequest message;
        message.set_serverkey("key");
        _http->Post<pellavo::LoginRequest>("http://server" + path, message, Note(), std::move(config));
        // Runs 5 s in all, enough for the timeout of 1 s and for the retries that the tests ask
        // for.
        Step(0.05, 100);
        return _told;
    }

    FakeServer _server;
    std::shared_ptr<wire::MemoryNetwork> _network = std::make_shared<wire::MemoryNetwork>();
    std::shared_ptr<IHttpService> _http;
    std::string _told;
};

TEST_F(HttpTest, EveryRequestIsAnsweredOnce) {
    EXPECT_EQ(Post("/echo"), "key+ ");
    HTTPRequestConfig json = _http->GetBasicConfig();
    json.HttpDataFormat = HTTPDataFormats::JSON;
    EXPECT_EQ(Post("/echo", json), "key+ ");
    EXPECT_EQ(Post("/empty"), "+ ") << "without any bytes, every field has its default";
    EXPECT_EQ(Post("/broken"), "1000 ");
    _server.journal.clear();
    HTTPRequestConfig patient = _http->GetBasicConfig();
    patient.SetRetryCount(2);
    patient.SetRetryDelay(5);
    EXPECT_EQ(patient.RetryDelay, 20) << "a delay that is too short is refused";
    EXPECT_EQ(Post("/missing", patient), "404 ");
    // Two retries make three requests, but the caller hears of the error only once, after the last
    // of them.
    EXPECT_EQ(_server.journal, "/missing /missing /missing ");
    EXPECT_EQ(Post("/silent"), "4000 ");
    // Stays at 1 for the rest of the test, so the large request below succeeds although every
    // normal one fails.
    _http->DebugRequestFailRate = 1;
    EXPECT_EQ(Post("/echo"), "0 ");
    HTTPRequestConfig large = _http->GetBasicConfig();
    large.IsLarge = true;
    EXPECT_EQ(Post("/echo", large), "key+ ") << "large downloads have their own failure rate";
}

TEST_F(HttpTest, TesselMethodRetriesAndExplainsErrors) {
    HTTPServiceConfig config;
    config.HTTPMethod = RequestMethods::Tessel;
    config.RequestConfig.HttpDataFormat = HTTPDataFormats::Bytes;
    config.RequestConfig.RetryCount = 1;
    config.RequestConfig.TimeoutMS = 1000;
    _client.GetConfigResolver()->SetConfig(config);
    // The service from the constructor was set up with the old configuration. The new one is
    // initialised directly and used only through `_http`.
    _http = std::make_shared<HTTPService>();
    std::dynamic_pointer_cast<HTTPService>(_http)->Init(Services(), *_client.GetConfigResolver());
    EXPECT_EQ(Post("/echo"), "key+ ");
    EXPECT_EQ(Post("/empty"), "+ ");
    const std::pair<std::string, std::string> failures[] = {
        {"http://server/missing", "APIRequest Server Return Error Error Code:404"},
        {"http://server/broken", "ParseResponse(Bytes): TryDecodeBytes returned false or null Error Code:1000"},
        {"http://nowhere/x", "APIRequest Finished with Error! Error Code:2000"},
        {"http://server/silent", "APIRequest Connection Timed Out! Error Code:4000"}};
    // With one retry, each path must appear twice in the journal, even /broken, whose answer
    // arrives but can't be read. The address with the unknown host never reaches the server, so
    // its journal stays empty. As the callback appends to `told`, a message that was reported
    // after each attempt would appear twice.
    for (const auto& [address, expected] : failures) {
        _server.journal.clear();
        std::string told;
        _http->Get<pellavo::LoginRequest>(
            address, stage::InAnyCase([&](const auto& answer) { told += answer.Messages().front(); }));
        Step(0.05, 100);
        EXPECT_EQ(told, expected);
        const std::string path = address.substr(address.rfind('/')) + " ";
        EXPECT_EQ(_server.journal, path == "/x " ? "" : path + path);
    }
}

// A download that never ends: it receives one more byte in each frame.
class EndlessNetwork final : public wire::Transport {
public:
    std::shared_ptr<wire::WebSocket> Open(const std::string&) override { return nullptr; }
    std::shared_ptr<wire::Exchange> Send(wire::Request) override {
        auto exchange = std::make_shared<wire::Exchange>();
        // Keeps only a weak pointer, so the client alone decides how long a download lives. Once
        // it lets go of the exchange, Poll finds nothing to add to.
        _exchanges.push_back(exchange);
        return exchange;
    }
    bool IsReachable() const override { return true; }
    void Poll(double) override {
        for (const auto& exchange : _exchanges)
            if (const auto running = exchange.lock()) ++running->received;
    }

private:
    std::vector<std::weak_ptr<wire::Exchange>> _exchanges;
};

TEST_F(HttpTest, DownloadCanBeCancelledFromProgressCallback) {
    stage::Get<stage::Network>().Use(std::make_shared<EndlessNetwork>());
    int id = 0, watched = 0;
    id = _http->GetBytes(
        "http://server/long", [](const auto&) { ADD_FAILURE() << "a cancelled download must not call back"; }, {},
        RequestPriority::Low, stage::InAnyCase([&, http = _http](float) {
            // Sixty frames of 0.05 s take 3 s, three times the timeout, so the download survives
            // only if progress restarts the timeout. The second call with the same id must do
            // nothing. By then `id` has its value, because the progress is reported in Step, after
            // GetBytes has returned.
            if (++watched < 60) return;
            http->DisposeRequest(id);
            http->DisposeRequest(id);
        }));
    Step(0.05, 100);
    EXPECT_EQ(watched, 60) << "a download that makes progress must not time out";
}

TEST_F(HttpTest, HighPriorityRequestsGoFirst) {
    int first = 0;
    for (const auto& [path, priority] :
        std::vector<std::pair<std::string, RequestPriority>>{{"a", RequestPriority::Low}, {"b", RequestPriority::Low},
            {"c", RequestPriority::Low}, {"d", RequestPriority::High}}) {
        const int id = _http->GetBytes("http://server/silent/" + path, {}, {}, priority);
        if (path == "a") first = id;
    }
    // Two connections are allowed, so `a` and `b` occupy both, and the high priority of `d`
    // doesn't push them out. Each group of steps takes 0.25 s; all three together must stay below
    // the timeout of 1 s, or a timeout would free a connection and change the order.
    Step(0.05, 5);
    EXPECT_EQ(_server.journal, "/silent/a /silent/b ");
    _http->DisposeRequest(first);
    Step(0.05, 5);
    EXPECT_EQ(_server.journal, "/silent/a /silent/b /silent/d ");
    // Answers `b`, the second request that arrived. This frees a connection for `c`, which had to
    // wait behind `d` despite being older.
    _server.silent[1]({});
    Step(0.05, 5);
    EXPECT_EQ(_server.journal, "/silent/a /silent/b /silent/d /silent/c ");
}

TEST_F(HttpTest, BootstrapDocumentRedirectsAddresses) {
    auto& loader = stage::Get<BootstrapLoader>();
    loader.SetShippedDocument(
        R"({"url": "http://server/silent", "backUrl": "http://server/bootstrap", "payload": {"dev": {"login": "old"}}})");
    std::string ready;
    loader.Ready([&] { ready += "a"; });
    loader.Ready([&] { ready += "b"; });
    // Stops at 14.5 s, shortly before the third attempt ends. The next second passes the limit of
    // 15 s, and the loader turns to `backUrl`, which answers.
    Step(0.1, 145);
    EXPECT_EQ(ready, "") << "three attempts of 5 s";
    Step(0.1, 10);
    EXPECT_EQ(ready, "ab");
    EXPECT_EQ(_server.journal, "/silent /silent /silent /bootstrap ");
    // An address with a host keeps its own path and gets only the new host, so the /v2 of the
    // replacement is left out. A path without a host, as in the next line, is appended to the
    // whole replacement. Both get https, since the document names no scheme.
    EXPECT_EQ(BootstrapLoader::RebaseToLogin("https://any.host/user/signin?x=1"), "https://new.server/user/signin?x=1");
    EXPECT_EQ(BootstrapLoader::RebaseToLogin("user/signin"), "https://new.server/v2/user/signin");
    EXPECT_EQ(BootstrapLoader::RebaseToAssets("https://any.host/a"), "https://any.host/a")
        << "an address without a replacement stays unchanged";

    const auto knows = [&](const char* shipped, EnvironmentConfig::Environment environment) {
        // A second loader on the same stage acts like the next start of the game: it has its own
        // shipped document but shares the stored preferences.
        BootstrapLoader next(stage::Stage::Current());
        next.SetShippedDocument(shipped);
        next.Ready([] {});
        Step(0.1, 10);
        EXPECT_TRUE(next.IsReady()) << shipped;
        return next.Knows(environment);
    };
    const auto development = EnvironmentConfig::Environment::development;
    // Depends on the download earlier in this test, which was stored and contains `dev`; the
    // shipped document here has only `prod`.
    EXPECT_TRUE(knows(R"({"url": "http://nowhere/x", "payload": {"prod": {}}})", development))
        << "the last downloaded document is used";
    EXPECT_FALSE(knows(R"({"payload": {"prod": {}}})", development)) << "without a URL, the shipped document is used";
    // Removes the stored download, so that the next loader has nothing but its shipped document.
    stage::Get<stage::Preferences>().DeleteAll();
    EXPECT_TRUE(knows(R"({"url": "http://nowhere/x", "payload": {"dev": {}}})", development))
        << "without a download, the shipped document is used";

    EXPECT_EQ(RebaseUrl("a/b", "//C"), "https://C/a/b");
    // Refused are a text without JSON, a list, a payload without any environment, one with only an
    // unknown environment, and an environment that isn't an object.
    for (const char* wrong :
        {"", "[]", R"({"payload": {}})", R"({"payload": {"mars": {}}})", R"({"payload": {"dev": 1}})"})
        EXPECT_FALSE(BootstrapDocument::Parse(wrong)) << wrong;
}

TEST_F(HttpTest, InternetIsLostAfterSeveralFailures) {
    InternetConnectionConfig config;
    config._dns = "http://server/missing";
    config.DebugBlockConnectionCheck = false;
    config.ConnectionCheckInterval = 1000;
    config.TimeoutInterval = 500;
    config.ConnectionSpeedThreshold = 300;
    config.PingMaxIterations = 3;
    // The connection counts as lost when the failures in a row exceed this number. With one check
    // a second, the first 1.2 s without a network bring one failure, and the next 1.2 s bring the
    // second.
    config.DisconnectionTreshold = 1;
    _client.GetConfigResolver()->SetConfig(config);
    const auto internet = Inject<InternetConnectionService>(std::make_shared<InternetConnectionService>());
    std::string told;
    const auto listening = internet->OnConnectionSpeedChange.Subscribe(
        [&](ConnectionSpeed speed) { told += stage::EnumName(speed) + " "; });
    internet->InitializeConnectionCheck();
    internet->CheckConnection([&](const Result<>& result) { told += result.Success() ? "yes " : "no "; });
    Step(0.1, 5);
    EXPECT_EQ(told, "Stable yes ") << "an error answer still proves that there is a connection";
    _network->SetReachable(false);
    Step(0.1, 12);
    EXPECT_TRUE(internet->IsConnected()) << "a single failure isn't enough";
    Step(0.1, 12);
    EXPECT_FALSE(internet->IsConnected());
    _network->SetReachable(true);
    Step(0.1, 12);
    // `None` appears once, since only changes are reported, and a single good check is enough to
    // return to `Stable`.
    EXPECT_EQ(told, "Stable yes None Stable ");
}

TEST(ClientVersion, ComparesAsANumber) {
    using namespace ClientVersionUtils;
    // Each part after the first is filled up to three digits, so 1.4.12 becomes 1 004 012, and
    // 2.10 (2010) is greater than 2.9 (2009). A part with more than three digits isn't cut: 1.1234
    // becomes 11234.
    for (const auto& [version, padded] :
        std::map<std::string, std::string>{{"1.4.12", "1004012"}, {"2.10", "2010"}, {"7", "7"}, {"1.1234", "11234"}})
        EXPECT_EQ(GetPaddedVersion(version), padded);
    EXPECT_EQ(GetVersionCode("1004012").Data(), 1004012);
    // Too large for a signed 32-bit number, whose maximum is 2147483647; the result is a failure
    // instead of an overflowed value.
    EXPECT_TRUE(GetVersionCode("3002001001").Failed());
}

}  // namespace
}  // namespace Foundation
