// How patient the connection to the game server is. All times are in milliseconds of game time.
#pragma once

#include <string>

#include "framework/core/base_config.h"

namespace Foundation {

class SocketConfig final : public BaseCommonServiceConfig {
public:
    // Where to connect when nobody says.
    std::string Uri;
    // Goes with every command.
    std::string Api;

    int ConnectionTimeout = 0;
    int ConnectionRetryCount = 0;
    int ConnectionRetryDelay = 0;
    // Each further wait is this many times as long.
    int ConnectionBackoff = 0;

    // The same for a command that waits for its answer.
    int EmitTimeout = 0;
    int EmitRetryCount = 0;
    int EmitRetryDelay = 0;
    int EmitBackoff = 0;

    // Until a push that the server tells again is handed on, and until a missing one ends the connection.
    int ReplayHistoryDelay = 0;
    int ReplayHistoryTimeout = 0;

    // The wait before the next try: `first`, then `backoff` times the last one.
    static int NextDelay(int last, int first, int backoff);

    STAGE_DESCRIBE(SocketConfig, (BaseCommonServiceConfig), Uri, Api, ConnectionTimeout, ConnectionRetryCount,
        ConnectionRetryDelay, ConnectionBackoff, EmitTimeout, EmitRetryCount, EmitRetryDelay, EmitBackoff,
        ReplayHistoryDelay, ReplayHistoryTimeout)
};

}  // namespace Foundation
