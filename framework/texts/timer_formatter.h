// Remaining time as countdowns show it: 01:02:05, or 3d 05:00.
#pragma once

#include <string>

#include "framework/texts/text_formatter.h"
#include "stage/core/clock.h"

namespace Foundation {

// Writes from the largest unit that is not zero, as many units as wanted, with zeros in front where there are fewer.
// The simple format hands the four numbers to a text instead.
class TimerFormatter {
public:
    enum class TimeUnit { Seconds, Minutes, Hours, Days };

    bool UseSuffix = false;
    // The delimiter of each unit in place of its letter.
    bool UseCustomSuffix = false;
    // Leaves zeros out, down to the least number of units.
    bool AutoTrim = false;
    // 5 instead of 05.
    bool HrsTrim = false;
    bool EditSuffixSize = false;
    std::string DelimiterDays, DelimiterHours, DelimiterMinutes, DelimiterSeconds;
    int PreferredUnitsAmount = 3;
    int MinUnitsAmount = 1;
    // Percent.
    int SuffixSize = 80;
    std::string DelimiterTime = ":";
    // {0} to {3}: days, hours, minutes, seconds.
    TextFormatter PrimaryTextFormater, SecondaryTextFormater;
    bool UseSimpleFormat = false;
    // The secondary text from this many hours on.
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
