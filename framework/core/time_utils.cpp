/*
 * Converts timestamps to clock times, and works out where a moment lies in a period that may
 * repeat. Recurrence keeps its raw milliseconds and converts start and end through LongToDateTime
 * for each query, so the limit there applies to both. A status is computed afresh from these
 * values and the given time, with nothing stored between calls.
 */
#include "framework/core/time_utils.h"

#include <cmath>

#include "stage/core/stage.h"
#include "stage/system/numbers.h"

namespace Foundation {

namespace {

using Milliseconds = std::chrono::milliseconds;

stage::UtcTime Now() { return stage::Get<stage::Clock>().UtcNow(); }

double InMilliseconds(stage::Ticks span) { return std::chrono::duration<double, std::milli>(span).count(); }

stage::Ticks Span(double milliseconds) {
    return Milliseconds(stage::ToInteger<std::int64_t>(std::round(milliseconds)));
}

}  // namespace

stage::UtcTime TimeUtils::LongToDateTime(std::int64_t timestamp) {
    // Limit the timestamp: if something never ends, the server sends a date that no calendar can represent.
    constexpr std::int64_t most = Milliseconds(std::chrono::years(9000)).count();
    return stage::UtcTime(Milliseconds(std::clamp(timestamp, -most, most)));
}

std::int64_t TimeUtils::GenerateRelativeTimestamp() { return GenerateRelativeTimestamp(0, 0, 0); }

// The offsets are added up in seconds and may be negative. 2 minutes and 30 seconds add 150000 ms
// to the clock's time.
std::int64_t TimeUtils::GenerateRelativeTimestamp(double addHours, double addMinutes, double addSeconds) {
    const double seconds = addSeconds + addMinutes * 60 + addHours * 3600;
    return stage::ToInteger<std::int64_t>(InMilliseconds(Now().time_since_epoch()) + seconds * 1000);
}

Recurrence::Recurrence(std::int64_t startTime, std::int64_t endTime, std::int64_t durationMS, std::int64_t intervalMS)
    : _startTime(startTime), _endTime(endTime), _durationMS(durationMS), _intervalMS(intervalMS) {}

RecurrenceStatus Recurrence::GetRecurrenceStatus() const { return GetRecurrenceStatus(Now()); }

RecurrenceStatus Recurrence::GetRecurrenceStatus(stage::UtcTime now) const {
    const stage::Ticks left = EndDate() - now, ahead = StartDate() - now;
    // The end no longer belongs to the period, but the start does: at the start, `ahead` is 0 and
    // the checks go on.
    if (left <= stage::Ticks::zero()) return {RecurrenceState::Expired, left};
    if (ahead > stage::Ticks::zero()) return {RecurrenceState::NotStarted, ahead};
    // Without a cycle, the whole period is active. An interval of 0 also means that there is no cycle.
    const bool isPlain = _durationMS == NoCycle && _intervalMS == NoCycle;
    if (isPlain || _intervalMS == 0) return {RecurrenceState::Active, left};

    // `ahead` is 0 or negative here, so its absolute value is the time since the start. With a
    // duration of 10000 and an interval of 60000, 125000 ms after the start gives a phase of 5000:
    // active for another 5000. After 150000 ms, the phase is 30000: pending for another 30000.
    const double phase = std::fmod(std::abs(InMilliseconds(ahead)), static_cast<double>(_intervalMS));
    const double active = static_cast<double>(_durationMS) - phase;
    if (active >= 0) return {RecurrenceState::Active, Span(active)};
    return {RecurrenceState::Pending, Span(static_cast<double>(_intervalMS) - phase)};
}

}  // namespace Foundation
