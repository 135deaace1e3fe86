// A client for Socket.IO servers over WebSocket. It doesn't reconnect by itself, except if the server turns out to
// speak an earlier revision of the protocol.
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
        Server,    // the server has refused the connection
        Internal,  // no connection, or the server has sent invalid data
        Handler,   // one of the functions below has thrown an exception
    };
    using Handler = std::function<void(const std::vector<std::string>& attachments)>;

    // `address` may begin with http, https, ws or wss. By default, its path is "/socket.io/".
    explicit SocketIo(std::string address, wire::Query query = {}, wire::Revision revision = wire::Revision::Four);

    // These handlers are called at the start of a frame, never during a call to this class. They may destroy the
    // object.
    std::function<void(const std::string& id)> OnConnected;
    // Called when an open connection ends, even if Close has ended it.
    std::function<void()> OnDisconnected;
    std::function<void(Error code, const std::string& message)> OnError;
    void On(std::string event, Handler handler) { _handlers[std::move(event)] = std::move(handler); }

    void Open();
    void Close();
    bool IsOpen() const { return _isOpen; }
    // The revision of the protocol that the server speaks. Correct only once the socket is open.
    wire::Revision Revision() const { return _revision; }
    // The id of the current connection, or of the last one.
    const std::string& Id() const { return _id; }

    // Sends the text as a binary attachment. Does nothing unless the socket is open.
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
    bool _mustReportDisconnect = false;
    Subscription _polling;
    const std::shared_ptr<bool> _lifetime = std::make_shared<bool>();
};

}  // namespace stage
