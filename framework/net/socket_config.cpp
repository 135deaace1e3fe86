/*
 * Registers the socket settings and computes retry delays, where a last delay of 0 means no
 * attempt yet.
 */
#include "framework/net/socket_config.h"

#include <limits>

namespace Foundation {

STAGE_REGISTER(SocketConfig);

int SocketConfig::NextDelay(int last, int first, int backoff) {
    // Multiplying in 64 bits can't overflow, so the cap at the largest int works.
    const std::int64_t next = last ? std::int64_t{last} * backoff : first;
    return static_cast<int>(std::min<std::int64_t>(next, std::numeric_limits<int>::max()));
}

}  // namespace Foundation
