/*
 * Opens plain and encrypted WebSockets without waiting for the network. Open starts a name search
 * on another thread and returns the socket at once. A later Poll picks up the result and starts
 * the connection, which continues with the TLS handshake if needed and then the WebSocket
 * handshake. Connections put their events into a queue instead of calling handlers directly, and
 * Poll empties that queue after Flush has run the network work, so progress depends on regular
 * calls of Poll.
 */
#include "stage/net/beast_client.h"

#include <future>
#include <thread>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>

#include "stage/core/main_thread.h"
#include "stage/net/secure_socket.h"
#include "stage/wire/address.h"

namespace stage {

namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace ssl = asio::ssl;
using boost::system::error_code;
using wire::Address;
using wire::BeastConnection;
using wire::BeastEnd;
using Tcp = asio::ip::tcp;

using Plain = wire::GatheringStream;
using Secure = ssl::stream<wire::GatheringStream>;

constexpr auto LongestConnect = std::chrono::seconds(30);

using Endpoints = std::vector<Tcp::endpoint>;

// Removes the brackets around an IPv6 address.
std::string WithoutBrackets(const std::string& host) {
    // "[::1]" has 5 characters, so substr(1, 3) returns "::1".
    return host.starts_with('[') ? host.substr(1, host.size() - 2) : host;
}

// Looks up an address on a separate thread. If Asio's own resolver did this, the program couldn't end before the name
// server answers or gives up.
std::future<Endpoints> Resolve(const Address& address) {
    // The task owns copies of its input and its own io_context, because the detached thread may
    // outlive the client. A failed search returns an empty list instead of throwing.
    std::packaged_task<Endpoints()> task([host = WithoutBrackets(address.host), port = std::to_string(address.port)] {
        NameThread("address search");
        asio::io_context io;
        error_code error;
        Endpoints endpoints;
        if (host.empty()) return endpoints;
        for (const auto& entry : Tcp::resolver(io).resolve(host, port, error)) endpoints.push_back(entry.endpoint());
        return endpoints;
    });
    // Take the future before the task is moved into the thread. Unlike a future from std::async,
    // it doesn't wait for the thread when it is destroyed.
    auto future = task.get_future();
    std::thread(std::move(task)).detach();
    return future;
}

}  // namespace

struct BeastClient::State {
    struct Search {
        std::future<Endpoints> endpoints;
        std::function<void(const Endpoints& endpoints)> found;
    };

    template <class Stream, class... Args>
    std::shared_ptr<wire::WebSocket> Open(const Address& address, Args&... args) {
        const auto connection = std::make_shared<BeastConnection<Stream>>(io, args...);
        connection->isClient = true;
        // Only queue the event here. This is what lets Flush run network work without calling
        // handlers.
        connection->dispatch = [this](std::function<void()> event) { events.push_back(std::move(event)); };
        const auto end = std::make_shared<BeastEnd<Stream>>(connection);
        connection->end = end;
        searches.push_back({Resolve(address), [connection, address](const Endpoints& endpoints) {
                                // The connection refers to its end weakly. If the caller has
                                // dropped the socket during the search, no connection is started.
                                if (connection->end.expired()) return;
                                if (endpoints.empty()) return connection->Fail(asio::error::host_not_found);
                                Connect(connection, address, endpoints);
                            }});
        return end;
    }

    template <class Stream>
    static void Connect(const std::shared_ptr<BeastConnection<Stream>>& connection, const Address& address,
        const Endpoints& endpoints) {
        auto& tcp = beast::get_lowest_layer(connection->stream);
        // One limit covers the attempts at all endpoints together, not each of them.
        tcp.expires_after(LongestConnect);
        tcp.async_connect(endpoints, [connection, address](error_code error, const Tcp::endpoint&) {
            if (error) return connection->Fail(error);
            // Send small messages at once instead of holding them back to join them with later
            // ones. The connection goes on even if this option can't be set.
            beast::get_lowest_layer(connection->stream).socket().set_option(Tcp::no_delay(true), error);
            if constexpr (std::is_same_v<Stream, Secure>) Encrypt(connection, address);
            else connection->StartHandshake(address.HostAndPort(), address.Target());
        });
    }

    static void Encrypt(const std::shared_ptr<BeastConnection<Secure>>& connection, const Address& address) {
        Secure& tls = connection->stream.next_layer();
        const std::string host = WithoutBrackets(address.host);
        // Tells the server which host is meant, so that a server with several names can choose the
        // matching certificate.
        SSL_set_tlsext_host_name(tls.native_handle(), host.c_str());
        // Checking the chain of certificates alone would accept a valid certificate of another
        // host, so the name is compared too.
        tls.set_verify_callback(ssl::host_name_verification(host));
        tls.async_handshake(ssl::stream_base::client, [connection, address](error_code error) {
            error ? connection->Fail(error) : connection->StartHandshake(address.HostAndPort(), address.Target());
        });
    }

    // Returns the settings for encrypted connections. Creates them when they are first needed: reading all certificates
    // that the system trusts takes longer than a frame.
    ssl::context& Tls() {
        if (tls) return *tls;
        tls.emplace(ssl::context::tls_client);
        error_code error;
        // A given file replaces the system's certificates; the two aren't combined.
        if (authorities.empty()) tls->set_default_verify_paths(error);
        else tls->load_verify_file(authorities, error);
        tls->set_verify_mode(ssl::verify_peer);
        return *tls;
    }

    std::string authorities;
    // Declared before the searches and events, so it is destroyed after them: they can hold
    // connections whose streams use it.
    asio::io_context io;
    std::optional<ssl::context> tls;
    std::vector<Search> searches;
    // Events that will be reported in the next poll.
    std::deque<std::function<void()>> events;
};

BeastClient::BeastClient(std::string authorities) : _state(std::make_unique<State>()) {
    _state->authorities = std::move(authorities);
}

// Defined here because State must be complete when the unique_ptr deletes it.
BeastClient::~BeastClient() = default;

std::shared_ptr<wire::WebSocket> BeastClient::Open(const std::string& url) {
    const auto address = wire::ParseAddress(url);
    if (address && address->scheme == "wss") return _state->Open<Secure>(*address, _state->Tls());
    // An unreadable address or another scheme still returns a socket, but with a default Address
    // in place of the given one.
    return _state->Open<Plain>(address && address->scheme == "ws" ? *address : Address{});
}

void BeastClient::Poll() {
    // Take the list out first, since unfinished searches are put back into it during the loop.
    // Waiting for 0 seconds only asks whether a result is there.
    for (auto& search : std::exchange(_state->searches, {})) {
        if (search.endpoints.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            search.found(search.endpoints.get());
        else _state->searches.push_back(std::move(search));
    }
    Flush();
    while (!_state->events.empty()) {
        // Remove the event before calling it, because its handler may add others. Those are also
        // called in this poll.
        const auto event = std::move(_state->events.front());
        _state->events.pop_front();
        event();
    }
}

void BeastClient::Flush() {
    // An io_context that has run out of work counts as stopped, and poll would then do nothing
    // until it is restarted.
    _state->io.restart();
    _state->io.poll();
}

}  // namespace stage
