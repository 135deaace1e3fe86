// One end of a Socket.IO connection over WebSocket: handshake, pings, events. Client and server use the same class.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "stage/wire/packet.h"
#include "stage/wire/transport.h"

namespace stage::wire {

enum class SessionEnd {
    Closed,   // by the other end, or the network
    Silent,   // the other end has sent nothing for too long
    Refused,  // the server has refused the connection
    Damaged,  // the other end has sent invalid data
};

class Session {
public:
    // The client's end, on a socket that is about to open.
    Session(std::shared_ptr<WebSocket> socket, Revision revision);
    // The server's end. `url` contains the revision that the client speaks.
    Session(std::shared_ptr<WebSocket> socket, std::string_view url, Handshake handshake);
    Session(const Session&) = delete;
    Session& operator=(const Session&) = delete;

    // These handlers may end or destroy the session.
    std::function<void()> onOpen;
    std::function<void(Packet event)> onEvent;
    // Called once when the session ends, even if it has never opened, but not after Close.
    std::function<void(SessionEnd end, const std::string& reason)> onEnd;

    bool IsOpen() const { return _isOpen; }
    // The id of the session, which is the same on both ends.
    const std::string& Id() const { return _id; }

    // Sends an event. Does nothing unless the session is open.
    void Emit(std::string_view event, std::string attachment);
    void Close();

    // Sends pings, and ends the session if the other end is silent. `now` is in seconds.
    void Poll(double now);

private:
    void Listen();
    void Receive(Frame frame);
    void Receive(Packet packet);
    void Accept();
    void Open(std::string id);
    void End(SessionEnd end, std::string reason);
    void Send(EngineType type, std::string text = {});
    void Send(Packet packet);

    std::shared_ptr<WebSocket> _socket;
    const bool _isServer;
    const Revision _revision;
    Handshake _handshake;
    bool _isOpen = false;
    std::string _id;
    PacketReader _reader;

    bool _hasReceived = true;
    double _lastReceived = 0;
    double _nextPing = -1;
};

}  // namespace stage::wire
