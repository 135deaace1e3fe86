/*
 * Checks country codes, shortens player names for display and splits the time between two dates
 * into calendar units. The country and name functions keep no state, and leave measuring and
 * cutting of text to `stage`. CompareDates builds on AddMonths: it counts whole years, then whole
 * months, and divides what is left into fixed units, from days down to milliseconds.
 */
#include "framework/texts/player_texts.h"

#include "framework/logs/debugger.h"
#include "stage/core/enum.h"
#include "stage/screen/text.h"
#include "stage/system/text.h"

namespace Foundation {

namespace {

constexpr std::string_view Guest = "Guest";
constexpr std::string_view Dots = "..";
constexpr std::size_t KeptEnd = 4;

// Adds months to a date. If the resulting month is too short for the day, returns the last day of that month.
stage::UtcTime AddMonths(stage::UtcTime time, int months) {
    const auto midnight = std::chrono::floor<std::chrono::days>(time);
    const std::chrono::year_month_day date(midnight);
    // The sum carries over into the next year: November plus 3 months is February.
    const auto month = std::chrono::year_month(date.year(), date.month()) + std::chrono::months(months);
    const std::chrono::year_month_day last = month / std::chrono::last;
    // The time of day was cut off for the calendar step and is added back here. January 31 at
    // 15:00 plus 1 month is February 28 at 15:00, or February 29 in a leap year.
    return std::chrono::sys_days(month / std::min(date.day(), last.day())) + (time - midnight);
}

unsigned DayOf(stage::UtcTime time) {
    return static_cast<unsigned>(std::chrono::year_month_day(std::chrono::floor<std::chrono::days>(time)).day());
}

unsigned DaysInMonthOf(stage::UtcTime time) {
    const std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(time));
    return static_cast<unsigned>(std::chrono::year_month_day(date.year() / date.month() / std::chrono::last).day());
}

}  // namespace

bool CountryUtils::IsValidCountryCode(std::string_view code) {
    if (stage::Trim(code).empty()) {
        Debugger::LogError("[Utils][Country] IsValidCountryCode, Country Code is IsNullOrWhiteSpace", code);
        return false;
    }
    if (stage::FindCountry(code)) return true;
    Debugger::LogError("[Utils][Country] IsValidCountryCode, Invalid Country Code", code);
    return false;
}

bool CountryUtils::IsUserFromUSA(std::string_view code) {
    if (!IsValidCountryCode(code)) return false;
    // The check above has already found the country, so the result can be dereferenced.
    const std::string country = *stage::FindCountry(code);
    Debugger::Log(
        "[Utils][Country] IsUserFromUSA", "TwoLetterISORegionName " + country + ", code " + std::string(code));
    return country == "US";
}

bool NameUtils::IsGuestName(std::string_view name) {
    return stage::EqualIgnoringCase(name.substr(0, Guest.size()), Guest);
}

std::string NameUtils::FormatGuestName(int maxCharsCount, const std::string& name) {
    const std::size_t length = stage::TextLength(name);
    // A shortened name has 5 + 2 + 4 = 11 characters, so a name of 11 or fewer is kept even if it
    // exceeds `maxCharsCount`. The limit decides whether to shorten, not how far: with 12,
    // "Guest123456789" becomes "Guest..6789".
    const bool isLong =
        length > Guest.size() + Dots.size() + KeptEnd && static_cast<std::int64_t>(length) > maxCharsCount;
    if (!isLong || !IsGuestName(name)) return name;
    return std::string(Guest) + std::string(Dots) + stage::TextPart(name, length - KeptEnd);
}

std::string NameUtils::InOneLine(std::string text) {
    // Without the cast, bytes from 0x80 up would be negative where char is signed, and the
    // non-ASCII letters of a UTF-8 name would turn into spaces.
    for (char& letter : text)
        if (static_cast<unsigned char>(letter) < ' ' || letter == '\x7f') letter = ' ';
    return text;
}

std::string NameUtils::ForLabel(const std::string& name, std::size_t maxCharsCount) {
    std::string line = InOneLine(name);
    const bool isLong = stage::TextLength(line) > maxCharsCount;
    // The cut comes before the escaping, so that what EscapeRichText adds isn't counted or cut
    // apart. The dots count toward the limit: with 10, 8 characters of the name remain.
    if (isLong) line = stage::TextPart(line, 0, maxCharsCount - Dots.size()) + std::string(Dots);
    return stage::EscapeRichText(line);
}

DateTimeSpan DateTimeSpan::CompareDates(stage::UtcTime date1, stage::UtcTime date2) {
    const auto [from, to] = std::minmax(date1, date2);
    // Both loops add to a fixed start instead of the previous result, so a day lowered by a short
    // month doesn't stay low. January 31 to March 31 is therefore exactly 2 months.
    DateTimeSpan span;
    while (AddMonths(from, 12 * (span.Years + 1)) <= to) ++span.Years;
    const stage::UtcTime year = AddMonths(from, 12 * span.Years);
    while (AddMonths(year, span.Months + 1) <= to) ++span.Months;
    // From February 29, 2024 to March 29, 2025, the year leads to February 28 and the month to
    // March 28. The correction below moves this to March 29, which leaves 0 days instead of 1. Its
    // cap at `to` keeps the rest from becoming negative.
    stage::UtcTime current = AddMonths(year, span.Months);
    // A year after February 29 is February 28, so the day may now be too low. Restore it if the current month is long
    // enough.
    if (const unsigned day = DayOf(from); DayOf(current) < day && day <= DaysInMonthOf(current))
        current = std::min(current + std::chrono::days(day - DayOf(current)), to);

    // Each call removes its whole units from `left`, so the calls must go from the largest unit to
    // the smallest. A rest of 90061.5 seconds gives 1 day, 1 hour, 1 minute, 1 second and 500
    // milliseconds.
    auto take = [left = to - current]<class Unit>(Unit) mutable {
        const auto whole = std::chrono::duration_cast<Unit>(left);
        left -= whole;
        return static_cast<int>(whole.count());
    };
    span.Days = take(std::chrono::days());
    span.Hours = take(std::chrono::hours());
    span.Minutes = take(std::chrono::minutes());
    span.Seconds = take(std::chrono::seconds());
    span.Milliseconds = take(std::chrono::milliseconds());
    return span;
}

}  // namespace Foundation
