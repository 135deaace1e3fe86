// Dates as texts and counts. Nothing here depends on the system's language.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "stage/core/clock.h"

namespace stage {

using LocalTime = std::chrono::local_time<Ticks>;

// The device's own time of day. Driven clocks live in UTC.
LocalTime ToLocalTime(UtcTime time);

constexpr UtcTime YearOne = std::chrono::sys_days{std::chrono::year{1} / 1 / 1};
constexpr std::int64_t TicksSinceYearOne(UtcTime time) { return (time - YearOne).count(); }
// The two highest bits of a stored date say that it is in UTC.
constexpr std::int64_t UtcMark = std::int64_t{1} << 62;

// "2026-01-31T08:05:09.0000000Z", which sorts as it reads.
std::string IsoText(UtcTime time);
// Takes a fraction of any length, and a zone other than UTC. Without a zone it is UTC.
std::optional<UtcTime> ParseIsoText(std::string_view text);

// Letters stand for numbers, as many digits as letters: yyyy MM dd HH mm ss, hh of twelve hours, f for fractions.
// Anything else stands for itself; a letter after a backslash does too.
std::string DateText(UtcTime time, std::string_view pattern);
std::optional<UtcTime> ParseDate(std::string_view text, std::string_view pattern);

// The same for lengths of time, where dd counts whole days. Without a pattern: "1.02:03:04".
std::string TimeSpanText(Ticks span, std::string_view pattern = {});

}  // namespace stage
