/*
 * Runs client sessions against small servers over a network that lives in memory, so time and
 * faults are inputs rather than chance. Messages arrive while Poll runs with a new time. A test
 * therefore sets its handlers, advances the clock and compares what they noted. One group goes
 * through both protocol revisions, one sends broken frames, and the last checks the network
 * itself: the same seed gives the same run, and a request gets one result.
 */
#include "stage/wire/session.h"

#include <gtest/gtest.h>

#include "stage/wire/address.h"
#include "stage/wire/memory_network.h"

namespace {

using namespace stage::wire;

// A server that answers each event with one named "answer", which contains the same bytes. Records what happened.
class Echo final : public Service {
public:
    void OnRequest(Request request, std::function<void(Answer)> reply) override {
        ++requests;
        // Returning without calling `reply` drops it unanswered, which the sender sees as a
        // connection closed by the other end.
        if (request.url != "/ignored") reply({.status = 201, .body = request.method + request.url + request.body});
    }
    void OnSocket(std::string url, std::shared_ptr<WebSocket> socket) override {
        journal += url + ' ';
        session = std::make_unique<Session>(std::move(socket), url, Handshake{"id-7", 10, 5});
        session->onOpen = [this] { journal += "open "; };
        session->onEvent = [this](Packet event) {
            journal += event.event + ' ';
            session->Emit("answer", event.attachments.at(0));
        };
        session->onEnd = [this](SessionEnd, const std::string&) { journal += "end "; };
    }
    void OnRestart() override { session.reset(); }

    std::unique_ptr<Session> session;
    std::string journal;
    int requests = 0;
};

class SessionTest : public testing::TestWithParam<Revision> {
protected:
    SessionTest() { _network.Listen("game", _server); }

    std::unique_ptr<Session> Connect() {
        // The server side is given only the url, so the query must name the same revision as the
        // constructor argument.
        const std::string query = GetParam() == Revision::Three ? "?EIO=3" : "?EIO=4";
        auto session = std::make_unique<Session>(_network.Open("ws://game/socket.io/" + query), GetParam());
        session->onOpen = [this] { _journal += "open "; };
        session->onEvent = [this](Packet event) { _journal += event.event + '=' + event.attachments.at(0) + ' '; };
        session->onEnd = [this](SessionEnd end, const std::string&) { _journal += "end" + std::to_string(int(end)); };
        return session;
    }
    void Run(double seconds) {
        for (const double end = _now + seconds; _now < end;) {
            // Deliver first and let the sessions look at the clock afterwards, so that a message
            // due in this step counts before a timeout does. `_now` carries on from the last Run.
            // Both pointers are tested at each step, because a session may not exist yet or a
            // handler may have destroyed it.
            _network.Poll(_now += 0.1);
            if (_client) _client->Poll(_now);
            if (_server.session) _server.session->Poll(_now);
        }
    }

    double _now = 0;
    MemoryNetwork _network;
    Echo _server;
    std::unique_ptr<Session> _client;
    std::string _journal;
};

TEST_P(SessionTest, SendsEventsAndStaysOpenWithPings) {
    _client = Connect();
    Run(1);
    ASSERT_TRUE(_client->IsOpen());
    EXPECT_EQ(_client->Id(), "id-7");

    // The length is needed because a C string would end at the leading zero. The brace is no hex
    // digit, so it also ends the \xff escape.
    const std::string bytes("\0\xff{", 3);
    _client->Emit("a \"quoted\" name", bytes);
    // Far longer than the silence that ends a session in the next test, so it takes regular pings
    // to keep this one open.
    Run(300);
    EXPECT_EQ(_journal, "open answer=" + bytes + ' ');

    _client->Close();
    Run(1);
    EXPECT_EQ(_journal, "open answer=" + bytes + ' ') << "closing a session must raise no end event";
    EXPECT_TRUE(_server.journal.ends_with("open a \"quoted\" name end ")) << _server.journal;
}

TEST_P(SessionTest, EndsAfterALongSilence) {
    _network.SetFaults({.silences = 3600});
    _client = Connect();
    // The two runs bracket the limit: still open after 14 seconds, over by 74.
    Run(14);
    EXPECT_EQ(_journal, "open ");
    Run(60);
    EXPECT_EQ(_journal, "open end1");
    EXPECT_TRUE(_server.journal.ends_with("end ")) << "the server must notice the silence, too";
}

TEST_P(SessionTest, CanBeDestroyedByItsHandlers) {
    _client = Connect();
    // This destroys the session, and this very handler with it, in the middle of its own call.
    // Session must therefore not touch its members after a handler that has done so.
    _client->onOpen = [this] { _client.reset(); };
    Run(1);
    EXPECT_FALSE(_client);

    _client = Connect();
    _client->onEvent = [this](Packet) { _client.reset(); };
    Run(1);
    _client->Emit("ask", "");
    Run(1);
    EXPECT_FALSE(_client);

    _client = Connect();
    _client->onEnd = [this](SessionEnd, const std::string&) { _client.reset(); };
    Run(1);
    // No Run follows: the restart itself must raise the end event.
    _network.Restart();
    EXPECT_FALSE(_client);
}

INSTANTIATE_TEST_SUITE_P(Revisions, SessionTest, testing::Values(Revision::Three, Revision::Four),
    [](const auto& info) { return info.param == Revision::Three ? "Three" : "Four"; });

// A server that sends whatever a test wants.
class Liar final : public Service {
public:
    void OnRequest(Request, std::function<void(Answer)>) override {}
    void OnSocket(std::string, std::shared_ptr<WebSocket> socket) override {
        for (const Frame& frame : frames) socket->Send(frame);
        sockets.push_back(std::move(socket));
    }
    std::vector<Frame> frames;
    std::vector<std::shared_ptr<WebSocket>> sockets;
};

TEST(Session, EndsOnDamagedInput) {
    // Packets 0 and 40 complete the opening. The cases send as much of it as they need before the
    // frame that ends the session.
    const Frame open{R"(0{"sid":"a","pingInterval":25000,"pingTimeout":20000})"}, welcome{R"(40{"sid":"b"})"};
    // The 1 in 451- promises one binary frame. If this is sent twice, the second text comes where
    // the bytes were due.
    const Frame event{R"(451-["push",{"_placeholder":true,"num":0}])"};
    const struct {
        // The longest case holds 2 << 20, or 2,097,152, opening brackets: nested deep enough to
        // exhaust the stack of a parser that recurses without a limit.
        std::vector<Frame> frames;
        SessionEnd end;
    } cases[] = {
        {{{""}}, SessionEnd::Damaged},
        {{{"x"}}, SessionEnd::Damaged},
        {{{"0{}"}}, SessionEnd::Damaged},
        {{{R"(0{"sid":"a","pingInterval":-1,"pingTimeout":0})"}}, SessionEnd::Damaged},
        {{open, {"4"}}, SessionEnd::Damaged},
        {{open, welcome, {"42"}}, SessionEnd::Damaged},
        {{open, welcome, {R"(42["cut)"}}, SessionEnd::Damaged},
        {{open, welcome, {R"(42[17])"}}, SessionEnd::Damaged},
        {{open, welcome, {R"(45["push"])"}}, SessionEnd::Damaged},
        {{open, welcome, {R"(45999999999999999999-["push"])"}}, SessionEnd::Damaged},
        {{open, welcome, {R"(45100-["push"])"}}, SessionEnd::Damaged},
        {{open, welcome, event, event}, SessionEnd::Damaged},
        {{open, welcome, {"unasked", true}}, SessionEnd::Damaged},
        {{open, welcome, {"42" + std::string(2 << 20, '[')}}, SessionEnd::Damaged},
        {{open, {R"(44{"message":"no"})"}}, SessionEnd::Refused},
        {{open, welcome, {"41"}}, SessionEnd::Closed},
        {{open, welcome, {"1"}}, SessionEnd::Closed},
    };
    for (const auto& [frames, expected] : cases) {
        SCOPED_TRACE(frames.back().data.substr(0, 80));
        MemoryNetwork network;
        Liar server;
        server.frames = frames;
        network.Listen("game", server);
        Session client(network.Open("ws://game/"), Revision::Four);
        std::optional<SessionEnd> end;
        client.onEnd = [&](SessionEnd how, const std::string&) { end = how; };
        // The client itself is never polled, so the end must come from handling the frames and not
        // from its own clock. An empty `end` would mean that it accepted them.
        network.Poll(1);
        EXPECT_EQ(end, expected);
    }
}

TEST(MemoryNetwork, RepeatsWithTheSameSeed) {
    const auto run = [](std::uint64_t seed) {
        MemoryNetwork network(seed, {.shortestDelay = 0.01,
                                        .longestDelay = 0.5,
                                        .lostRequests = 0.2,
                                        .repeatedRequests = 0.2,
                                        .cuts = 60,
                                        .silences = 20,
                                        .restarts = 30});
        Echo server;
        network.Listen("game", server);
        std::string trace;
        std::unique_ptr<Session> client;
        std::vector<std::shared_ptr<Exchange>> exchanges;
        for (int step = 0; step < 6000; ++step) {
            const double now = step * 0.1;
            network.Poll(now);
            // `step` is copied, so a line carries the step at which its handler was set: an answer
            // to the request of step 50 is noted as 50, whenever it comes.
            const auto note = [&, step](const std::string& what) { trace += std::to_string(step) + what + '\n'; };
            if (!client) {
                client = std::make_unique<Session>(network.Open("ws://game/?EIO=4"), Revision::Four);
                client->onEvent = [note](Packet event) { note(event.attachments.at(0)); };
                client->onEnd = [&client, note](SessionEnd, const std::string& reason) {
                    // Note first: the reset destroys this handler with its copies. The next step
                    // then opens a new session.
                    note(reason);
                    client.reset();
                };
            }
            if (step % 20 == 0) client->Emit("ask", std::to_string(step));
            if (step % 50 == 0) {
                exchanges.push_back(network.Send({.url = "http://game/" + std::to_string(step)}));
                exchanges.back()->onAnswer = [note](Answer answer) { note(answer.body); };
                exchanges.back()->onFailure = [note](Failure, const std::string& reason) { note(reason); };
            }
            if (client) client->Poll(now);
            if (server.session) server.session->Poll(now);
        }
        // Append the server's view, so that runs also differ if only the server saw a difference.
        return trace + server.journal + std::to_string(server.requests);
    };
    const std::string first = run(7);
    EXPECT_EQ(first, run(7));
    EXPECT_NE(first, run(8));
    // Two runs without faults would also be equal, so make sure that these did occur.
    for (const char* fault :
        {"the connection was lost", "cannot connect to the host", "the other end was silent for too long"})
        EXPECT_NE(first.find(fault), std::string::npos) << fault;
}

TEST(MemoryNetwork, EndsEveryRequestOnce) {
    MemoryNetwork network;
    Echo server;
    network.Listen("game", server);
    const auto send = [&](const char* url) {
        std::string result;
        const auto exchange = network.Send({.method = "POST", .url = url, .body = "!"});
        // Appending exposes a second call: an answer given twice would leave its text twice.
        exchange->onAnswer = [&](Answer answer) { result += std::to_string(answer.status) + answer.body; };
        exchange->onFailure = [&](Failure, const std::string& reason) { result += reason; };
        network.Poll(network.Now() + 1);
        return result;
    };
    EXPECT_EQ(send("http://game/a?b=1"), "201POST/a?b=1!");
    EXPECT_EQ(send("http://game/ignored"), "the other end closed the connection");
    EXPECT_EQ(send("http://elsewhere/"), "cannot connect to the host");
    network.SetReachable(false);
    EXPECT_EQ(send("http://game/a"), "cannot connect to the host");
    // Only /a?b=1 and /ignored reached the server.
    EXPECT_EQ(server.requests, 2);
}

}  // namespace
