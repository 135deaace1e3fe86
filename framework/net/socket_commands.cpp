/*
 * Sends commands over the socket and matches each answer to its command by `msgid`. Emit stores a
 * command in `_pending`, and Send starts a timer. A timeout, or an answer that asks for it, leads
 * to Retry, which waits and sends again until the attempts run out. End removes the command before
 * it calls back. GiveUpAll calls back with a failure for what is left, while Dispose and
 * DisposeAll don't call back.
 */
#include "framework/net/socket_commands.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "protocol/messages.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/random.h"

namespace Foundation {

namespace {

// Error codes that the server sends instead of a result.
enum ErrorCode { SendAgain = 666, BadRequest = 777, UnsupportedRoute = 888, SendAgainLater = 999 };

}  // namespace

struct SocketCommands::Request {
    int id = 0;
    // Each attempt sends the same envelope with the same `msgid`, so a late answer to an earlier
    // attempt still counts.
    messages::CmdRequest envelope;
    AnswerCallback onAnswer;
    int retryCount = 0;
    int retryDelay = 0;
    // Runs until the answer is overdue, and then until the next attempt.
    TimerPtr timer;
};

void SocketCommands::Emit(int requestId, const std::string& name, std::string params, AnswerCallback onAnswer) {
    const auto request = std::make_shared<Request>();
    request->id = requestId;
    request->envelope.set_name(name);
    request->envelope.set_msgid(stage::Get<stage::Random>().NewGuid());
    request->envelope.set_api(_config.Api);
    request->envelope.set_params(std::move(params));
    request->onAnswer = std::move(onAnswer);
    _pending[requestId] = request;
    Send(request);
}

void SocketCommands::Send(const RequestPtr& request) {
    // The timer starts before the command is sent, so that End can stop it if `_send` brings an
    // answer at once.
    request->timer = _timers->StartTimerMs(_config.EmitTimeout, stage::InAnyCase([this, request] { Retry(request); }));
    _send(request->envelope);
}

void SocketCommands::Retry(const RequestPtr& request) {
    _timers->StopTimer(request->timer);
    // The first attempt counts too: with a count of 3, the command is sent three times, and the
    // third timeout ends it. With 0 or 1, it is sent once.
    if (++request->retryCount >= _config.EmitRetryCount)
        return End(request, Result<>::Failure("Socket Emit Timeout!", NoAnswer));
    request->retryDelay = SocketConfig::NextDelay(request->retryDelay, _config.EmitRetryDelay, _config.EmitBackoff);
    request->timer = _timers->StartTimerMs(request->retryDelay, stage::InAnyCase([this, request] { Send(request); }));
}

void SocketCommands::Receive(const messages::CmdResponse& response) {
    const auto found = std::find_if(_pending.begin(), _pending.end(),
        [&](const auto& entry) { return entry.second->envelope.msgid() == response.msgid(); });
    // Ignore the answer if its request was disposed or given up.
    if (found == _pending.end()) return;
    // This copy keeps the request alive when Dispose erases its entry from `_pending`.
    const RequestPtr request = found->second;

    // The code is checked before `success`, so a command answered with 666 is repeated even if
    // `success` is set.
    switch (const int code = response.errorcode()) {
        case SendAgain:
        case SendAgainLater: return Retry(request);
        case BadRequest: return End(request, Result<>::Failure("Socket Service Emit Bad Request.", code));
        case UnsupportedRoute: return End(request, Result<>::Failure("Socket Service Emit Unsupported Route.", code));
        default:
            if (response.success()) return End(request, Result<>::Successful(), response.payload());
            return End(request, Result<>::Failure("Socket Service Command Error", code));
    }
}

void SocketCommands::End(const RequestPtr& request, const Result<>& outcome, const std::string& payload) {
    Dispose(request->id);
    if (outcome.Failed())
        Debugger::LogError("Socket Request Error (should be handled by request initiator)",
            stage::Format("code={0}, reason={1}, name={2}, len={3}, retries={4}", outcome.ErrorCode(),
                outcome.Messages().front(), request->envelope.name(), request->envelope.params().size(),
                request->retryCount));
    std::exchange(request->onAnswer, nullptr)(outcome, payload);
}

void SocketCommands::GiveUpAll() {
    // Callbacks may add and remove commands, so the loop runs over a copy. A command added with a
    // new id isn't in it and stays pending.
    const auto given = _pending;
    for (const auto& [id, request] : given) {
        // An earlier callback may have disposed this request.
        if (!_pending.contains(id)) continue;
        Dispose(id);
        std::exchange(request->onAnswer, nullptr)(
            Result<>::Failure("The command was given up: its session has ended"), {});
    }
}

void SocketCommands::Dispose(int requestId) {
    const auto found = _pending.find(requestId);
    // An unknown id, or one that has already ended, is ignored.
    if (found == _pending.end()) return;
    _timers->StopTimer(found->second->timer);
    _pending.erase(found);
}

void SocketCommands::DisposeAll() {
    for (const auto& [id, request] : std::exchange(_pending, {})) _timers->StopTimer(request->timer);
}

}  // namespace Foundation
