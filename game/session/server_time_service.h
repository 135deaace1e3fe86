// The server's time, which doesn't depend on the clock of this device. Use it for countdowns and sales.
#pragma once

#include <cstdint>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "stage/core/clock.h"

namespace Engine {

class ServerTimeService final : public BaseService<> {
public:
    // How far this clock may be ahead of the server's, except on a very slow connection. Before you request something
    // that changes at a certain moment, wait this much longer. Otherwise the request may arrive too early, and the
    // server still sends the old state.
    static constexpr std::chrono::seconds LargestLead{2};

    // Requests the server's time. Call it once for each connection, before anything needs the time.
    void FetchServerTime(ResultCallback onTimeFetched = {});

    stage::UtcTime GetUtcTime();
    // The current time as a timestamp: milliseconds since 1970, as the server sends them.
    std::int64_t Timestamp();
    // Returns the time from now until `endsAt`. Negative if that moment has passed.
    stage::Ticks TimeLeft(std::int64_t endsAt);
    // Whether the current time is between the two timestamps. 0 means that there is no start, or no end.
    bool IsTimeSpanCurrentlyActive(std::int64_t startAt, std::int64_t endsAt);

private:
    // In milliseconds of the device's clock.
    std::int64_t _utcNow = 0;            // when the time was last read, 0 before that
    std::int64_t _serverTimeOffset = 0;  // how far the device is ahead of the server
    bool _isRequesting = false;
    // The same moment as `_utcNow`, in seconds of a clock that can't be set.
    double _realNow = 0;
};

}  // namespace Engine
