// What time it is at the server, whatever this device's clock says. All countdowns and sales compare with it.
#pragma once

#include <cstdint>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "stage/core/clock.h"

namespace Engine {

class ServerTimeService final : public BaseService<> {
public:
    // The time here is ahead of the server's by a round trip. Whoever asks what has changed at a moment asks so much
    // later: on a slow line the question would come before it otherwise, and the answer tell what was.
    static constexpr std::chrono::seconds MostAhead{2};

    // Asks the server. Once for each connection, before anybody needs the time.
    void FetchServerTime(ResultCallback onTimeFetched = {});

    stage::UtcTime GetUtcTime();
    // Timestamps are milliseconds since 1970, as the server sends them. This one is now.
    std::int64_t Timestamp();
    // Negative once it has passed.
    stage::Ticks TimeLeft(std::int64_t endsAt);
    // 0 stands for no start or no end.
    bool IsTimeSpanCurrentlyActive(std::int64_t startAt, std::int64_t endsAt);

private:
    // Of the device's clock, in milliseconds.
    std::int64_t _utcNow = 0;            // when the time was last asked for, 0 before that
    std::int64_t _serverTimeOffset = 0;  // how far the device is ahead of the server
    bool _isRequesting = false;
    // In seconds, by a clock that nobody sets: when the time was last asked for.
    double _realNow = 0;
};

}  // namespace Engine
