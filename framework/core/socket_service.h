// The connection to the game server: commands, their answers, and what the server tells unasked.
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

namespace google::protobuf {
class Message;
}

namespace Foundation {

enum class SocketConnectionStatus { NotInitialized, Connected, Reconnect, Disconnected };
BOOST_DESCRIBE_ENUM(SocketConnectionStatus, NotInitialized, Connected, Reconnect, Disconnected)

enum class SocketDisconnectType { NoInternet, AFK, Reload, ForceReload, Other };

// What the server answered or pushed. All who hear of it share one message.
template <class T>
using ApiResponse = Result<T>;
template <class T>
using ApiCallback = std::function<void(const ApiResponse<T>& response)>;

// The error code of a command that nobody has answered: what it has cost and brought is unknown.
constexpr int NoAnswer = 4000;

namespace detail {

// "pellavo::QuestFetchRequest"
template <class T>
consteval std::string_view MessageName() {
    const std::string_view function = __PRETTY_FUNCTION__;
    const std::size_t start = function.find("T = ") + 4;
    return function.substr(start, function.find_first_of(";]", start) - start);
}

// What answers a QuestFetchRequest is called QuestFetchResponse. Code that only knows that it sends a message may.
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
    // In the order in which they stand in the address.
    using Query = std::vector<std::pair<std::string, std::string>>;
    using Message = google::protobuf::Message;

    virtual ~ISocketService() = default;

    stage::Event<const Result<SocketConnectionStatus>&> OnConnectionStatusChange;
    // Also each time that the line is back. What a room has pushed meanwhile comes again, all else is lost: whoever
    // keeps it asks anew.
    stage::Event<> OnConnected;
    // While the server tells again what a returning player missed.
    stage::Event<bool> OnReplayMode;

    virtual SocketConnectionStatus ConnectionStatus() const = 0;
    // Stays true until the client restarts.
    virtual bool ForcedDisconnect() const = 0;

    // Without an address, to the configured one. From then on the channel reconnects by itself. `onConnected` is called
    // once, when it is connected or has given up.
    virtual void Connect(const std::string& uri, Query query, ResultCallbackOf<SocketConnectionStatus> onConnected) = 0;
    // Answers at once, or with `waitForReconnect` when the connection has come back or is given up.
    virtual void CheckConnection(ResultCallback onConnected, bool waitForReconnect = false) = 0;
    // For good. Only the first one counts.
    virtual void ForceDisconnect(const std::string& reason, SocketDisconnectType disconnectType) = 0;

    // Sends a command whose answer is a T, again while none comes. The callback is called once, whatever happens,
    // unless the request is disposed or the channel ends. Returns the request's id, or -1 when T has no event name.
    template <class T, class TRequest>
    int Emit(const TRequest& message, ApiCallback<T> callback = {}) {
        static_assert(detail::IsAnswerTo<T, TRequest>(), "this command is answered by another message");
        return EmitCommand(message, Expect<T>(), Untyped<T>(std::move(callback)));
    }
    // For screens that go before their answer comes: nobody is called.
    virtual void DisposeRequest(int requestId) = 0;

    // Hears of every T: pushes, and the answers to anybody's successful commands.
    template <class T>
    stage::Subscription Register(ApiCallback<T> callback) {
        return AddListener(Expect<T>(), Untyped<T>(std::move(callback)));
    }

    // Names a type as the server does. The first name stays.
    virtual void MapEvent(std::string_view messageType, std::string eventName) = 0;
    // Types that some code of this program waits for, and that have no name yet: it would wait for ever.
    virtual std::vector<std::string> UnmappedEvents() const = 0;

    // Between them a room's pushes come in the server's order, each once.
    virtual void StartSequence() = 0;
    virtual void StopSequence() = 0;

    // For the developer tools: the share of commands that fail, from 0 to 1, and milliseconds until an answer is told.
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
    // Noted before the program's main function starts.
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
