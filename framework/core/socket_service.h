// The connection to the game server: commands, their answers, and pushes, which the server sends on its own.
//
//     const auto socket = GetSocketService();
//     socket->Emit<pellavo::QuestFetchResponse>(request, WhileAlive([this](const auto& answer) { Show(answer); }));
//     Keep(socket->Register<pellavo::QuestProgress>([this](const auto& push) { Update(push.Data()); }));
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/result.h"
#include "stage/core/enum.h"
#include "stage/core/event.h"
#include "stage/core/late_callback.h"

namespace google::protobuf {
class Message;
}

namespace Foundation {

enum class SocketConnectionStatus { NotInitialized, Connected, Reconnect, Disconnected };
BOOST_DESCRIBE_ENUM(SocketConnectionStatus, NotInitialized, Connected, Reconnect, Disconnected)

enum class SocketDisconnectType { NoInternet, AFK, Reload, ForceReload, Other };

// An answer or a push from the server. All callbacks share one decoded message.
template <class T>
using ApiResponse = Result<T>;
template <class T>
using ApiCallback = std::function<void(const ApiResponse<T>& response)>;

// The error code of a command that got no answer. The server may still have carried out the command, so the client
// doesn't know what the player has paid or received.
constexpr int NoAnswer = 4000;

namespace detail {

// Returns the name of a message type, such as "pellavo::QuestFetchRequest".
template <class T>
consteval std::string_view MessageName() {
    const std::string_view function = __PRETTY_FUNCTION__;
    const std::size_t start = function.find("T = ") + 4;
    return function.substr(start, function.find_first_of(";]", start) - start);
}

// Whether the answer belongs to the request, as QuestFetchResponse does to QuestFetchRequest. Always true if the caller
// knows the request only as a Message.
template <class TAnswer, class TRequest>
consteval bool IsAnswerTo() {
    constexpr std::string_view request = MessageName<TRequest>(), ending = "Request";
    return request == "google::protobuf::Message" ||
           (request.ends_with(ending) &&
               MessageName<TAnswer>().starts_with(request.substr(0, request.size() - ending.size())));
}

}  // namespace detail

class ISocketService {
public:
    // The query parameters of the server's address, in order.
    using Query = std::vector<std::pair<std::string, std::string>>;
    using Message = google::protobuf::Message;

    virtual ~ISocketService() = default;

    stage::Event<const Result<SocketConnectionStatus>&> OnConnectionStatusChange;
    // Raised when the connection has been established, and again after each interruption. The server then repeats the
    // pushes of a round that the client has missed. It doesn't repeat any other pushes, so features that rely on those
    // have to fetch their data again.
    stage::Event<> OnConnected;
    // Raised with true when the server starts to repeat missed pushes of a round, and with false when it has finished.
    stage::Event<bool> OnReplayMode;

    virtual SocketConnectionStatus ConnectionStatus() const = 0;
    // Whether ForceDisconnect was called. Stays true until the client restarts.
    virtual bool ForcedDisconnect() const = 0;

    // Connects to `uri`, or to the configured address if it is empty. From then on, the channel reconnects by itself.
    // `onConnected` is called once: when the channel is connected, or when it has given up.
    virtual void Connect(const std::string& uri, Query query,
        stage::LateCallback<const Result<SocketConnectionStatus>&> onConnected) = 0;
    // Calls back immediately with a success if the channel is connected, and otherwise with a failure. With
    // `waitForReconnect`, it calls back when a running attempt to connect has succeeded, or has been given up.
    virtual void CheckConnection(stage::LateCallback<const Result<>&> onConnected, bool waitForReconnect = false) = 0;
    // Closes the connection for good: the channel won't reconnect. Only the first call counts.
    virtual void ForceDisconnect(const std::string& reason, SocketDisconnectType disconnectType) = 0;

    // Sends a command whose answer is a T, and repeats it until it is answered or given up. The callback is called
    // once, with the answer or with a failure. It isn't called if the event name of T is unknown, the command can't be
    // encoded, the request is disposed or the channel ends. Returns the request's id, or -1 if the event name of T is
    // unknown.
    template <class T, class TRequest>
    int Emit(const TRequest& message, stage::LateCallback<const ApiResponse<T>&> callback = {}) {
        static_assert(detail::IsAnswerTo<T, TRequest>(), "this command is answered by another message");
        return EmitCommand(message, Expect<T>(), Untyped<T>(std::move(callback)));
    }
    // Ends a request without calling back. The server may still carry out the command.
    virtual void DisposeRequest(int requestId) = 0;

    // Calls back for every T that arrives: pushes, and answers to successful commands from any caller.
    template <class T>
    stage::Subscription Register(ApiCallback<T> callback) {
        return AddListener(Expect<T>(), Untyped<T>(std::move(callback)));
    }

    // Sets the event name that the server uses for a message type. If the type already has a name, logs an error and
    // keeps that name.
    virtual void MapEvent(std::string_view messageType, std::string eventName) = 0;
    // Returns the message types that the program expects, but that have no event name yet. Messages of these types
    // would never be received.
    virtual std::vector<std::string> UnmappedEvents() const = 0;

    // Between StartSequence and StopSequence, the pushes of a round are passed on in the server's order, each only
    // once.
    virtual void StartSequence() = 0;
    virtual void StopSequence() = 0;

    // Set by the developer tools: the share of commands that fail on purpose, from 0 to 1, and the delay of answers in
    // milliseconds.
    float DebugRequestFailRate = 0;
    float DebugSimulatedLatency = 0;

protected:
    using Prototype = const Message& (*)();

    virtual int EmitCommand(const Message& message, const Message& expected, ResultCallback callback) = 0;
    virtual stage::Subscription AddListener(const Message& expected, ResultCallback callback) = 0;

    static std::vector<Prototype>& ExpectedTypes();

private:
    template <class T>
    static const Message& Prototyped() {
        return T::default_instance();
    }
    // Adds T to ExpectedTypes before main() starts, so that UnmappedEvents can check all types that the program uses.
    template <class T>
    static inline const bool IsNoted = (ExpectedTypes().push_back(&Prototyped<T>), true);
    template <class T>
    static const Message& Expect() {
        static_cast<void>(&IsNoted<T>);
        return T::default_instance();
    }
    template <class T>
    static ResultCallback Untyped(ApiCallback<T> callback) {
        if (!callback) return {};
        return [callback = std::move(callback)](const Result<>& response) { callback(ApiResponse<T>(response)); };
    }
};

}  // namespace Foundation
