// Sends commands to the server, and repeats each with the same id until it is answered or given up.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/net/socket_config.h"

namespace messages {
class CmdRequest;
class CmdResponse;
}  // namespace messages

namespace Foundation {

class SocketCommands {
public:
    // `payload` is only valid after a success.
    using AnswerCallback = std::function<void(const Result<>& outcome, const std::string& payload)>;
    using SendFunction = std::function<void(const messages::CmdRequest& request)>;

    SocketCommands(const SocketConfig& config, std::shared_ptr<ITimerService> timers, SendFunction send)
        : _config(config), _timers(std::move(timers)), _send(std::move(send)) {}
    ~SocketCommands() { DisposeAll(); }

    void Emit(int requestId, const std::string& name, std::string params, AnswerCallback onAnswer);
    void Receive(const messages::CmdResponse& response);

    // Ends all requests, and calls back with a failure for each.
    void GiveUpAll();
    // Dispose and DisposeAll end requests without calling back.
    void Dispose(int requestId);
    void DisposeAll();

private:
    struct Request;
    using RequestPtr = std::shared_ptr<Request>;

    void Send(const RequestPtr& request);
    void Retry(const RequestPtr& request);
    void End(const RequestPtr& request, const Result<>& outcome, const std::string& payload = {});

    const SocketConfig& _config;
    const std::shared_ptr<ITimerService> _timers;
    const SendFunction _send;
    std::map<int, RequestPtr> _pending;
};

}  // namespace Foundation
