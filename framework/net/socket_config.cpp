#include "framework/net/socket_config.h"

#include <limits>

#include "framework/logs/debugger.h"
#include "stage/system/format.h"

namespace Foundation {

namespace {

constexpr int ShortestTime = 20;

int AtLeast(int smallest, int value, std::string_view complaint) {
    if (value >= smallest) return value;
    Debugger::LogError(stage::Format(complaint, smallest, smallest));
    return smallest;
}

}  // namespace

STAGE_REGISTER(SocketConfig);

int SocketConfig::NextDelay(int last, int first, int backoff) {
    const std::int64_t next = last ? std::int64_t{last} * backoff : first;
    return static_cast<int>(std::min<std::int64_t>(next, std::numeric_limits<int>::max()));
}

void SocketConfig::SetConnectionTimeout(int milliseconds) {
    ConnectionTimeout =
        AtLeast(ShortestTime, milliseconds,
                "SocketConfig Connection Timeout should be more or equal to {0} ms. Timeout will set to {1} ms");
}

void SocketConfig::SetConnectionRetryCount(int count) {
    ConnectionRetryCount = AtLeast(
        0, count, "SocketConfig Connection Retry Count should be more or equal to {0}. Retry Count will set to {1}");
}

void SocketConfig::SetConnectionRetryDelay(int milliseconds) {
    ConnectionRetryDelay = AtLeast(
        ShortestTime, milliseconds,
        "SocketConfig Connection Retry Delay should be more or equal to {0} ms. Retry Delay will set to {1} ms");
}

void SocketConfig::SetConnectionBackoff(int factor) {
    ConnectionBackoff =
        AtLeast(1, factor, "SocketConfig Connection Backoff should be more or equal to {0}. Backoff will set to {1}");
}

void SocketConfig::SetEmitTimeout(int milliseconds) {
    EmitTimeout = AtLeast(ShortestTime, milliseconds,
                          "SocketConfig Emit Timeout should be more or equal to {0} ms. Timeout will set to {1} ms");
}

void SocketConfig::SetEmitRetryCount(int count) {
    EmitRetryCount =
        AtLeast(0, count, "SocketConfig Emir Retry Count should be more or equal to {0}. Retry Count will set to {1}");
}

void SocketConfig::SetEmitRetryDelay(int milliseconds) {
    EmitRetryDelay =
        AtLeast(ShortestTime, milliseconds,
                "SocketConfig Emit Retry Delay should be more or equal to {0} ms. Retry Delay will set to {1} ms");
}

void SocketConfig::SetEmitBackoff(int factor) {
    EmitBackoff =
        AtLeast(1, factor, "SocketConfig Emit Backoff should be more or equal to {0}. Backoff will set to {1}");
}

}  // namespace Foundation
