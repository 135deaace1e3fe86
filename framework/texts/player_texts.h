// Texts about players: their names, their countries, and the time since their last visit.
#pragma once

#include <string>
#include <string_view>

#include "framework/engine.h"
#include "stage/core/clock.h"

namespace Foundation {

namespace CountryUtils {

// Whether this contains the code of a country, such as "US", "us" or "en-US". If not, an error is logged.
bool IsValidCountryCode(std::string_view code);
bool IsUserFromUSA(std::string_view code);

}  // namespace CountryUtils

namespace NameUtils {

// Whether the name begins with "Guest", which the server uses for players who haven't chosen a name.
bool IsGuestName(std::string_view name);
// Shortens the name of a guest if it is longer than `maxCharsCount`, to "Guest..6789" for example. Other names stay as
// they are.
std::string FormatGuestName(int maxCharsCount, const std::string& name);
// Replaces line breaks and other control characters with spaces.
std::string InOneLine(std::string text);
// Prepares the name of a player for a label: shortens it, puts it on one line, and disables any markup in it.
std::string ForLabel(const std::string& name, std::size_t maxCharsCount);

}  // namespace NameUtils

// The time between two dates, split into years, months, days and smaller units.
struct DateTimeSpan {
    int Years = 0, Months = 0, Days = 0, Hours = 0, Minutes = 0, Seconds = 0, Milliseconds = 0;

    int Weeks() const { return Days / 7; }
    // Returns the time between two dates, which may be in any order.
    static DateTimeSpan CompareDates(stage::UtcTime date1, stage::UtcTime date2);
    bool operator==(const DateTimeSpan&) const = default;
};

}  // namespace Foundation
