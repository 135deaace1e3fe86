/*
 * Converts dates and lengths of time by walking through a pattern, one token at a time. For
 * writing, DateText and TimeSpanText split the time into Fields, which Write turns into text. For
 * reading, ParseDate fills the same Fields through ReadNumber, and accepts them only if they form
 * a real date. The ISO functions build on these with fixed patterns, and ParseIsoText reads the
 * fraction and the zone itself.
 */
#include "stage/system/dates.h"

#include <ctime>

#include "stage/core/stage.h"

namespace stage {

namespace {

using std::chrono::days;
using std::chrono::floor;

constexpr std::int64_t TicksPerSecond = Ticks::period::den;
// A fraction is kept in ticks and padded to this many digits, so this number must match
// TicksPerSecond.
constexpr std::size_t FractionDigits = 7;

// The numbers of a date, one for each letter of a pattern.
struct Fields {
    // The date starts at 1, not 0, so that a pattern without a year, month or day still gives a
    // real date: "08:05" read with "HH:mm" is that time on the first day of year 1.
    std::int64_t year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, fraction = 0;

    // Returns null for a letter that isn't a field, which NextToken uses to tell fields from plain
    // characters.
    std::int64_t* Of(char letter) {
        switch (letter) {
            case 'y': return &year;
            case 'M': return &month;
            case 'd': return &day;
            case 'H':
            case 'h': return &hour;
            case 'm': return &minute;
            case 's': return &second;
            case 'f': return &fraction;
            default: return nullptr;
        }
    }

    // Expects a time from zero up to one day. A negative one would make negative fields, so
    // callers first subtract the day, rounded down.
    void SetTimeOfDay(Ticks time) {
        const std::int64_t seconds = time.count() / TicksPerSecond;
        hour = seconds / 3600;
        minute = seconds / 60 % 60;
        second = seconds % 60;
        fraction = time.count() % TicksPerSecond;
    }
};

struct Token {
    char letter;
    // How many times the letter is repeated. 0 for a character that is written as it is.
    std::size_t digits;
};

// Removes the first part of the pattern, and returns it.
Token NextToken(std::string_view& pattern) {
    const char letter = pattern.front();
    // With 0 digits, even a field letter such as d is copied. A backslash at the very end stands
    // for itself.
    if (letter == '\\' && pattern.size() > 1) {
        const Token escaped{pattern[1], 0};
        pattern.remove_prefix(2);
        return escaped;
    }
    std::size_t count = 1;
    const bool isField = Fields().Of(letter) != nullptr;
    while (isField && count < pattern.size() && pattern[count] == letter) ++count;
    pattern.remove_prefix(count);
    return {letter, isField ? count : 0};
}

std::string Padded(std::int64_t number, std::size_t digits) {
    std::string text = std::to_string(number);
    return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

std::string Write(Fields fields, std::string_view pattern) {
    std::string text;
    while (!pattern.empty()) {
        const auto [letter, digits] = NextToken(pattern);
        if (digits == 0) text += letter;
        else if (letter == 'f') text += Padded(fields.fraction, FractionDigits).substr(0, digits);
        else if (letter == 'y' && digits <= 2) text += Padded(fields.year % 100, digits);
        else text += Padded(*fields.Of(letter), digits);
    }
    return text;
}

// Reads as many digits as the pattern has letters. A single letter, except f, accepts one or two digits.
bool ReadNumber(std::string_view& text, char letter, std::size_t digits, std::int64_t& number) {
    // A single M has to read both "1" and "12". A single f takes one digit only, because more
    // digits would change what the number is worth.
    const std::size_t most = digits == 1 && letter != 'f' ? 2 : digits;
    std::size_t count = 0;
    number = 0;
    while (count < most && count < text.size() && text[count] >= '0' && text[count] <= '9')
        number = number * 10 + (text[count++] - '0');
    text.remove_prefix(count);
    // Scale a short fraction to ticks: "5" read with f is multiplied by 10 six times and becomes
    // 5000000, half a second.
    for (std::size_t i = digits; letter == 'f' && i < FractionDigits; ++i) number *= 10;
    return count >= digits;
}

}  // namespace

LocalTime ToLocalTime(UtcTime time) {
    const bool isDriven = Stage::Exists() && Stage::Current().Options().drivenClocks;
    // Round down, because a cast would move times before 1970 to the following second.
    const std::time_t seconds = floor<std::chrono::seconds>(time).time_since_epoch().count();
    std::tm local{};
    // Read the time zone again: the player may have travelled since the start.
    ::tzset();
    const bool isKnown = !isDriven && ::localtime_r(&seconds, &local);
    // Only the offset comes from the system, so the fraction of the second is kept. If the offset
    // isn't known, the result is UTC.
    return LocalTime(time.time_since_epoch() + std::chrono::seconds(isKnown ? local.tm_gmtoff : 0));
}

std::string IsoText(UtcTime time) { return DateText(time, R"(yyyy-MM-ddTHH:mm:ss.fffffffZ)"); }

std::optional<UtcTime> ParseIsoText(std::string_view text) {
    constexpr std::string_view pattern = "yyyy-MM-ddTHH:mm:ss";
    // Each field here has exactly as many digits as letters, so text and pattern have the same
    // length. A shorter text fails in ParseDate, which keeps the remove_prefix below within the
    // text.
    auto time = ParseDate(text.substr(0, pattern.size()), pattern);
    if (!time) return std::nullopt;
    text.remove_prefix(pattern.size());

    if (text.starts_with('.')) {
        std::int64_t unit = TicksPerSecond;
        // The unit shrinks with each digit: ".25" adds two tenths and five hundredths. Once it
        // reaches 0, further digits are read but add nothing.
        for (text.remove_prefix(1); !text.empty() && text.front() >= '0' && text.front() <= '9'; text.remove_prefix(1))
            *time += Ticks((text.front() - '0') * (unit /= 10));
    }
    if (text.empty() || text == "Z") return time;
    std::int64_t hours = 0, minutes = 0;
    const char sign = text.front();
    text.remove_prefix(1);
    // The order matters, as each step removes what it has read. Hours and minutes need two digits
    // each, with a colon between them and nothing after them.
    const bool isZone = (sign == '+' || sign == '-') && ReadNumber(text, 'H', 2, hours) && text.starts_with(':') &&
                        (text.remove_prefix(1), ReadNumber(text, 'm', 2, minutes)) && text.empty();
    if (!isZone) return std::nullopt;
    const std::chrono::minutes offset(hours * 60 + minutes);
    // The text holds the time in its zone, so go back to UTC: 10:00 at +02:00 is 08:00.
    return sign == '+' ? *time - offset : *time + offset;
}

std::string DateText(UtcTime time, std::string_view pattern) {
    // Rounding down also finds the right day before 1970, and leaves a time of day that isn't
    // negative.
    const auto midnight = floor<days>(time);
    const std::chrono::year_month_day date(midnight);
    Fields fields;
    fields.year = static_cast<int>(date.year());
    fields.month = static_cast<unsigned>(date.month());
    fields.day = static_cast<unsigned>(date.day());
    fields.SetTimeOfDay(time - midnight);
    // Turns 0 into 12, 12 into 12 and 13 into 1.
    if (pattern.find('h') != std::string_view::npos) fields.hour = (fields.hour + 11) % 12 + 1;
    return Write(fields, pattern);
}

std::optional<UtcTime> ParseDate(std::string_view text, std::string_view pattern) {
    Fields fields;
    while (!pattern.empty()) {
        const auto [letter, digits] = NextToken(pattern);
        if (digits > 0) {
            if (!ReadNumber(text, letter, digits, *fields.Of(letter))) return std::nullopt;
            continue;
        }
        if (!text.starts_with(letter)) return std::nullopt;
        text.remove_prefix(1);
    }
    const std::chrono::year_month_day date{std::chrono::year(static_cast<int>(fields.year)),
        std::chrono::month(static_cast<unsigned>(fields.month)), std::chrono::day(static_cast<unsigned>(fields.day))};
    // Text left over after the pattern is an error. The check of the date refuses days such as 30
    // February.
    const bool isReal = text.empty() && fields.year >= 1 && fields.year <= 9999 && date.ok() && fields.hour < 24 &&
                        fields.minute < 60 && fields.second < 60;
    if (!isReal) return std::nullopt;
    const std::int64_t seconds = (fields.hour * 60 + fields.minute) * 60 + fields.second;
    return UtcTime(std::chrono::sys_days(date)) + Ticks(seconds * TicksPerSecond + fields.fraction);
}

std::string TimeSpanText(Ticks span, std::string_view pattern) {
    // Split the length without its sign: rounding minus 90 minutes down to days would give day -1
    // and 22:30, not "-01:30:00".
    const Ticks length = span < Ticks::zero() ? -span : span;
    const auto wholeDays = floor<days>(length);
    Fields fields;
    fields.day = wholeDays.count();
    fields.SetTimeOfDay(length - wholeDays);
    std::string text = span < Ticks::zero() ? "-" : "";
    if (!pattern.empty()) return text + Write(fields, pattern);
    // Days and fractions appear only if there are any: 26 hours are "1.02:00:00", and 2 hours
    // "02:00:00".
    if (fields.day > 0) text += std::to_string(fields.day) + ".";
    return text + Write(fields, fields.fraction > 0 ? "HH:mm:ss.fffffff" : "HH:mm:ss");
}

}  // namespace stage
