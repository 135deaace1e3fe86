/*
 * Runs one end of a Socket.IO connection, as client or server, on top of a WebSocket. Frames from
 * the socket go through one Receive, which handles handshakes and pings, and then as complete
 * packets through the other, which opens the session, ends it or passes events to the owner. The
 * owner must call Poll regularly, because only Poll knows the time, sends pings and notices
 * silence. Close ends the session without a report; other endings go through End, which calls
 * `onEnd`.
 */
#include "stage/wire/session.h"

#include <nlohmann/json.hpp>

#include "stage/wire/address.h"

namespace stage::wire {

namespace {

Revision ReadRevision(std::string_view url) {
    // Without an EIO of 3 in the query, or without any query, the revision is 4.
    const Query query = ParseQuery(url.substr(std::min(url.find('?'), url.size())));
    const bool isThree = std::find(query.begin(), query.end(), Query::value_type("EIO", "3")) != query.end();
    return isThree ? Revision::Three : Revision::Four;
}

}  // namespace

Session::Session(std::shared_ptr<WebSocket> socket, Revision revision)
    : _socket(std::move(socket)), _isServer(false), _revision(revision) {
    Listen();
}

Session::Session(std::shared_ptr<WebSocket> socket, std::string_view url, Handshake handshake)
    : _socket(std::move(socket)), _isServer(true), _revision(ReadRevision(url)), _handshake(std::move(handshake)) {
    Listen();
    Send(EngineType::Open, Encode(_handshake));
}

void Session::Listen() {
    // Holds a plain pointer, so the session must stay in place while the socket can still call it.
    _socket->onMessage = [this](Frame frame) { Receive(std::move(frame)); };
    _socket->onClose = [this](const std::string& reason) { End(SessionEnd::Closed, reason); };
}

void Session::Emit(std::string_view event, std::string attachment) {
    if (_isOpen) Send(MakeEvent(event, std::move(attachment)));
}

void Session::Close() {
    if (_isOpen) Send(Packet{.type = PacketType::Disconnect});
    _isOpen = false;
    _socket.reset();
}

void Session::Poll(double now) {
    if (!_socket) return;
    // In revision 3, the server accepts a client without being asked.
    if (_isServer && _revision == Revision::Three && !_isOpen) return Accept();
    // Receive has no clock, so it only sets a flag, and the next poll takes its own time as the
    // time of arrival.
    if (std::exchange(_hasReceived, false)) _lastReceived = now;
    if (now - _lastReceived > _handshake.pingInterval + _handshake.pingTimeout)
        return End(SessionEnd::Silent, "the other end was silent for too long");

    // In revision 3, the client sends pings, in revision 4 the server.
    if (!_isOpen || _isServer != (_revision == Revision::Four) || now < _nextPing) return;
    // A negative `_nextPing` means that none is planned yet: this pass only plans the first, one
    // interval from now.
    if (_nextPing >= 0) Send(EngineType::Ping);
    _nextPing = now + _handshake.pingInterval;
}

void Session::Receive(Frame frame) {
    _hasReceived = true;
    auto message = DecodeEngine(std::move(frame), _revision);
    if (!message) return End(SessionEnd::Damaged, "received a damaged message");
    switch (message->type) {
        case EngineType::Message: break;
        case EngineType::Ping: return Send(EngineType::Pong, std::move(message->content.data));
        case EngineType::Close: return End(SessionEnd::Closed, "the other end closed the connection");
        case EngineType::Open: {
            auto handshake = DecodeHandshake(message->content.data);
            if (_isServer || !handshake) return End(SessionEnd::Damaged, "received a damaged handshake");
            _handshake = std::move(*handshake);
            // Ask the server to accept this client. In revision 3, that isn't necessary.
            if (_revision == Revision::Four) Send(Packet{.type = PacketType::Connect});
            return;
        }
        // A pong needs no answer; `_hasReceived` has already counted it as a sign of life.
        default: return;
    }

    std::optional<Packet> packet;
    if (!_reader.Read(std::move(message->content), packet))
        return End(SessionEnd::Damaged, "received a damaged packet");
    if (packet) Receive(std::move(*packet));
}

void Session::Receive(Packet packet) {
    if (packet.space != "/") {
        if (_isServer && packet.type == PacketType::Connect)
            Send({.type = PacketType::Error, .space = packet.space, .data = R"({"message":"Invalid namespace"})"});
        return;
    }
    switch (packet.type) {
        case PacketType::Connect:
            if (_isServer && !_isOpen) Accept();
            if (!_isServer) Open(_revision == Revision::Four ? ReadMember(packet, "sid") : _handshake.id);
            return;
        case PacketType::Disconnect: return End(SessionEnd::Closed, "the other end disconnected");
        case PacketType::Error: return End(SessionEnd::Refused, ReadMember(packet, "message"));
        case PacketType::Event:
        case PacketType::BinaryEvent:
            // Call a copy of the handler, because the handler may destroy this session.
            if (const auto handler = onEvent; handler && _isOpen) handler(std::move(packet));
            return;
        default: return;
    }
}

void Session::Accept() {
    Packet welcome{.type = PacketType::Connect};
    if (_revision == Revision::Four) welcome.data = nlohmann::json{{"sid", _handshake.id}}.dump();
    // Sent before Open, whose handler may already emit events; the client ignores events that come
    // before the connect packet.
    Send(std::move(welcome));
    Open(_handshake.id);
}

void Session::Open(std::string id) {
    if (std::exchange(_isOpen, true)) return;
    _id = std::move(id);
    if (const auto handler = onOpen) handler();
}

// Takes `onEnd` out before calling it, so the end is reported at most once. No member is used
// after the call, because the handler may destroy this session.
void Session::End(SessionEnd end, std::string reason) {
    _isOpen = false;
    const auto socket = std::exchange(_socket, nullptr);
    if (const auto handler = std::exchange(onEnd, nullptr)) handler(end, reason);
}

void Session::Send(EngineType type, std::string text) {
    _socket->Send(Encode(EnginePacket{type, {std::move(text)}}, _revision));
}

void Session::Send(Packet packet) {
    // The text and its attachments must go out in a row, because PacketReader refuses another
    // packet's text in between.
    for (EnginePacket& message : Encode(std::move(packet))) _socket->Send(Encode(std::move(message), _revision));
}

}  // namespace stage::wire
