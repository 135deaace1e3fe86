// Time windows that may repeat, and the timestamps they are made of: milliseconds since 1970, UTC.
#pragma once

#include <chrono>
#include <cstdint>

#include "framework/engine.h"
#include "stage/core/clock.h"
#include "stage/core/enum.h"

namespace Foundation {

namespace TimeUtils {

stage::UtcTime LongToDateTime(std::int64_t timestamp);
std::int64_t GenerateRelativeTimestamp();
std::int64_t GenerateRelativeTimestamp(double addHours, double addMinutes, double addSeconds);

}  // namespace TimeUtils

enum class RecurrenceState { NotStarted, Active, Pending, Expired };
BOOST_DESCRIBE_ENUM(RecurrenceState, NotStarted, Active, Pending, Expired)

struct RecurrenceStatus {
    RecurrenceState State = RecurrenceState::Expired;
    // Until the answer changes; since the end, and so not positive, when it is over.
    stage::Ticks Time{};
};

// From its start to its end, or within that in cycles of an active period and a pause.
class Recurrence {
public:
    static constexpr std::int64_t NoCycle = -1;

    Recurrence(std::int64_t startTime, std::int64_t endTime, std::int64_t durationMS = NoCycle,
        std::int64_t intervalMS = NoCycle);

    stage::UtcTime StartDate() const { return TimeUtils::LongToDateTime(_startTime); }
    stage::UtcTime EndDate() const { return TimeUtils::LongToDateTime(_endTime); }
    std::int64_t StartTime() const { return _startTime; }
    std::int64_t EndTime() const { return _endTime; }
    std::int64_t DurationMS() const { return _durationMS; }
    std::int64_t IntervalMS() const { return _intervalMS; }

    // By the device's clock, or as somebody else tells the time.
    RecurrenceStatus GetRecurrenceStatus() const;
    RecurrenceStatus GetRecurrenceStatus(stage::UtcTime now) const;

private:
    std::int64_t _startTime, _endTime, _durationMS, _intervalMS;
};

}  // namespace Foundation
