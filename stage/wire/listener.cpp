#include "stage/wire/listener.h"

#include <bit>
#include <cstdio>
#include <fstream>
#include <set>

#include <unistd.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/http.hpp>

#include "stage/wire/beast_socket.h"

namespace stage::wire {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using boost::system::error_code;
using Tcp = asio::ip::tcp;

constexpr std::size_t LargestRequest = 16 << 20;
constexpr auto LongestPause = std::chrono::seconds(60);

// Whether the program at the other end runs as the same user as this one. Programs of all users can connect, but the
// system's tables of connections say who runs them. True if the system has no such tables.
bool IsFromSameUser(const Tcp::socket& socket) {
    const auto write = [](const Tcp::endpoint& end) {
        char text[16];
        std::snprintf(text, sizeof text, "%08X:%04X", std::bit_cast<unsigned>(end.address().to_v4().to_bytes()),
            static_cast<unsigned>(end.port()));
        return std::string(text);
    };
    error_code error;
    const Tcp::endpoint remote = socket.remote_endpoint(error);
    // Refuse a client that has already disconnected: the tables no longer show whose program it was, but its request
    // could still be read.
    if (error) return false;
    const std::string caller = write(remote), here = write(socket.local_endpoint(error));
    // The second table lists IPv6 sockets. If such a socket is connected over IPv4, its address ends with the IPv4
    // address.
    for (const char* const table : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        std::ifstream rows(table);
        for (std::string row; std::getline(rows, row);) {
            char from[64], to[64];
            unsigned user = 0;
            if (std::sscanf(row.c_str(), "%*s %63s %63s %*s %*s %*s %*s %u", from, to, &user) == 3 &&
                std::string_view(from).ends_with(caller) && std::string_view(to).ends_with(here))
                return user == ::geteuid();
        }
    }
    // Accept the caller if this system has no tables of connections. But refuse a caller that has disconnected since
    // the first check: it may belong to another user.
    socket.remote_endpoint(error);
    return !error;
}

}  // namespace

struct Listener::State {
    class Visitor;

    explicit State(unsigned short port) : acceptor(io, Tcp::endpoint(asio::ip::address_v4::loopback(), port)) {}

    void Accept();

    // The service that was passed to the current call of Poll.
    Service* service = nullptr;
    asio::io_context io;
    Tcp::acceptor acceptor;
    bool isAccepting = false;
    // Clients that are waiting for an answer from the service.
    std::set<std::shared_ptr<Visitor>> waiting;
};

// A connection for web requests. It may turn into a WebSocket.
class Listener::State::Visitor final : public std::enable_shared_from_this<Visitor> {
public:
    Visitor(State& state, Tcp::socket socket) : _state(state), _stream(std::move(socket)) {}

    void Read() {
        _parser.emplace();
        _parser->body_limit(LargestRequest);
        _stream.expires_after(LongestPause);
        http::async_read(_stream, _buffer, *_parser, [self = shared_from_this()](error_code error, std::size_t) {
            if (!error) self->Take(self->_parser->release());
        });
    }

private:
    using HttpRequest = http::request<http::string_body>;

    // The answer that a client is waiting for. If this is destroyed without an answer, the connection is cut.
    struct PendingAnswer {
        explicit PendingAnswer(std::weak_ptr<Visitor> visitor) : visitor(std::move(visitor)) {}
        ~PendingAnswer() { Deliver({}); }
        void Deliver(std::optional<Answer> answer) {
            if (const auto httpClient = std::exchange(visitor, {}).lock()) httpClient->Reply(std::move(answer));
        }
        std::weak_ptr<Visitor> visitor;
    };

    void Take(HttpRequest message) {
        // Refuse requests from web pages. Browsers add this header to most requests from a page's scripts, and to all
        // WebSockets.
        if (message.count(http::field::origin) > 0) return Reply(Answer{.status = 403});
        if (beast::websocket::is_upgrade(message)) return Upgrade(std::move(message));
        _stream.expires_never();
        _keepsAlive = message.keep_alive();
        _isHead = message.method() == http::verb::head;
        _state.waiting.insert(shared_from_this());

        Request request{std::string(message.method_string()), std::string(message.target()), {}, {}};
        for (const auto& field : message) request.headers.emplace_back(field.name_string(), field.value());
        request.body = std::move(message.body());
        _state.service->OnRequest(std::move(request), [pending = std::make_shared<PendingAnswer>(weak_from_this())](
                                                          Answer answer) { pending->Deliver(std::move(answer)); });
    }

    void Reply(std::optional<Answer> answer) {
        _state.waiting.erase(shared_from_this());
        if (!answer) return _stream.close();
        auto message = std::make_shared<http::response<http::string_body>>(
            static_cast<http::status>(answer->status), 11, std::move(answer->body));
        for (const auto& [name, value] : answer->headers) message->set(name, value);
        message->keep_alive(_keepsAlive);
        message->prepare_payload();
        if (_isHead) message->body().clear();
        http::async_write(_stream, *message, [self = shared_from_this(), message](error_code error, std::size_t) {
            if (!error && self->_keepsAlive) self->Read();
        });
    }

    void Upgrade(HttpRequest message) {
        const auto connection = std::make_shared<BeastConnection<GatheringStream>>(_stream.release_socket());
        const auto request = std::make_shared<HttpRequest>(std::move(message));
        connection->stream.async_accept(*request, [&state = _state, connection, request](error_code error) {
            if (error) return;
            const auto end = std::make_shared<BeastEnd<GatheringStream>>(connection);
            connection->end = end;
            connection->Read();
            state.service->OnSocket(std::string(request->target()), end);
        });
    }

    State& _state;
    beast::tcp_stream _stream;
    beast::flat_buffer _buffer;
    std::optional<http::request_parser<http::string_body>> _parser;
    bool _keepsAlive = false;
    bool _isHead = false;
};

void Listener::State::Accept() {
    isAccepting = true;
    acceptor.async_accept([this](error_code error, Tcp::socket socket) {
        // After an error, such as too many open files, the next poll tries again.
        isAccepting = !error;
        if (error) return;
        socket.set_option(Tcp::no_delay(true), error);
        if (IsFromSameUser(socket)) std::make_shared<Visitor>(*this, std::move(socket))->Read();
        Accept();
    });
}

Listener::Listener(int port) : _state(std::make_unique<State>(static_cast<unsigned short>(port))) {}

Listener::~Listener() = default;

int Listener::Port() const { return _state->acceptor.local_endpoint().port(); }

void Listener::Poll(Service& service) {
    _state->service = &service;
    if (!_state->isAccepting) _state->Accept();
    _state->io.restart();
    _state->io.poll();
}

}  // namespace stage::wire
