/*
 * Checks how values are put into patterns, and how dates are written, read and moved to local
 * time. Format replaces numbered placeholders, whose optional part after the colon selects the
 * form of a number, duration or date. The tests for dates write a time and read it back, and
 * compare other spellings of the same moment with it.
 */
#include "stage/system/format.h"

#include <cstdlib>
#include <limits>
#include <optional>
#include <string>

#include <gtest/gtest.h>

#include "stage/system/dates.h"

namespace {

using namespace stage;
using namespace std::chrono_literals;

TEST(Format, FormatsValuesByTheirPattern) {
    const struct {
        // The first colon ends the number of the placeholder, and later ones belong to the form,
        // as in "{0:H:mm}". "#" shows a digit only if there is one, so zero disappears with "#,#"
        // but not with "#,##0".
        const char* pattern;
        // The type matters: -1 has eight hexadecimal digits because it is a 32-bit int, and 0.1f
        // must not show the digits that a conversion to double would reveal.
        FormatValue value;
        // Halves are rounded away from zero as they are written in decimal: 2.675 gives 2.68,
        // although the stored double is slightly smaller. A result that is rounded to zero loses
        // its minus sign.
        const char* text;
    } cases[] = {
        {"{0}", true, "True"},
        {"{0}", false, "False"},
        {"{0}", nullptr, ""},
        {"{0}", "text", "text"},
        {"{0}", 'c', "c"},
        {"{0}", std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {"{0}", std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},

        {"{0:00}", 5, "05"},
        {"{0:00}", -5, "-05"},
        {"{0:00}", 123, "123"},
        {"{0:D2}", 7, "07"},
        {"{0:D}", 7, "7"},
        {"0x{0:X8}", 0xBEEFu, "0x0000BEEF"},
        {"{0:X8}", -1, "FFFFFFFF"},
        {"{0:x}", std::uint8_t{255}, "ff"},

        {"{0}", 0.1f, "0.1"},
        {"{0}", 0.1, "0.1"},
        {"{0}", 16777216.0f, "16777216"},
        {"{0}", 1e15, "1E+15"},
        {"{0}", 1.5e-7, "1.5E-07"},
        {"{0}", -0.0, "0"},
        {"{0}", std::numeric_limits<float>::quiet_NaN(), "NaN"},
        {"{0:F2}", -std::numeric_limits<double>::infinity(), "-Infinity"},
        {"{0:F2}", 2.675, "2.68"},
        {"{0:F2}", 0.125f, "0.13"},
        {"{0:F2}", -0.001, "0.00"},
        {"{0:F1}", 9.96, "10.0"},
        {"{0:F0}", 0.5, "1"},
        {"{0:F}", 3, "3.00"},
        {"{0:N0}", 1234567, "1,234,567"},

        {"{0:#,#}", 1234567, "1,234,567"},
        {"{0:#,#}", 123, "123"},
        {"{0:#,#}", 0, ""},
        {"{0:#,##0}", 0, "0"},
        {"{0:$0.00}", 1234 / 100.0f, "$12.34"},
        {"{0:$0.00}", 5 / 100.0f, "$0.05"},
        {"{0:$00.00}", 500 / 100.0f, "$05.00"},
        {"{0:$0.00}", -1.5, "-$1.50"},
        {"{0:0.##}", 1.5, "1.5"},
        {"{0:0.##}", 1.996, "2"},

        {R"({0:dd\.hh\:mm\:ss})", 26h + 3min + 4s, "01.02:03:04"},
        {"{0}", 90s, "00:01:30"},
        {"{0}", -(24h + 500ms), "-1.00:00:00.5000000"},
        {"{0:o}", std::chrono::sys_days{2026y / 1 / 31} + 8h + 5min + 9s, "2026-01-31T08:05:09.0000000Z"},
        {"{0}", std::chrono::sys_days{2026y / 1 / 31} + 8h, "01/31/2026 08:00:00"},
        {"{0:hh:mm:ss}", std::chrono::sys_days{2026y / 1 / 31} + 13h, "01:00:00"},
        {"{0:H:mm}", std::chrono::sys_days{2026y / 1 / 31} + 8h, "8:00"},
    };
    for (const auto& c : cases) EXPECT_EQ(Format(c.pattern, c.value), c.text) << c.pattern;
}

TEST(Format, KeepsPlaceholdersWithoutValues) {
    EXPECT_EQ(Format("{1} of {0}, {1}", 2, "one"), "one of 2, one");
    EXPECT_EQ(Format("{0} of {1}", 2), "2 of {1}");
    // "{{" and "}}" stand for single braces, so the first three braces are an escaped one and the
    // start of the placeholder.
    EXPECT_EQ(Format("{{{0}}} {{}}", 2), "{2} {}");
    // An index that is too large for any integer type, and everything else that is no placeholder,
    // stays in the text as it is.
    EXPECT_EQ(Format("{99999999999999999999} {x} {} } {0", 2), "{99999999999999999999} {x} {} } {0");
    EXPECT_EQ(Format("{0}", "{0}"), "{0}") << "a value is never read as a pattern";
}

TEST(Dates, CanBeParsedAgain) {
    const UtcTime time = std::chrono::sys_days{2024y / 2 / 29} + 23h + 59min + 58s + 123ms;
    EXPECT_EQ(ParseIsoText(IsoText(time)), time);
    // 01:59:58 two hours ahead of UTC is 23:59:58 on the day before. In the next line, a missing
    // zone counts as UTC.
    EXPECT_EQ(ParseIsoText("2024-03-01T01:59:58.123+02:00"), time);
    EXPECT_EQ(ParseIsoText("2024-02-29T23:59:58.123"), time);
    // The pattern has no milliseconds, so they are missing from the result.
    EXPECT_EQ(ParseDate("29.02.2024 23-59-58", "dd.MM.yyyy HH-mm-ss"), time - 123ms);
    for (const char* bad :
        {"", "2023-02-29T00:00:00Z", "2024-02-29T24:00:00Z", "2024-02-29T00:00:00+2", "2024-02-29", "tomorrow"})
        EXPECT_FALSE(ParseIsoText(bad)) << bad;
    // Text that is left over after the pattern makes the date invalid.
    EXPECT_FALSE(ParseDate("29.02.2024 23-59-58_logs", "dd.MM.yyyy HH-mm-ss"));

    EXPECT_EQ(TicksSinceYearOne(YearOne), 0);
    // A tick is 100 nanoseconds. From year 1 to 1970 there are 719,162 days with 864,000,000,000
    // ticks each.
    EXPECT_EQ(TicksSinceYearOne(UtcTime{}), 621'355'968'000'000'000);
    EXPECT_EQ(IsoText(YearOne), "0001-01-01T00:00:00.0000000Z");
}

TEST(Dates, FollowTheCurrentTimeZone) {
    // The value is copied into a string, because setenv may invalidate what getenv returned.
    const std::optional<std::string> before = std::getenv("TZ") ? std::optional(std::getenv("TZ")) : std::nullopt;
    // The sign in TZ is reversed: "JST-9" is nine hours ahead of UTC, and "EST5" is five hours
    // behind.
    for (const auto& [zone, offset] : {std::pair("JST-9", 9h), std::pair("EST5", -5h)}) {
        ::setenv("TZ", zone, 1);
        EXPECT_EQ(ToLocalTime(UtcTime{}).time_since_epoch(), offset) << zone;
    }
    // The variable belongs to the whole process, so later tests would otherwise run in the wrong
    // zone.
    before ? ::setenv("TZ", before->c_str(), 1) : ::unsetenv("TZ");
}

}  // namespace
