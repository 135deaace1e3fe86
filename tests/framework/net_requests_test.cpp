// The order of HTTP requests, redirected addresses, and requests after the client has ended.
#include "framework/net/bootstrap_loader.h"
#include "framework/net/feature_cache.h"
#include "framework/net/http_service.h"
#include "framework/net/proto_serializer.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/net/network.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

// The fixture is itself the server behind "house": it notes each request and replies within the
// same call, so nothing but the client's own queue decides the order.
class RequestsTest : public ClientTest, public stage::wire::Service {
protected:
    RequestsTest() {
        _network->Listen("house", *this);
        stage::Get<stage::Network>().Use(_network);
        HTTPServiceConfig config;
        // With one connection per server, a second request has to wait for the first, so `_asked`
        // shows how the queue ranks them.
        config.RequestConfig.MaxConnectionPerServer = 1;
        _client.GetConfigResolver()->SetConfig(config);
        Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        _http = Inject<IHttpService>(std::make_shared<HTTPService>());
    }
    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) override {
        _asked += request.url + ' ';
        reply({});
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}

    const std::shared_ptr<stage::wire::MemoryNetwork> _network = std::make_shared<stage::wire::MemoryNetwork>();
    std::shared_ptr<HTTPService> _http;
    std::string _asked;
};

// "/version" takes the only connection and "/picture" waits with low priority. The callback for
// "/version" then asks for "/manifest", which overtakes the picture although it was requested
// later. The exception that follows must not stop the queue.
TEST_F(RequestsTest, FollowUpRequestsGoBeforeLowPriorityOnes) {
    _http->GetBytes("http://house/version", stage::InAnyCase([this](const auto&) {
        _http->Get<pellavo::LoginRequest>("http://house/manifest", {}, {{"id", "7"}, {"name", "a b"}});
        throw std::runtime_error("the others are answered all the same");
    }));
    _http->GetBytes("http://house/picture", {}, {}, RequestPriority::Low);
    Step(0.05, 10);
    EXPECT_EQ(_asked, "/version /manifest?id=7&name=a%20b /picture ");
}

// An address with a host gets only a new scheme, host and port; its path stays as it is, even with
// a double slash, and "/files" isn't added. An address without a host is appended to the base
// path, and its leading slashes shrink to one.
TEST_F(RequestsTest, RedirectedAddressesStayOnTheirServer) {
    const char* const base = "new.house:81/files";
    for (const auto& [url, moved] :
        std::map<std::string, std::string>{{"http://old.house/a/b?x=1#f", "https://new.house:81/a/b?x=1#f"},
            {"http://old.house//videos/intro", "https://new.house:81//videos/intro"},
            {"//videos/intro", "https://new.house:81/files/videos/intro"}, {"/", "https://new.house:81/files/"}})
        EXPECT_EQ(RebaseUrl(url, base), moved);
}

// There is no Step before the check, so both calls have to report the failure before they return.
// A request that silently vanished would leave its caller waiting forever.
TEST_F(RequestsTest, RequestsAfterDisposeFail) {
    const auto cache = Inject<FeatureCacheService>(std::make_shared<FeatureCacheService>());
    cache->Dispose();
    _http->Dispose();
    std::string told;
    cache->Load<pellavo::LoginRequest>(
        "rooms", "http://house/rooms", [&](const auto& table) { told += table.Success() ? "table " : "no table "; });
    _http->GetBytes(
        "http://house/", stage::InAnyCase([&](const auto& bytes) { told += bytes.Success() ? "bytes" : "no bytes"; }));
    EXPECT_EQ(told, "no table no bytes");
}

}  // namespace
}  // namespace Foundation
