// Converts dates to texts and numbers, and back. Nothing here depends on the system's language.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "stage/core/clock.h"

namespace stage {

using LocalTime = std::chrono::local_time<Ticks>;

// Returns the time in the device's own time zone. With StageOptions::drivenClocks, that is UTC.
LocalTime ToLocalTime(UtcTime time);

constexpr UtcTime YearOne = std::chrono::sys_days{std::chrono::year{1} / 1 / 1};
constexpr std::int64_t TicksSinceYearOne(UtcTime time) { return (time - YearOne).count(); }
// The bit that marks a date as UTC, in preferences that store the date as a number of ticks.
constexpr std::int64_t UtcMark = std::int64_t{1} << 62;

// Returns a text like "2026-01-31T08:05:09.0000000Z". Sorting such texts puts the dates in order.
std::string IsoText(UtcTime time);
// Reads a date from a text like "2026-01-31T08:05:09Z". Accepts fractions of any length, and time zones other than UTC.
// Without a zone, the date is in UTC.
std::optional<UtcTime> ParseIsoText(std::string_view text);

// Write and read a date by a pattern such as "yyyy-MM-dd HH:mm:ss". January is 01 with MM, and 1 with a single M. "hh"
// is the hour of a 12-hour clock, and f a fraction of a second. Other characters stand for themselves, and so does a
// letter after a backslash.
std::string DateText(UtcTime time, std::string_view pattern);
std::optional<UtcTime> ParseDate(std::string_view text, std::string_view pattern);

// Writes a length of time. Patterns work as they do for dates, but dd is the number of whole days. Without a pattern,
// the result looks like "1.02:03:04".
std::string TimeSpanText(Ticks span, std::string_view pattern = {});

}  // namespace stage
