// The connection to the game server, over Socket.IO. It reconnects by itself, until all attempts have failed or
// ForceDisconnect ends it for good.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "framework/net/sequence_buffer.h"
#include "framework/net/socket_commands.h"
#include "framework/net/socket_config.h"
#include "stage/net/socket_io.h"

namespace Foundation {

class IProtoSerializer;
enum class EventCategory;

class SocketService final : public BaseService<SocketConfig>, public ISocketService {
public:
    SocketConnectionStatus ConnectionStatus() const override { return _connectionStatus; }
    bool ForcedDisconnect() const override { return _forcedDisconnect; }
    void Connect(const std::string& uri, Query query,
        stage::LateCallback<const Result<SocketConnectionStatus>&> onConnected) override;
    void CheckConnection(stage::LateCallback<const Result<>&> onConnected, bool waitForReconnect) override;
    void ForceDisconnect(const std::string& reason, SocketDisconnectType disconnectType) override;

    void DisposeRequest(int requestId) override;
    void MapEvent(std::string_view messageType, std::string eventName) override;
    std::vector<std::string> UnmappedEvents() const override;

    void StartSequence() override;
    void StopSequence() override;

private:
    // The server's name for a message type, and the listeners for messages of this type.
    struct Route {
        std::string eventName;
        const Message* prototype = nullptr;
        stage::Event<const Result<>&> listeners;
        // The callback of the command that is being answered. It is called before all other listeners. Listeners that
        // the callback adds don't receive this answer, only later messages.
        ResultCallback sender;
        stage::Subscription senderListens;
    };

    void Initialize() override;
    void OnDispose() override;

    int EmitCommand(const Message& message, const Message& expected, ResultCallback callback) override;
    stage::Subscription AddListener(const Message& expected, ResultCallback callback) override;
    Route* FindRoute(const Message& message);
    Result<> Decode(const Message& prototype, const std::string& payload) const;
    ResultCallback WithLatency(ResultCallback callback) const;
    void ReleasePush(const messages::CmdPush& push);

    void StartAttempt();
    void OnSocketConnected(const std::string& id);
    void OnSocketDisconnected();
    void OnSocketError(stage::SocketIo::Error code, const std::string& message);
    void OnAttemptTimeout();
    void TryLater();
    void GiveUp(const std::string& reason);
    void Disconnect(const std::string& reason, SocketDisconnectType disconnectType);
    void Announce(const Result<SocketConnectionStatus>& outcome);
    void SetParameter(const std::string& name, std::string value);
    void ReportConnect(EventCategory category) const;

    std::shared_ptr<IProtoSerializer> _serializer;
    std::unordered_map<std::string, Route> _routes;        // by message type
    std::unordered_map<std::string, Route*> _eventRoutes;  // by event name
    std::unique_ptr<SocketCommands> _commands;
    std::unique_ptr<SequenceBuffer> _pushes;
    int _nextRequestId = 0;

    SocketConnectionStatus _connectionStatus = SocketConnectionStatus::NotInitialized;
    bool _forcedDisconnect = false;
    bool _isClosing = false;
    std::string _uri;
    Query _query;
    ResultCallbackOf<SocketConnectionStatus> _onConnected;
    std::vector<ResultCallback> _connectionChecks;
    std::unique_ptr<stage::SocketIo> _socket;
    // The revision of the protocol that the server used last time.
    stage::wire::Revision _revision = stage::wire::Revision::Four;

    int _attempts = 0;
    int _attemptDelay = 0;
    // Whether the connection was reopened immediately after it broke. If it breaks again within seconds, the next
    // attempt has to wait.
    bool _isReopened = false;
    // Runs until the attempt to connect times out. Once connected, runs until the connection counts as stable.
    TimerPtr _connectionTimer;
    // Runs until the next attempt to connect.
    TimerPtr _retryTimer;
};

}  // namespace Foundation
