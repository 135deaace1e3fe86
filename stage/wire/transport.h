// What lies between the game and the network, in two forms: real sockets (Listener here, the client's in stage/net),
// and MemoryNetwork, which joins client and server in one thread and repeats from its seed.
//
// Everything happens in Poll, on the thread that calls it: nothing calls back before the next one. Whoever lets go of a
// WebSocket or an Exchange ends it and hears nothing more of it.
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
// The value of the first one of that name, whatever its case; empty when there is none.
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

    // Not before it is open; what is sent after it closed is lost.
    virtual void Send(Frame frame) = 0;

    std::function<void()> onOpen;  // the client's end only: a server gets it open
    std::function<void(Frame frame)> onMessage;
    // Once, when the other end or the network closed it, or when it could not be opened.
    std::function<void(const std::string& reason)> onClose;
};

enum class Failure {
    NoConnection,
    BadAnswer,  // damaged or too large
};

// A web request on its way. It ends with one of the two calls.
class Exchange {
public:
    virtual ~Exchange() = default;

    std::function<void(Answer answer)> onAnswer;
    std::function<void(Failure failure, const std::string& reason)> onFailure;

    std::uint64_t received = 0;  // bytes of the answer so far
    std::uint64_t total = 0;     // 0 while unknown
};

// The client's side.
class Transport {
public:
    virtual ~Transport() = default;
    virtual std::shared_ptr<WebSocket> Open(const std::string& url) = 0;
    virtual std::shared_ptr<Exchange> Send(Request request) = 0;
    // Whether the device has a network at all.
    virtual bool IsReachable() const = 0;
    // `now` in seconds, from any clock that never runs backwards.
    virtual void Poll(double now) = 0;
};

// The server's side: what it does with those who come in.
class Service {
public:
    virtual ~Service() = default;
    // Reply at once or later. Letting go of `reply` unused cuts the connection.
    virtual void OnRequest(Request request, std::function<void(Answer answer)> reply) = 0;
    // Letting go of the socket closes it. `url` holds path and query.
    virtual void OnSocket(std::string url, std::shared_ptr<WebSocket> socket) = 0;
    // Only MemoryNetwork calls it: the server's program ended and starts anew with what it had stored.
    virtual void OnRestart() {}
};

}  // namespace stage::wire
