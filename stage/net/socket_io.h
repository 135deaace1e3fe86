// A client of Socket.IO servers over WebSocket. It connects when it is told to, and never again on its own, unless the
// server turns out to speak an earlier revision.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "stage/core/event.h"
#include "stage/wire/address.h"
#include "stage/wire/session.h"

namespace stage {

class SocketIo {
public:
    enum class Error {
        Server,    // it refused us
        Internal,  // no connection, or the server sent what makes no sense
        Handler,   // one of the functions below threw
    };
    using Handler = std::function<void(const std::vector<std::string>& attachments)>;

    // `address` as http, https, ws or wss; without a path it gets "/socket.io/".
    explicit SocketIo(std::string address, wire::Query query = {}, wire::Revision revision = wire::Revision::Four);

    // All are called at the start of a frame, never inside a call of this class, and may let go of it.
    std::function<void(const std::string& id)> OnConnected;
    // Also after Close, but only when the socket was open.
    std::function<void()> OnDisconnected;
    std::function<void(Error code, const std::string& message)> OnError;
    void On(std::string event, Handler handler) { _handlers[std::move(event)] = std::move(handler); }

    void Open();
    void Close();
    bool IsOpen() const { return _isOpen; }
    // That the server speaks, once it is open.
    wire::Revision Revision() const { return _revision; }
    // Of the current or last connection.
    const std::string& Id() const { return _id; }

    // Sent as a binary attachment. Lost while the socket is not open.
    void Emit(std::string_view event, std::string attachment);

private:
    void Poll();
    void End(wire::SessionEnd end, const std::string& reason);
    template <class Function, class... Args>
    void Call(Function handler, const Args&... args);
    void Report(Error code, const std::string& message);

    const std::string _address;
    const wire::Query _query;
    wire::Revision _revision;
    std::map<std::string, Handler, std::less<>> _handlers;

    std::unique_ptr<wire::Session> _session;
    std::string _id;
    bool _isOpen = false;
    bool _owesDisconnected = false;
    Subscription _polling;
    const std::shared_ptr<bool> _lifetime = std::make_shared<bool>();
};

}  // namespace stage
