// Time limits and numbers of attempts for the connection to the game server. All times are in milliseconds of game
// time.
#pragma once

#include <string>

#include "framework/core/base_config.h"

namespace Foundation {

class SocketConfig final : public BaseCommonServiceConfig {
public:
    // The server's address. Used by Connect if its caller doesn't pass another one.
    std::string Uri;
    // The version of the server's API. Sent with every command.
    std::string Api;

    int ConnectionTimeout = 0;
    int ConnectionRetryCount = 0;
    int ConnectionRetryDelay = 0;
    // The factor by which the delay grows after each attempt.
    int ConnectionBackoff = 0;

    // The next four settings are for a command that gets no answer and has to be sent again.
    int EmitTimeout = 0;
    int EmitRetryCount = 0;
    int EmitRetryDelay = 0;
    int EmitBackoff = 0;

    // How long a repeated push is held back, and how long a missing push can take before the connection is closed.
    int ReplayHistoryDelay = 0;
    int ReplayHistoryTimeout = 0;

    // Returns the delay before the next attempt: `first`, and after that `backoff` times the last delay.
    static int NextDelay(int last, int first, int backoff);

    STAGE_DESCRIBE(SocketConfig, (BaseCommonServiceConfig), Uri, Api, ConnectionTimeout, ConnectionRetryCount,
        ConnectionRetryDelay, ConnectionBackoff, EmitTimeout, EmitRetryCount, EmitRetryDelay, EmitBackoff,
        ReplayHistoryDelay, ReplayHistoryTimeout)
};

}  // namespace Foundation
