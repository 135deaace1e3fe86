#include "practice/server.h"

#include <gtest/gtest.h>

#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/messages.pb.h"
#include "stage/wire/address.h"
#include "stage/wire/memory_network.h"

namespace practice {

namespace {

using namespace stage::wire;

// Speaks to the server in envelopes, and remembers what it was told.
class Visitor {
public:
    Visitor(MemoryNetwork& network, std::string jwt, Query query = {}) {
        query.emplace_back("EIO", "4");
        query.emplace_back("jwt", std::move(jwt));
        _session = std::make_unique<Session>(network.Open("ws://practice/socket.io/?" + stage::wire::ToText(query)), Revision::Four);
        _session->onEvent = [this](const Packet& event) {
            if (event.event == "response") responses.emplace_back().ParseFromString(event.attachments.at(0));
            if (event.event == "push") pushes.emplace_back().ParseFromString(event.attachments.at(0));
        };
        _session->onEnd = [this](auto, const std::string&) { isGone = true; };
    }
    void Ask(const std::string& name, const std::string& msgId, const google::protobuf::Message& params) {
        messages::CmdRequest request;
        request.set_name(name);
        request.set_msgid(msgId);
        request.set_params(Encode(params));
        _session->Emit("request", Encode(request));
    }
    bool IsConnected() const { return _session->IsOpen(); }

    std::vector<messages::CmdResponse> responses;
    std::vector<messages::CmdPush> pushes;
    bool isGone = false;

private:
    std::unique_ptr<Session> _session;
};

class ServerTest : public testing::Test {
protected:
    ServerTest() { _network.Listen("practice", _server); }

    void Run(double seconds = 0.1) {
        for (const double end = _now + seconds; _now < end;) {
            _network.Poll(_now += 0.05);
            _server.Poll(_now);
        }
    }

    pellavo::LoginResponse SignIn(const std::string& serverKey = {}) {
        pellavo::LoginRequest request;
        request.set_serverkey(serverKey);
        pellavo::LoginResponse response;
        const auto exchange = _network.Send(
            {.method = "POST", .url = "http://practice/user/signin", .body = request.SerializeAsString()});
        exchange->onAnswer = [&](const Answer& answer) { response.ParseFromString(answer.body); };
        Run();
        return response;
    }

    double _now = 0;
    MemoryNetwork _network;
    Server _server{{.seed = 1}};
};

TEST_F(ServerTest, AGuestFindsHisAccountAgain) {
    const auto first = SignIn();
    EXPECT_TRUE(first.success());
    EXPECT_GE(first.userid(), 1'000'000);
    EXPECT_EQ(first.serverendpoint(), "http://practice");

    const auto second = SignIn("unknown");
    EXPECT_NE(second.userid(), first.userid());

    _network.Restart();
    Run(3);
    EXPECT_EQ(SignIn(first.serverkey()).userid(), first.userid());
    EXPECT_EQ(SignIn(first.serverkey()).jwt(), first.jwt());
}

TEST_F(ServerTest, AnswersCommands) {
    const auto login = SignIn();
    Visitor visitor(_network, login.jwt());
    Run();
    ASSERT_TRUE(visitor.IsConnected());

    visitor.Ask("UserStateGetBefore", "a", pellavo::UserStateGetBeforeRequest());
    visitor.Ask("Alive", "b", pellavo::AliveRequest());
    visitor.Ask("NobodyKnowsThis", "c", pellavo::AliveRequest());
    Run();
    ASSERT_EQ(visitor.responses.size(), 3u);
    for (const auto& response : visitor.responses) EXPECT_TRUE(response.success() && !response.errorcode());

    pellavo::UserStateGetBeforeResponse state;
    ASSERT_TRUE(state.ParseFromString(visitor.responses[0].payload()));
    EXPECT_EQ(state.base_info().id(), login.userid());
    EXPECT_EQ(state.base_info().coins(), 50000);
    EXPECT_TRUE(state.limits().has_giftsend());

    pellavo::AliveResponse time;
    ASSERT_TRUE(time.ParseFromString(visitor.responses[1].payload()));
    EXPECT_NEAR(static_cast<double>(time.servertime() - UtcTime(std::chrono::sys_days{std::chrono::January / 1 / 2025})
                                                            .time_since_epoch()
                                                            .count()),
                _now * 1000, 200);
    EXPECT_EQ(visitor.responses[2].payload(), "");
}

}  // namespace

}  // namespace practice
