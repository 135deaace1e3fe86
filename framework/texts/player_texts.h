// What a player's name, country and last visit look like to others.
#pragma once

#include <string>
#include <string_view>

#include "framework/engine.h"
#include "stage/core/clock.h"

namespace Foundation {

namespace CountryUtils {

// Two letters, in any case. Anything else is logged.
bool IsValidCountryCode(std::string_view code);
bool IsUserFromUSA(std::string_view code);

}  // namespace CountryUtils

namespace NameUtils {

// "Guest…", as the server names players who never chose a name.
bool IsGuestName(std::string_view name);
// Only guests' names are cut: "Guest..6789".
std::string FormatGuestName(int maxCharsCount, const std::string& name);
// Without line breaks and the like.
std::string InOneLine(std::string text);
// What other players call themselves may hold anything: cut, in one line, and without any markup of its own.
std::string ForLabel(const std::string& name, std::size_t maxCharsCount);

}  // namespace NameUtils

// How far two dates are apart, as the calendar counts.
struct DateTimeSpan {
    int Years = 0, Months = 0, Days = 0, Hours = 0, Minutes = 0, Seconds = 0, Milliseconds = 0;

    int Weeks() const { return Days / 7; }
    // In either order.
    static DateTimeSpan CompareDates(stage::UtcTime date1, stage::UtcTime date2);
    bool operator==(const DateTimeSpan&) const = default;
};

}  // namespace Foundation
