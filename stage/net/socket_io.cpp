/*
 * Keeps one Socket.IO session and passes its events to handlers. Open creates the session and
 * subscribes to the network's polling, which then drives the session in each frame. Handlers run
 * through Call, which catches their exceptions and hands them to Report. Since a handler may
 * destroy this object, code that still needs the object afterwards first checks a weak pointer to
 * _lifetime.
 */
#include "stage/net/socket_io.h"

#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/system/letters.h"

namespace stage {

namespace {

std::string MakeUrl(const std::string& text, const wire::Query& query, wire::Revision revision) {
    auto address = wire::ParseAddress(text);
    if (!address) return {};
    if (address->scheme == "http") address->scheme = "ws";
    if (address->scheme == "https") address->scheme = "wss";
    // Only a bare "/" is replaced; any other path is kept.
    if (address->path == "/") address->path = "/socket.io/";

    wire::Query all = wire::ParseQuery(address->query);
    // The address's own parameters come first, then these two, then those of `query`.
    all.emplace_back("EIO", std::to_string(static_cast<int>(revision)));
    all.emplace_back("transport", "websocket");
    all.insert(all.end(), query.begin(), query.end());
    address->query = wire::ToText(all);
    return address->ToText();
}

}  // namespace

SocketIo::SocketIo(std::string address, wire::Query query, wire::Revision revision)
    : _address(std::move(address)), _query(std::move(query)), _revision(revision) {}

void SocketIo::Open() {
    // A second call while a session exists changes nothing.
    if (_session) return;
    auto& network = Get<Network>();
    _session =
        std::make_unique<wire::Session>(network.Transport().Open(MakeUrl(_address, _query, _revision)), _revision);
    _session->onOpen = [this] {
        // If the server's Connect packet contains no id, the server speaks revision 3. Connect again with revision 3.
        if (_session->Id().empty() && _revision == wire::Revision::Four) {
            // The new revision is kept, so this happens at most once, and later calls of Open
            // start with it. No handler is told about the first attempt.
            _revision = wire::Revision::Three;
            _session.reset();
            return Open();
        }
        _isOpen = true;
        _id = _session->Id();
        Call(OnConnected, _id);
    };
    _session->onEvent = [this](const wire::Packet& event) {
        const auto found = _handlers.find(event.event);
        // Events without a handler are dropped.
        if (found != _handlers.end()) Call(found->second, event.attachments);
    };
    _session->onEnd = [this](wire::SessionEnd end, const std::string& reason) { End(end, reason); };
    _polling = network.OnPolled.Subscribe([this] { Poll(); });
}

void SocketIo::Close() {
    if (!_session) return;
    // OnDisconnected isn't called from within Close. The next Poll reports it, so the subscription
    // must outlast the session.
    _mustReportDisconnect = std::exchange(_isOpen, false);
    _session->Close();
    _session.reset();
}

void SocketIo::Emit(std::string_view event, std::string attachment) {
    // Without a session, the event is dropped and not kept for a later connection.
    if (_session) _session->Emit(event, std::move(attachment));
}

void SocketIo::Poll() {
    if (std::exchange(_mustReportDisconnect, false)) return Call(OnDisconnected);
    if (_session) _session->Poll(Get<Clock>().RealTime());
}

void SocketIo::End(wire::SessionEnd end, const std::string& reason) {
    const bool wasOpen = std::exchange(_isOpen, false);
    // Drop the session before calling handlers: Open does nothing while one exists, so a handler
    // couldn't reconnect.
    _session.reset();
    const std::weak_ptr<bool> lifetime = _lifetime;
    // An open session that ends undamaged is no error and only raises OnDisconnected. One that
    // never opened reports an error and no disconnect.
    if (!wasOpen || end == wire::SessionEnd::Damaged)
        Report(end == wire::SessionEnd::Refused ? Error::Server : Error::Internal, reason);
    if (wasOpen && !lifetime.expired()) Call(OnDisconnected);
}

// Takes a copy of the handler, because the handler may destroy this object.
template <class Function, class... Args>
void SocketIo::Call(Function handler, const Args&... args) {
    if (!handler) return;
    const std::weak_ptr<bool> lifetime = _lifetime;
    try {
        handler(args...);
    } catch (...) {
        // Report reads OnError, so it can't be used once the object is gone.
        if (lifetime.expired()) return LogCurrentException("handler of a socket event");
        Report(Error::Handler, DescribeCurrentException());
    }
}

void SocketIo::Report(Error code, const std::string& message) {
    try {
        // Shorten long messages: a server that refuses the connection may send a text of any length.
        constexpr std::size_t MaxMessageSize = 1000;
        const bool isLong = message.size() > MaxMessageSize;
        // Call a copy, because the handler may replace OnError or destroy this object.
        if (const auto handler = OnError)
            handler(code, isLong ? message.substr(0, NextLetter(message, MaxMessageSize - 1)) : message);
    } catch (...) {
        // Only log this: reporting it would call the same failing handler again.
        LogCurrentException("handler of a socket error");
    }
}

}  // namespace stage
