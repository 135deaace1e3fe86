/*
 * Carries commands, their answers and the server's pushes over a Socket.IO connection. EmitCommand
 * encodes a command and hands it to `_commands`, which sends it through the current socket; the
 * answer returns in a "response" event and goes to the sender first, then to the other listeners
 * of the same Route. Pushes pass through `_pushes`, which hands them to ReleasePush. StartAttempt
 * creates a new socket for each attempt, and the timers and OnSocketDisconnected decide whether
 * another one follows. `_isClosing` keeps commands off a socket that is about to end. A type has
 * to be mapped with MapEvent before it can be emitted or listened to.
 */
#include "framework/net/command_channel.h"

#include <google/protobuf/message.h>

#include "framework/core/analytics_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/internet_connection_service.h"
#include "framework/net/message_result.h"
#include "framework/net/proto_serializer.h"
#include "protocol/messages.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/random.h"

namespace Foundation {

namespace {

// The error code of an answer or push whose payload can't be decoded. Decode sets it, so listeners
// can tell this case from other failures.
constexpr int UndecodableAnswer = 1000;
// Milliseconds. A connection that has lasted this long counts as stable.
constexpr int StableAfterMS = 5000;

// Exceptions end here, so a callback that throws can't keep Announce from calling the remaining
// ones or break off the handling of an answer. An empty callback is skipped.
void Call(const auto& callback, const auto& result) {
    try {
        if (callback) callback(result);
    } catch (...) {
        Debugger::LogException("[Service][Socket] callback of a command's answer");
    }
}

// Decodes an envelope. Returns null and logs an error if that fails.
template <class Envelope>
std::shared_ptr<Envelope> Parse(const std::vector<std::string>& attachments) {
    // Only the first attachment is decoded. The callers skip a message for which they get null, so
    // the connection stays open.
    auto envelope = std::make_shared<Envelope>();
    if (!attachments.empty() && envelope->ParseFromString(attachments.front())) return envelope;
    Debugger::LogError("[Service][Socket] a damaged message from the server was ignored",
        stage::Format(
            "type={0}, len={1}", envelope->GetTypeName(), attachments.empty() ? 0 : attachments.front().size()));
    return nullptr;
}

}  // namespace

// The list is created on first use, so code that runs during static initialization can already add
// to it.
std::vector<ISocketService::Prototype>& ISocketService::ExpectedTypes() {
    static std::vector<Prototype> types;
    return types;
}

void SocketService::Initialize() {
    _serializer = GetServiceResolver()->Require<IProtoSerializer>();
    const auto timers = GetServiceResolver()->Require<ITimerService>();
    _commands = std::make_unique<SocketCommands>(GetConfig(), timers, [this](const messages::CmdRequest& request) {
        // The socket is looked up anew for each request, because every attempt to connect creates
        // another one. Nothing is sent while there is none or while it is closing.
        if (!_socket || _isClosing) return;
        std::string bytes;
        if (_serializer->TryEncodeBytes(request, bytes)) _socket->Emit("request", std::move(bytes));
    });
    _pushes = std::make_unique<SequenceBuffer>(GetConfig(), timers);
    _pushes->OnRelease = [this](const messages::CmdPush& push) { ReleasePush(push); };
    _pushes->OnReplayMode = [this](bool isReplaying) { OnReplayMode.Raise(isReplaying); };
    _pushes->OnBroken = [this] {
        ForceDisconnect("Socket force disconnect due to broken sequence", SocketDisconnectType::Other);
    };
    if (!GetServiceResolver()->Has<InternetConnectionService>()) return;
    Keep(GetService<InternetConnectionService>()->OnConnectionSpeedChange.Subscribe([this](ConnectionSpeed speed) {
        // Disconnect leaves `_forcedDisconnect` unset, so OnSocketDisconnected treats the loss of
        // the internet as a break and tries to reconnect.
        if (speed == ConnectionSpeed::None) Disconnect("No internet detected!", SocketDisconnectType::NoInternet);
    }));
}

// Only empties `_commands` and `_pushes`: one of them may have called this function, so they must not be destroyed yet.
void SocketService::OnDispose() {
    // `_commands` is null if Initialize never ran. Then there is nothing to clean up.
    if (!_commands) return;
    _commands->DisposeAll();
    _pushes->Clear();
    for (auto& [type, route] : _routes) route.listeners.Clear();
    for (const TimerPtr& timer : {_connectionTimer, _retryTimer})
        if (timer) timer->StopTimer();
    // Set before the socket is destroyed, so that nothing is sent through it meanwhile.
    _isClosing = true;
    _socket.reset();
    // Drop the callbacks: they may keep this channel alive.
    _onConnected = nullptr;
    _connectionChecks.clear();
}

// Must come before any command or listener for this type. A second mapping of the same type is
// refused and the first stays. Pointers and references to a Route stay valid when more types are
// added, because an unordered_map doesn't move its elements.
void SocketService::MapEvent(std::string_view messageType, std::string eventName) {
    Route& route = _routes[std::string(messageType)];
    if (!route.eventName.empty())
        return Debugger::LogError("Event type " + std::string(messageType) + " is already mapped");
    route.eventName = std::move(eventName);
    // Subscribed before any other listener can be, so the sender's callback comes first. It is
    // taken out of the route before it is called, so a later message of this type doesn't call it
    // again.
    route.senderListens = route.listeners.Subscribe(
        [&route](const Result<>& answer) { Call(std::exchange(route.sender, nullptr), answer); });
    // If two types share an event name, emplace keeps the first, and pushes with that name are
    // decoded as the first type.
    _eventRoutes.emplace(route.eventName, &route);
}

// Compares the expected types with the mapped ones. The result is empty if MapEvent was called for
// all of them.
std::vector<std::string> SocketService::UnmappedEvents() const {
    std::vector<std::string> missing;
    for (const Prototype prototype : ExpectedTypes())
        if (const std::string& type = prototype().GetDescriptor()->name(); !_routes.contains(type))
            missing.push_back(type);
    return missing;
}

SocketService::Route* SocketService::FindRoute(const Message& message) {
    // The key is the message's short name without its package, so MapEvent must be given the same
    // form.
    const auto found = _routes.find(message.GetDescriptor()->name());
    return found == _routes.end() ? nullptr : &found->second;
}

// Returns an id for DisposeRequest, or -1 if the expected answer has no route. `expected` is kept
// by reference until the answer arrives, so it must live that long.
int SocketService::EmitCommand(const Message& message, const Message& expected, ResultCallback callback) {
    Route* const route = FindRoute(expected);
    if (!route) {
        Debugger::LogError(stage::Format(
            "Cannot emit event {0} because it not mapped to any event name!", expected.GetDescriptor()->name()));
        return -1;
    }
    const int requestId = _nextRequestId++;
    if (IsDisposed()) return requestId;
    // The rate is compared with a random value: at a rate of 0.25, a value of 0.1 fails the
    // command and 0.6 lets it through. The callback then runs before the caller has received the
    // id.
    if (DebugRequestFailRate != 0 && stage::Get<stage::Random>().Value() < DebugRequestFailRate) {
        Call(callback, Result<>::Failure("Simulated Failure!"));
        return requestId;
    }

    std::string params;
    if (!_serializer->TryEncodeBytes(message, params)) {
        Debugger::LogError("[Service][Socket] Emit aborted", "event=" + route->eventName);
        return requestId;
    }
    _commands->Emit(requestId, route->eventName, std::move(params),
        [this, route, &expected, callback = WithLatency(std::move(callback))](
            const Result<>& outcome, const std::string& payload) {
            // A command that failed without an answer concerns only its sender. The other
            // listeners hear nothing.
            if (outcome.Failed()) return Call(callback, outcome);
            // Set immediately before Raise, whose first listener takes it out again. An answer
            // that can't be decoded is raised too, as a failure.
            route->sender = callback;
            route->listeners.Raise(Decode(expected, payload));
        });
    return requestId;
}

// Delays only the sender's callback; the command itself and the other listeners aren't held up.
// With a latency of 200, the sender gets its answer about 200 ms after them. The timer may fire
// long after the answer was handled, so it holds copies of the callback and the answer.
ResultCallback SocketService::WithLatency(ResultCallback callback) const {
    if (!callback || DebugSimulatedLatency <= 0) return callback;
    return [timers = GetTimerService(), latency = static_cast<int>(DebugSimulatedLatency),
               callback = std::move(callback)](const Result<>& answer) {
        timers->StartTimerMs(latency, stage::InAnyCase([callback, answer] { callback(answer); }), TimeMode::RealTime);
    };
}

void SocketService::DisposeRequest(int requestId) {
    if (_commands) _commands->Dispose(requestId);
}

stage::Subscription SocketService::AddListener(const Message& expected, ResultCallback callback) {
    Route* const route = FindRoute(expected);
    if (!route) {
        Debugger::LogError(stage::Format(
            "Cannot Register event {0} because it not mapped to any event name!", expected.GetDescriptor()->name()));
        return {};
    }
    if (IsDisposed()) return {};
    // ReleasePush needs an object of the right type to decode a push. Until the first listener is
    // added there is none, and pushes of this type are ignored. Only the address is kept, so
    // `expected` must outlive the route.
    route->prototype = &expected;
    return route->listeners.Subscribe(std::move(callback));
}

Result<> SocketService::Decode(const Message& prototype, const std::string& payload) const {
    // New() creates an empty message of the prototype's actual type, so one function can decode
    // all types.
    const std::shared_ptr<Message> message(prototype.New());
    if (!_serializer->TryDecodeBytes(payload, *message))
        return Result<>::Failure("TryDecodeByteString failed", UndecodableAnswer);
    return MessageResult(message);
}

void SocketService::StartSequence() {
    if (_pushes) _pushes->StartSequence();
}

void SocketService::StopSequence() {
    if (_pushes) _pushes->StopSequence();
}

// Finds the route by event name, since a push doesn't carry a message type here. A name that isn't
// mapped, or whose type never had a listener, is skipped without an error.
void SocketService::ReleasePush(const messages::CmdPush& push) {
    const auto found = _eventRoutes.find(push.name());
    if (found == _eventRoutes.end() || !found->second->prototype) return;
    found->second->listeners.RaiseToNewcomers(Decode(*found->second->prototype, push.payload()));
}

void SocketService::Connect(
    const std::string& uri, Query query, stage::LateCallback<const Result<SocketConnectionStatus>&> onConnected) {
    if (IsDisposed()) return;
    if (!GetServiceResolver())
        return onConnected.Take()(Result<SocketConnectionStatus>::Failure(
            "can't connect: the socket service was not initialized, or has ended"));
    // Give up all open commands. The new sign-in tells the client what the player owns, and a late answer would add its
    // items a second time.
    _isClosing = true;
    // `_isClosing` is already set, so a command emitted by one of the callbacks called here can't
    // go out through the old socket.
    _commands->GiveUpAll();
    // The address and the query are kept because every later attempt uses them again.
    _uri = uri.empty() ? GetConfig().Uri : uri;
    _query = std::move(query);
    _onConnected = std::move(onConnected);
    StartAttempt();
}

// Also used for reconnecting, so it must not rely on the state of the previous socket. The
// handlers are attached before Open, so no event can be missed.
void SocketService::StartAttempt() {
    ReportConnect(EventCategory::intent);
    _isClosing = false;
    // Starts with the protocol revision that the last successful connection used.
    _socket = std::make_unique<stage::SocketIo>(_uri + "/socket.io/", _query, _revision);
    _socket->OnConnected = [this](const std::string& id) { OnSocketConnected(id); };
    _socket->OnDisconnected = [this] { OnSocketDisconnected(); };
    _socket->OnError = [this](stage::SocketIo::Error code, const std::string& text) { OnSocketError(code, text); };
    _socket->On("response", [this](const std::vector<std::string>& attachments) {
        if (const auto response = Parse<messages::CmdResponse>(attachments)) _commands->Receive(*response);
    });
    _socket->On("push", [this](const std::vector<std::string>& attachments) {
        if (auto push = Parse<messages::CmdPush>(attachments)) _pushes->ProcessPush(std::move(push));
    });
    _socket->Open();

    const auto timers = GetTimerService();
    timers->StopTimer(_connectionTimer);
    timers->StopTimer(_retryTimer);
    // Limits the whole attempt. OnSocketConnected replaces this timer; if it runs out first, the
    // attempt is dropped.
    _connectionTimer = timers->StartTimerMs(GetConfig().ConnectionTimeout, WhileAlive([this] { OnAttemptTimeout(); }));
}

void SocketService::OnSocketConnected(const std::string& id) {
    Debugger::Log("Socket connected. Socket ID: " + id);
    _revision = _socket->Revision();
    // Makes the next break count as the first one again: it is answered by an immediate attempt,
    // and the delays start over.
    const auto forgetAttempts = [this] {
        _attempts = 0;
        _attemptDelay = 0;
        _isReopened = false;
    };
    // After an immediate reopening, the count is kept until the connection has lasted 5000 ms. If
    // it breaks after 2000 ms, OnSocketDisconnected goes to TryLater; after 6000 ms it would
    // reopen at once. Without this, a server that accepts and drops connections would be called in
    // an endless loop without a pause.
    if (!_isReopened) forgetAttempts();
    GetTimerService()->StopTimer(_connectionTimer);
    _connectionTimer = GetTimerService()->StartTimerMs(StableAfterMS, WhileAlive(forgetAttempts));
    _connectionStatus = SocketConnectionStatus::Connected;
    ReportConnect(EventCategory::completed);
    // The status is set first, so callbacks that ask for it already see Connected.
    Announce(_connectionStatus);
    OnConnected.Raise();
}

void SocketService::OnSocketDisconnected() {
    // Read now, because the socket is destroyed a few lines below.
    const std::string id = _socket->Id();
    _isClosing = true;
    GetTimerService()->StopTimer(_connectionTimer);
    _socket.reset();
    const auto analytics = GetAnalyticsService();
    if (_forcedDisconnect) {
        Debugger::Log("Socket has been disconnected - close socket & avoid to reconnect. Socket ID: " + id);
        _connectionStatus = SocketConnectionStatus::Disconnected;
        analytics->Emit(EventName::disconnected, EventCategory::completed, {{"type", "server initiated"}});
        OnConnectionStatusChange.Raise(_connectionStatus);
        // Must come last: Dispose empties the channel, and a forced end allows no new attempt.
        return Dispose();
    }
    Debugger::Log("Socket has been disconnected - close socket & try to reconnect. Socket ID: " + id);
    _connectionStatus = SocketConnectionStatus::Reconnect;
    SetParameter("reconnect", "true");
    // `_query` goes into the next attempt, so the server learns that the client is returning and
    // which sequence number it has reached.
    SetParameter("sequence", std::to_string(_pushes->CurrentSequence()));
    analytics->Emit(EventName::disconnected, EventCategory::completed, {{"type", "unintended"}});
    OnConnectionStatusChange.Raise(_connectionStatus);
    // A listener of the status may have called ForceDisconnect or disposed the service.
    // ForceDisconnect could not finish then, since `_isClosing` is set and no retry timer is
    // running, so its work is completed here.
    if (_forcedDisconnect) return GiveUp("Forced Disconnect!");
    if (IsDisposed()) return;
    // The first break is followed by an attempt at once. If the connection breaks again before it
    // counts as stable, the flag is still set and the next attempt has to wait.
    std::exchange(_isReopened, true) ? TryLater() : StartAttempt();
}

// Only logs. Whether to reconnect is decided when the socket reports its end or the attempt times
// out.
void SocketService::OnSocketError(stage::SocketIo::Error code, const std::string& message) {
    const char* const what = code == stage::SocketIo::Error::Handler    ? "Exception in an event handler!"
                             : code == stage::SocketIo::Error::Internal ? "Internal error!"
                                                                        : "Server error!";
    Debugger::LogError(what, stage::Format("Is open: {0} Message: {1}", _socket && _socket->IsOpen(), message));
}

void SocketService::OnAttemptTimeout() {
    _isClosing = true;
    _socket.reset();
    // ForceDisconnect may have been called during the attempt. Then no other attempt may follow.
    if (_forcedDisconnect) return GiveUp("Forced Disconnect!");
    TryLater();
}

void SocketService::TryLater() {
    const SocketConfig& config = GetConfig();
    // Counts before comparing: with a ConnectionRetryCount of 5, four calls in a row each schedule
    // an attempt and the fifth gives up.
    if (++_attempts >= config.ConnectionRetryCount) return GiveUp("Socket Reconnection Timeout!");
    Debugger::Log(stage::Format("Socket Reconnection attempt {0} / {1}", _attempts, config.ConnectionRetryCount));
    // Each delay is derived from the previous one. It is 0 after a stable connection, so the
    // series starts from the beginning.
    _attemptDelay = SocketConfig::NextDelay(_attemptDelay, config.ConnectionRetryDelay, config.ConnectionBackoff);
    _retryTimer = GetTimerService()->StartTimerMs(_attemptDelay, WhileAlive([this] { StartAttempt(); }));
}

void SocketService::GiveUp(const std::string& reason) {
    Debugger::LogError(reason);
    _connectionStatus = SocketConnectionStatus::Disconnected;
    // A failure that still carries the status, because listeners such as ConnectionService read it
    // without checking for success.
    Announce({Result<>::Failure("Socket timed out after reconnection attempt"), _connectionStatus});
    // A callback in Announce may have disposed the service, so this is checked again.
    if (!IsDisposed()) GetAnalyticsService()->Emit(EventName::socket_connect, EventCategory::failed);
}

void SocketService::Announce(const Result<SocketConnectionStatus>& outcome) {
    // Both members are emptied before the calls. A callback can therefore call Connect or
    // CheckConnection again: what it registers waits for the next outcome and doesn't disturb the
    // loop.
    Call(std::exchange(_onConnected, nullptr), outcome);
    for (const ResultCallback& callback : std::exchange(_connectionChecks, {})) Call(callback, outcome);
    OnConnectionStatusChange.Raise(outcome);
}

void SocketService::CheckConnection(stage::LateCallback<const Result<>&> onConnected, bool waitForReconnect) {
    ResultCallback callback = std::move(onConnected);
    switch (_connectionStatus) {
        case SocketConnectionStatus::Connected: return callback(Result<>::Successful());
        case SocketConnectionStatus::Disconnected: return callback(Result<>::Failure("Socket is disconnected"));
        default: break;
    }
    // Kept until Announce reports the next outcome, be it a connection or the final failure. This
    // also covers the time before the first connection.
    if (waitForReconnect) return _connectionChecks.push_back(std::move(callback));
    callback(
        Result<>::Failure(_connectionStatus == SocketConnectionStatus::Reconnect ? "Socket is reconnecting"
                                                                                 : "Socket was not initialized yet"));
}

void SocketService::ForceDisconnect(const std::string& reason, SocketDisconnectType disconnectType) {
    // Only the first call has an effect, and the flag is never reset.
    if (std::exchange(_forcedDisconnect, true)) return;
    // While the retry timer runs there is no socket that could report its end, so the outcome has
    // to be announced directly. Otherwise closing the socket leads to OnSocketDisconnected, which
    // does the rest.
    if (!_retryTimer || !_retryTimer->IsActive()) return Disconnect(reason, disconnectType);
    _retryTimer->StopTimer();
    GiveUp("Forced Disconnect!");
}

void SocketService::Disconnect(const std::string& reason, SocketDisconnectType disconnectType) {
    // A socket that is already closing isn't closed twice.
    if (_isClosing || IsDisposed()) return;
    if (disconnectType == SocketDisconnectType::Other) Debugger::LogError("Disconnect socket for reason: " + reason);
    _isClosing = true;
    if (_socket) _socket->Close();
}

// Replaces an existing value, so the query doesn't grow with each reconnection: a "sequence" of 7
// becomes 9 instead of being listed twice.
void SocketService::SetParameter(const std::string& name, std::string value) {
    const auto found =
        std::find_if(_query.begin(), _query.end(), [&](const auto& entry) { return entry.first == name; });
    if (found == _query.end()) _query.emplace_back(name, std::move(value));
    else found->second = std::move(value);
}

void SocketService::ReportConnect(EventCategory category) const {
    // SetParameter adds "reconnect" after the first break, so its presence tells a return from a
    // first connection.
    const bool isReturning =
        std::any_of(_query.begin(), _query.end(), [](const auto& entry) { return entry.first == "reconnect"; });
    GetAnalyticsService()->Emit(EventName::socket_connect, category, {{"renew_state", isReturning}});
}

}  // namespace Foundation
