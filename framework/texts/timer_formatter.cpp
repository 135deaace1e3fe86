/*
 * Turns a time into countdown text, either by filling a text with the numbers or by writing units
 * one after another. FormatTime converts seconds to ticks and GetFormatted picks the way, adding
 * the general prefix and suffix to both. Units writes from days down to seconds and stops at the
 * preferred amount; if it runs out of units first, ZerosInFront supplies the missing larger ones.
 * The settings are only read, so formatting doesn't change the object.
 */
#include "framework/texts/timer_formatter.h"

#include "stage/system/numbers.h"

namespace Foundation {

namespace {

// If there are at least this many days, the letter "d" is always shown.
constexpr std::int64_t ManyDays = 3;

struct Parts {
    // Fractions of a second are dropped, so 59.9 seconds count as 59. The larger units are taken
    // out of each smaller one: 90061 seconds are 1 day, 1 hour, 1 minute and 1 second.
    explicit Parts(stage::Ticks time) : seconds(std::chrono::duration_cast<std::chrono::seconds>(time).count()) {}

    std::int64_t seconds;
    std::int64_t Days() const { return seconds / 86400; }
    std::int64_t Hours() const { return seconds / 3600 % 24; }
    std::int64_t Minutes() const { return seconds / 60 % 60; }
    std::int64_t Seconds() const { return seconds % 60; }
};

std::string Digits(std::int64_t number, int least) {
    // The sign is set aside while padding, so that the zeros come after it: -5 with 2 digits is
    // "-05".
    std::string text = std::to_string(std::abs(number));
    if (text.size() < static_cast<std::size_t>(std::max(least, 0)))
        text.insert(0, static_cast<std::size_t>(least) - text.size(), '0');
    return number < 0 ? "-" + text : text;
}

}  // namespace

std::string TimerFormatter::FormatTime(double seconds) const {
    // Rounds to whole milliseconds first, with 10000 ticks each: 1.2344 seconds become 1234
    // milliseconds, or 12340000 ticks.
    return GetFormatted(stage::Ticks(stage::ToInteger<std::int64_t>(std::round(seconds * 1000) * 10000)));
}

std::string TimerFormatter::GetFormatted(stage::Ticks time) const {
    return GeneralPrefixText + (UseSimpleFormat ? SimpleText(time) : Units(time)) + GeneralSuffixText;
}

std::string TimerFormatter::SimpleText(stage::Ticks time) const {
    // Compares hours with their fraction, so a limit of 24 already selects the secondary text one
    // second after 24 hours. At exactly 24 hours the primary text is still used.
    const bool isSecondary =
        UseSeperateFormats && std::chrono::duration<double, std::ratio<3600>>(time).count() > AboveHoursSepration;
    const TextFormatter& text = isSecondary ? SecondaryTextFormater : PrimaryTextFormater;
    const int digits = isSecondary ? NumberOfDigitsSecondary : NumberOfDigitsPrimary;
    const Parts parts(time);
    return text.GetFormattedString({Digits(parts.Days(), digits), Digits(parts.Hours(), digits),
        Digits(parts.Minutes(), digits), Digits(parts.Seconds(), digits)});
}

std::string TimerFormatter::Units(stage::Ticks time) const {
    const Parts parts(time);
    std::string text;
    int written = 0;
    if (const std::int64_t days = parts.Days(); days >= 1) {
        text = std::to_string(days) + (days < ManyDays ? GetSuffix(TimeUnit::Days) : FormatSuffixSize("d"));
        if (PreferredUnitsAmount == 1) return text;
        text += ' ';
        if (AutoTrim && days >= ManyDays && MinUnitsAmount == 1) return text;
        written = 1;
    }

    // If a larger unit has been written, the smaller units are written even if they are 0.
    struct Unit {
        // `value` is what the unit shows, `total` is the whole time in that unit. At 3600 seconds
        // the minutes have value 0 but total 60, which is why they are written as 00 behind the
        // hour.
        std::int64_t value, total;
        TimeUnit unit;
        int digits;
    };
    const Unit units[] = {{parts.Hours(), parts.seconds / 3600, TimeUnit::Hours, HrsTrim ? 1 : 2},
        {parts.Minutes(), parts.seconds / 60, TimeUnit::Minutes, 2},
        {parts.Seconds(), parts.seconds, TimeUnit::Seconds, 2}};
    for (const Unit& unit : units) {
        if (unit.value <= 0 && unit.total < 1) continue;
        // Counted before the trimming check, so omitted hours still use up one of the preferred
        // units.
        ++written;
        // AutoTrim leaves out the hours if they are 0.
        const bool isTrimmed = AutoTrim && unit.value == 0 && unit.unit == TimeUnit::Hours;
        if (!isTrimmed) {
            text += Digits(unit.value, unit.digits) + GetSuffix(unit.unit);
            if (unit.unit != TimeUnit::Seconds && written != PreferredUnitsAmount) text += DelimiterTime;
        }
        if (written == PreferredUnitsAmount) return text;
    }
    return ZerosInFront(written, parts.seconds <= 0) + text;
}

// Adds the units that are larger than those in the text, from the smallest missing one up, each in
// front of the last. Without AutoTrim and with 3 preferred units, 125 seconds arrive as "02:05"
// with 2 written, and "00:" is put in front. `isOver` means that no time is left and nothing has
// been written, so the first zeros get no separator behind them.
std::string TimerFormatter::ZerosInFront(int written, bool isOver) const {
    const int wanted = AutoTrim ? MinUnitsAmount : PreferredUnitsAmount;
    const int last = AutoTrim ? MinUnitsAmount - 1 : isOver ? 0 : PreferredUnitsAmount - 1;
    std::string zeros;
    for (int i = 0; i < wanted - written; ++i) {
        // This relies on TimeUnit going from Seconds up to Days: with 2 units written, seconds and
        // minutes are there, and value 2 is Hours.
        const auto unit = static_cast<TimeUnit>(written + i);
        const bool isDays = unit == TimeUnit::Days;
        std::string separator;
        if (isOver) {
            if (i != last) separator = isDays ? " " : DelimiterTime;
            else if (isDays && i > 0) separator = " ";
        } else if (!(i == 0 && last == 0)) {
            if (isDays) separator = " ";
            else if (written > 0 || i == last) separator = DelimiterTime;
        }
        zeros.insert(0, (isDays ? "0" : "00") + GetSuffix(unit) + separator);
    }
    return zeros;
}

std::string TimerFormatter::GetSuffix(TimeUnit unit) const {
    // Returns before FormatSuffixSize, which would wrap even an empty suffix in size tags.
    if (!UseSuffix) return {};
    switch (unit) {
        case TimeUnit::Seconds: return FormatSuffixSize(UseCustomSuffix ? DelimiterSeconds : "s");
        case TimeUnit::Minutes: return FormatSuffixSize(UseCustomSuffix ? DelimiterMinutes : "m");
        case TimeUnit::Hours: return FormatSuffixSize(UseCustomSuffix ? DelimiterHours : "h");
        case TimeUnit::Days: return FormatSuffixSize(UseCustomSuffix ? DelimiterDays : "d");
    }
    // Reached for values beyond Days, which the cast in ZerosInFront produces if more than four
    // units are wanted.
    return {};
}

std::string TimerFormatter::FormatSuffixSize(const std::string& suffix) const {
    return EditSuffixSize ? "<size=" + std::to_string(SuffixSize) + "%>" + suffix + "</size>" : suffix;
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::TimerFormatter);
}
