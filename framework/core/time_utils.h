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
    // The time until the state changes. In the last cycle, the period may end earlier than that. In the state
    // `Expired`, the time since the period ended, as a negative number or 0.
    stage::Ticks Time{};
};

// A period from start to end. With a cycle, it isn't active all the time, but only for the first `durationMS` of every
// `intervalMS`.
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

    // Returns the status now, according to the device's clock, or at the given time.
    RecurrenceStatus GetRecurrenceStatus() const;
    RecurrenceStatus GetRecurrenceStatus(stage::UtcTime now) const;

private:
    std::int64_t _startTime, _endTime, _durationMS, _intervalMS;
};

}  // namespace Foundation
