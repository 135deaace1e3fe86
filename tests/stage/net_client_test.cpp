/*
 * Checks web requests, Socket.IO connections and the web cache against a server that runs inside
 * the test. The client tests run twice: through a listener on the local machine, and through a
 * network in memory with driven clocks. Until moves both sides forward together, so a test sends
 * something, waits for a condition and then compares the results with the server's journal. The
 * cache test uses the memory network alone and moves the clock to let an answer expire.
 */
#include <thread>

#include <gtest/gtest.h>

#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/net/socket_io.h"
#include "stage/net/web_cache.h"
#include "stage/net/web_request.h"
#include "stage/wire/listener.h"
#include "stage/wire/memory_network.h"

namespace {

using namespace stage;

// A server that does what the path of the request says.
class FakeServer final : public wire::Service {
public:
    // The path chooses the outcome. "/cut" drops the reply unused, which the client sees as a lost
    // connection, and "/late" keeps it for the test to call. Other paths echo two headers and the
    // body, so a test can see what arrived.
    void OnRequest(wire::Request request, std::function<void(wire::Answer)> reply) override {
        journal += request.method + ' ' + request.url + ' ';
        if (request.url == "/cut") return;
        if (request.url == "/late") return void(late = reply);
        if (request.url == "/missing") return reply({.status = 404, .body = "no such page"});
        if (request.url == "/page") {
            const wire::Headers headers = {{"Cache-Control", "max-age=60"}, {"ETag", "\"one\""}};
            // A client that sends back the tag it was given gets 304 and no body, and must use its
            // stored copy.
            const bool isKnown = wire::FindHeader(request.headers, "if-none-match") == "\"one\"";
            return reply({isKnown ? 304 : 200, headers, isKnown ? "" : "page"});
        }
        reply({.body = wire::FindHeader(request.headers, "content-type") +
                       wire::FindHeader(request.headers, "x-empty") + request.body});
    }
    // A stranger gets a handshake and a refusal written by hand, and the socket is kept so that
    // the connection stays open. Others get a session that sends each event back under its own
    // name, with its first attachment.
    void OnSocket(std::string url, std::shared_ptr<wire::WebSocket> socket) override {
        journal += url + ' ';
        if (url.find("jwt=stranger") != url.npos) {
            socket->Send({R"(0{"sid":"a","pingInterval":25000,"pingTimeout":20000})"});
            socket->Send({R"(44{"message":")" + refusal + R"("})"});
            return void(stranger = std::move(socket));
        }
        // An old server ignores the revision in the client's address and is set up as if 3 had
        // been asked for.
        session = std::make_unique<wire::Session>(std::move(socket), isOld ? "?EIO=3" : url, wire::Handshake{"me"});
        session->onEvent = [this](wire::Packet event) { session->Emit(event.event, event.attachments.at(0)); };
        session->onEnd = [this](wire::SessionEnd, const std::string&) { journal += "left "; };
    }
    std::function<void(wire::Answer)> late;
    std::unique_ptr<wire::Session> session;
    std::shared_ptr<wire::WebSocket> stranger;
    std::string journal, refusal;
    // Whether the server speaks revision 3, whatever the client asks for.
    bool isOld = false;
};

// The tests run both with real connections and with a network in memory.
class ClientTest : public testing::TestWithParam<bool> {
protected:
    // Real connections need real time, so the clocks are driven only when the network is in
    // memory.
    ClientTest() : _stage({.drivenClocks = !IsReal()}) {
        if (IsReal()) {
            _listener = std::make_unique<wire::Listener>();
            _address = "http://127.0.0.1:" + std::to_string(_listener->Port());
        } else {
            _network = std::make_shared<wire::MemoryNetwork>();
            _network->Listen("server", _server);
            Get<Network>().Use(_network);
            _address = "http://server";
        }
    }
    static bool IsReal() { return GetParam(); }

    // Each round lets the server answer before the client's loop runs. It gives up after 2000
    // rounds, which is 20 seconds of driven time, or at least 2 seconds with real connections. The
    // condition is called again for the result, so one with side effects runs once more than
    // expected.
    bool Until(const std::function<bool()>& condition) {
        for (int i = 0; i < 2000 && !condition(); ++i) {
            if (_listener) _listener->Poll(_server);
            Get<Loop>().Step(0.01);
            if (IsReal()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    // Checks what holds for each request, whether it succeeds or fails: it isn't done when Send
    // returns, and it calls back exactly once. The result has the form "status data|error", with
    // status 0 if no answer came.
    std::string Ask(WebRequest& request) {
        int ends = 0;
        request.Send(InAnyCase([&] { ++ends; }));
        EXPECT_FALSE(request.IsDone());
        EXPECT_TRUE(Until([&] { return request.IsDone(); }));
        EXPECT_EQ(ends, 1);
        return std::to_string(request.Status()) + ' ' + request.Data() + '|' + request.Error();
    }

    // Members are destroyed from the bottom up, so the network and the listener go before the
    // server they were given, and the stage goes last.
    Stage _stage;
    FakeServer _server;
    std::unique_ptr<wire::Listener> _listener;
    std::shared_ptr<wire::MemoryNetwork> _network;
    std::string _address;
};

TEST_P(ClientTest, RequestsReportEachOutcome) {
    WebRequest post(_address + "/echo?a=1", "POST");
    // The length is given because the body begins with a null byte, which would otherwise end the
    // string at once.
    post.SetBody(std::string("\0body", 5), "text/plain");
    post.SetHeader("X-Empty", "twice");
    // Header names ignore case, so this empty value replaces "twice", and the echo contains
    // neither.
    post.SetHeader("x-empty", "");
    EXPECT_EQ(Ask(post), "200 text/plain" + std::string("\0body", 5) + '|');
    EXPECT_EQ(post.Result(), WebResult::Success);
    EXPECT_EQ(post.Progress(), 1);

    WebRequest empty(_address + "/echo");
    EXPECT_EQ(Ask(empty), "200 |");
    EXPECT_EQ(empty.Result(), WebResult::Success);

    WebRequest missing(_address + "/missing");
    // An HTTP error still delivers the body that came with it.
    EXPECT_EQ(Ask(missing), "404 no such page|HTTP status 404");
    EXPECT_EQ(missing.Result(), WebResult::HttpError);

    WebRequest cut(_address + "/cut");
    EXPECT_TRUE(Ask(cut).starts_with("0 |"));
    EXPECT_EQ(cut.Result(), WebResult::NoConnection);

    WebRequest slow(_address + "/late");
    slow.SetTimeout(0.05);
    EXPECT_EQ(Ask(slow), "0 |Request timeout");
    EXPECT_EQ(slow.Result(), WebResult::Timeout);
    // The answer comes after the client has given up.
    _server.late({.body = "too late"});

    WebRequest aborted(_address + "/late");
    int ends = 0;
    aborted.Send(InAnyCase([&] { ++ends; }));
    // The reply of the previous request is cleared, so that the wait below ends when the new
    // request has reached the server.
    _server.late = nullptr;
    Until([&] { return _server.late != nullptr; });
    // A second abort is allowed and changes nothing.
    aborted.Abort();
    aborted.Abort();
    EXPECT_EQ(ends, 0) << "the callback must not run inside the call";
    Until([&] { return ends > 0; });
    EXPECT_EQ(aborted.Error(), "User Aborted");

    // Unusable addresses end like failed connections, through the callback and with status 0.
    for (const char* wrong : {"file:///etc/passwd", "no address", ""}) {
        WebRequest request(wrong);
        EXPECT_TRUE(Ask(request).starts_with("0 |")) << wrong;
    }

    WebRequest head(_address + "/echo", "HEAD");
    EXPECT_EQ(Ask(head), "200 |");
    EXPECT_TRUE(_server.journal.ends_with("HEAD /echo ")) << _server.journal;
}

TEST_P(ClientTest, DestroyedRequestsDontCallBack) {
    auto request = std::make_unique<WebRequest>(_address + "/echo");
    auto other = std::make_unique<WebRequest>(_address + "/echo");
    int ends = 0;
    // Whichever request ends first destroys both, including the one whose callback is running. The
    // other must then stay silent.
    const auto letGo = [&] {
        ++ends;
        request.reset();
        other.reset();
    };
    request->Send(InAnyCase(letGo));
    other->Send(InAnyCase(letGo));
    EXPECT_TRUE(Until([&] { return ends > 0; }));
    int frames = 0;
    // Runs fifty more frames, in which a forgotten callback would show up.
    Until([&] { return ++frames > 50; });
    EXPECT_EQ(ends, 1);
}

TEST_P(ClientTest, SocketsConnectSendAndClose) {
    std::string journal;
    SocketIo socket(_address, {{"jwt", "a+b"}});
    socket.OnConnected = [&](const std::string& id) { journal += id + ' '; };
    socket.OnDisconnected = [&] { journal += "disconnected "; };
    socket.OnError = [&](SocketIo::Error, const std::string& message) { journal += "error: " + message + ' '; };
    socket.On("echo", [&](const auto& attachments) { journal += attachments.at(0) + ' '; });
    socket.On("trap", [&](const auto&) { throw std::runtime_error("ouch"); });

    // The first attempt is given up before it connects. Only the second may be reported.
    socket.Open();
    socket.Close();
    socket.Open();
    EXPECT_TRUE(Until([&] { return socket.IsOpen(); }));
    EXPECT_EQ(journal, "me ") << "closing a socket that never opened must raise no event";
    EXPECT_TRUE(_server.journal.ends_with("/socket.io/?EIO=4&transport=websocket&jwt=a%2Bb ")) << _server.journal;

    // The server sends the three events back in order. An exception in a handler goes to OnError,
    // an event without a handler is ignored, and neither stops the next one.
    socket.Emit("trap", "");
    socket.Emit("unknown", "");
    socket.Emit("echo", "hello");
    EXPECT_TRUE(Until([&] { return journal == "me error: ouch hello "; })) << journal;

    socket.Emit("echo", "last words");
    socket.Close();
    // The socket counts as closed at once, while OnDisconnected waits for a later frame. The echo
    // of the last words is no longer delivered.
    EXPECT_FALSE(socket.IsOpen());
    EXPECT_EQ(journal, "me error: ouch hello ") << "the callback must not run inside the call";
    EXPECT_TRUE(Until([&] { return _server.journal.ends_with("left "); }));
    EXPECT_EQ(journal, "me error: ouch hello disconnected ");
}

TEST_P(ClientTest, SocketsSupportOldServers) {
    _server.isOld = true;
    std::string heard;
    SocketIo socket(_address, {{"jwt", "a"}});
    socket.OnError = [&](SocketIo::Error, const std::string& message) { heard += "error: " + message; };
    socket.On("echo", [&](const auto& attachments) { heard += attachments.at(0); });
    socket.Open();
    // The session is polled by the test in each round, as soon as the server has created it.
    ASSERT_TRUE(Until([&] {
        if (_server.session) _server.session->Poll(0);
        return socket.IsOpen();
    }));
    socket.Emit("echo", "hello");
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    EXPECT_EQ(heard, "hello");
    // The client asks for revision 4 and has to adapt to what the server speaks.
    EXPECT_EQ(socket.Revision(), wire::Revision::Three);
}

TEST_P(ClientTest, MessagesSentBeforeClosingArrive) {
    std::vector<std::size_t> heard;
    bool isOver = false;
    SocketIo socket(_address, {{"jwt", "a"}});
    socket.On("news", [&](const auto& attachments) { heard.push_back(attachments.at(0).size()); });
    socket.OnDisconnected = [&] { isOver = true; };
    socket.Open();
    ASSERT_TRUE(Until([&] { return socket.IsOpen(); }));

    // The sizes lie on both sides of 125 and 65,535, where the length field of a WebSocket frame
    // changes its form. The small message at the end shows that a large one isn't overtaken.
    const std::vector<std::size_t> sizes{0, 125, 126, 65'535, 65'536, 3'000'000, 1};
    for (const std::size_t size : sizes) _server.session->Emit("news", std::string(size, 'x'));
    // The session ends right after sending. What is still on its way must arrive before the
    // disconnection is reported.
    _server.session.reset();
    EXPECT_TRUE(Until([&] { return isOver; }));
    EXPECT_EQ(heard, sizes);
}

TEST_P(ClientTest, LongRefusalIsTruncated) {
    while (_server.refusal.size() < 1'000'000) _server.refusal += "Bearer ";
    std::string heard;
    SocketIo socket(_address, {{"jwt", "stranger"}});
    socket.OnError = [&](SocketIo::Error, const std::string& message) { heard = message; };
    socket.Open();
    EXPECT_TRUE(Until([&] { return !heard.empty(); }));
    // Of at least a million characters, the error keeps the first 1000.
    EXPECT_EQ(heard, _server.refusal.substr(0, 1000));
}

INSTANTIATE_TEST_SUITE_P(
    Forms, ClientTest, testing::Bool(), [](const auto& info) { return info.param ? "Real" : "InMemory"; });

TEST(WebCache, ExpiredAnswersAreRequestedAgain) {
    Stage stage({.drivenClocks = true});
    FakeServer server;
    const auto network = std::make_shared<wire::MemoryNetwork>();
    network->Listen("server", server);
    Get<Network>().Use(network);
    // Returns whether the server was asked. The page and status 200 are expected each time, even
    // if the server only confirms the copy with 304.
    const auto visit = [&](bool isCached) {
        server.journal.clear();
        WebRequest request("http://server/page");
        request.SetCached(isCached);
        request.Send();
        while (!request.IsDone()) Get<Loop>().Step();
        EXPECT_EQ(request.Data(), "page");
        EXPECT_EQ(request.Status(), 200);
        return !server.journal.empty();
    };
    EXPECT_TRUE(visit(true));
    EXPECT_FALSE(visit(true));
    // A request that isn't cached goes to the server although a fresh copy exists.
    EXPECT_TRUE(visit(false));
    // The page may be kept for 60 seconds, so 61 make it expire. The confirmation renews it, and
    // the visit after that needs no server.
    Get<Clock>().Pass(61);
    EXPECT_TRUE(visit(true)) << "the server must confirm the expired page";
    EXPECT_FALSE(visit(true));
    Get<WebCache>().Clear();
    EXPECT_TRUE(visit(true));
}

}  // namespace
