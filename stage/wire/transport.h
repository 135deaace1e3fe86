// The interface between the game and the network. There are two implementations. One uses real connections: Listener
// for the server, and the classes in stage/net for the client. The other is MemoryNetwork, which connects a client and
// a server in one thread. With the same seed, it repeats the same faults.
//
// Callbacks run in Poll, on the thread that calls it. MemoryNetwork also runs them when a test cuts connections.
// Destroying a WebSocket or an Exchange ends it, and its callbacks aren't called any more.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace stage::wire {

using Headers = std::vector<std::pair<std::string, std::string>>;
// Returns the value of the first header of this name, ignoring case. Empty if there is none.
std::string FindHeader(const Headers& headers, std::string_view name);

struct Request {
    std::string method = "GET";
    std::string url;  // a server sees path and query only
    Headers headers;
    std::string body;
};

struct Answer {
    int status = 200;
    Headers headers;
    std::string body;
};

// One message of a WebSocket.
struct Frame {
    std::string data;
    bool isBinary = false;
};

// One end of a WebSocket.
class WebSocket {
public:
    virtual ~WebSocket() = default;

    // Sends a message. Call this only when the socket is open. Messages that are sent after it has closed are lost.
    virtual void Send(Frame frame) = 0;

    std::function<void()> onOpen;  // only for the client: a server gets an open socket
    std::function<void(Frame frame)> onMessage;
    // Called once, when the other end or the network has closed the socket, or if it can't be opened.
    std::function<void(const std::string& reason)> onClose;
};

enum class Failure {
    NoConnection,
    BadAnswer,  // damaged or too large
};

// A web request that has been sent. It ends with a call of `onAnswer` or `onFailure`. But if the network loses the
// request or its answer, neither is called, so the caller needs a time limit.
class Exchange {
public:
    virtual ~Exchange() = default;

    std::function<void(Answer answer)> onAnswer;
    std::function<void(Failure failure, const std::string& reason)> onFailure;

    std::uint64_t received = 0;  // bytes of the answer so far
    std::uint64_t total = 0;     // 0 while unknown
};

// The client's side of the network.
class Transport {
public:
    virtual ~Transport() = default;
    virtual std::shared_ptr<WebSocket> Open(const std::string& url) = 0;
    virtual std::shared_ptr<Exchange> Send(Request request) = 0;
    // Whether the device has a network at all.
    virtual bool IsReachable() const = 0;
    // Calls back for everything that has arrived. `now` is in seconds, from any clock that never runs backwards.
    virtual void Poll(double now) = 0;
};

// The server's side of the network. It handles the requests and sockets of clients.
class Service {
public:
    virtual ~Service() = default;
    // Handles a web request. `reply` may be called now or later. If it is destroyed without a call, the connection is
    // cut.
    virtual void OnRequest(Request request, std::function<void(Answer answer)> reply) = 0;
    // Receives an open socket. Destroying the socket closes it. `url` contains path and query.
    virtual void OnSocket(std::string url, std::shared_ptr<WebSocket> socket) = 0;
    // Restarts the server: only stored data survives. MemoryNetwork calls this to simulate a restart.
    virtual void OnRestart() {}
};

}  // namespace stage::wire
