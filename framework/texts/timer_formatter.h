// Formats the remaining time for countdowns: 01:02:05, or 3d 05:00.
#pragma once

#include <string>

#include "framework/texts/text_formatter.h"
#include "stage/core/clock.h"

namespace Foundation {

// Formats a time. The text has `PreferredUnitsAmount` units, beginning with the largest one that isn't 0. Short times
// get zeros in front: 00:00:05. With `UseSimpleFormat`, the days, hours, minutes and seconds are inserted into a text
// instead.
class TimerFormatter {
public:
    enum class TimeUnit { Seconds, Minutes, Hours, Days };

    bool UseSuffix = false;
    // With `UseSuffix`, uses the four delimiters below instead of the letters d, h, m and s. Times of 3 days or more
    // still use the letter "d".
    bool UseCustomSuffix = false;
    // Shortens the text: omits the hours if they are 0, and adds fewer zeros in front (see `MinUnitsAmount`).
    bool AutoTrim = false;
    // Writes hours without a leading zero: 5 instead of 05.
    bool HrsTrim = false;
    bool EditSuffixSize = false;
    std::string DelimiterDays, DelimiterHours, DelimiterMinutes, DelimiterSeconds;
    int PreferredUnitsAmount = 3;
    // With `AutoTrim`, the lowest number of units: five seconds are 05 with 1 unit, and 00:05 with 2. If this is 1,
    // times of 3 days or more show only the days.
    int MinUnitsAmount = 1;
    // Percent.
    int SuffixSize = 80;
    std::string DelimiterTime = ":";
    // The texts for `UseSimpleFormat`. {0} to {3} are replaced by days, hours, minutes and seconds.
    TextFormatter PrimaryTextFormater, SecondaryTextFormater;
    bool UseSimpleFormat = false;
    // Whether `SecondaryTextFormater` is used above `AboveHoursSepration` hours.
    bool UseSeperateFormats = false;
    float AboveHoursSepration = 0;
    int NumberOfDigitsPrimary = 1;
    int NumberOfDigitsSecondary = 1;
    std::string GeneralPrefixText, GeneralSuffixText;

    std::string FormatTime(double seconds) const;
    std::string GetFormatted(stage::Ticks time) const;

private:
    std::string GetSuffix(TimeUnit unit) const;
    std::string FormatSuffixSize(const std::string& suffix) const;
    std::string Units(stage::Ticks time) const;
    std::string ZerosInFront(int written, bool isOver) const;
    std::string SimpleText(stage::Ticks time) const;

    STAGE_DESCRIBE(TimerFormatter, (), UseSuffix, UseCustomSuffix, AutoTrim, HrsTrim, EditSuffixSize, DelimiterDays,
        DelimiterHours, DelimiterMinutes, DelimiterSeconds, PreferredUnitsAmount, MinUnitsAmount, SuffixSize,
        DelimiterTime, PrimaryTextFormater, SecondaryTextFormater, UseSimpleFormat, UseSeperateFormats,
        AboveHoursSepration, NumberOfDigitsPrimary, NumberOfDigitsSecondary, GeneralPrefixText, GeneralSuffixText)
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::TimerFormatter);
}
