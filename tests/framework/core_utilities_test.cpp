/*
 * Checks the small helpers of the framework with fixed inputs and exact results, mostly at the
 * edges: the last moment of a period, equal items in a sorted list, the ends of the integer range,
 * the short months of the calendar. The tests share no data of their own, so each can be read and
 * changed alone. Several results are kept in stored or displayed form, such as the JSON of a map
 * or the first numbers of a seeded generator, and a change there affects more than the test.
 */
#include "framework/core/array2d.h"
#include "framework/core/engine_serializer.h"
#include "framework/core/flag_enum_adapter.h"
#include "framework/core/system_random.h"
#include "framework/core/time_utils.h"
#include "framework/core/utilities.h"
#include "framework/texts/player_texts.h"
#include "stage/core/json.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

using namespace std::chrono_literals;
using std::chrono::year;

constexpr std::int64_t Hour = 3'600'000;

class UtilitiesTest : public ClientTest {};

TEST_F(UtilitiesTest, RecurringPeriodsOpenAndClose) {
    // The cases below are compared to the millisecond, so the clock must stand still between this
    // line and the last status.
    const std::int64_t now = TimeUtils::GenerateRelativeTimestamp();
    EXPECT_EQ(TimeUtils::GenerateRelativeTimestamp(1, 0, 0), now + Hour);
    struct Case {
        const char* what;
        Recurrence window;
        RecurrenceState state;
        stage::Ticks time;
    };
    const std::int64_t far = now + 1000 * Hour;
    for (const Case& c :
        {
            Case{"ended just now", {now - Hour, now}, RecurrenceState::Expired, 0s},
            Case{"not yet open", {now + 90'000, far}, RecurrenceState::NotStarted, 90s},
            Case{"open", {now - Hour, now + Hour}, RecurrenceState::Active, 1h},
            Case{"between two periods", {now - Hour * 51 / 2, far, Hour, 24 * Hour}, RecurrenceState::Pending, 1350min},
            Case{"second period", {now - Hour * 97 / 4, far, Hour, 24 * Hour}, RecurrenceState::Active, 45min},
            Case{"last moment of a period", {now - 25 * Hour, far, Hour, 24 * Hour}, RecurrenceState::Active, 0s},
            Case{"cycles without length", {now - Hour, now + Hour, Hour, 0}, RecurrenceState::Active, 1h},
        }) {
        // A window has a start, an end, the length of a period and the distance between two
        // starts. With a start 25.5 h ago, periods of 1 h and a distance of 24 h, the second
        // period ended 0.5 h ago and the third begins in 48 - 25.5 = 22.5 h, or 1350 minutes. The
        // end of the window is already outside, but the end of a period still counts as open.
        const RecurrenceStatus status = c.window.GetRecurrenceStatus();
        EXPECT_EQ(status.State, c.state) << c.what;
        EXPECT_EQ(status.Time, c.time) << c.what;
    }
}

struct Purse {
    SerializableDictionary<std::string, int> Coins;
    STAGE_DESCRIBE(Purse, (), Coins)
};

TEST_F(UtilitiesTest, MapsAreSerializedAsTwoLists) {
    Purse purse;
    // Adds `b` before `a` to show that the lists keep the order of insertion instead of sorting
    // the keys.
    purse.Coins["b"] = 1;
    purse.Coins["a"] = 2;
    std::string json;
    ASSERT_TRUE(EngineSerializer::TryEncodeJson(purse, json));
    EXPECT_EQ(json, R"({"Coins":{"keys":["b","a"],"values":[1,2]}})");
    Purse copy;
    ASSERT_TRUE(EngineSerializer::TryDecodeJson(json, copy));
    EXPECT_EQ(copy.Coins["a"], 2);

    // Empties the list of errors, so that the loop can count exactly one for each wrong text: no
    // text, an unfinished object, lists of different lengths and a key that occurs twice.
    TakeErrors();
    for (const char* wrong :
        {"", "{", R"({"Coins":{"keys":["a","b"],"values":[1]}})", R"({"Coins":{"keys":["a","a"],"values":[1,2]}})"}) {
        EXPECT_FALSE(EngineSerializer::TryDecodeJson(wrong, copy)) << wrong;
        EXPECT_EQ(TakeErrors().size(), 1u) << wrong;
    }
    EXPECT_EQ(copy.Coins.Size(), 2u) << "a failed decode must keep the old values";
    EXPECT_EQ(EngineSerializer::AsciiPreview(std::string("A\n\0\xFF", 4), 96), "A\\n..");
}

enum class Light { Off = 0, Red = 8, Green = 32 };
BOOST_DESCRIBE_ENUM(Light, Off, Red, Green)

TEST_F(UtilitiesTest, FlagsCanBeCombined) {
    FlagEnumAdapter<Light> lights(Light::Red);
    lights.SetFlags(Light::Green);
    // The number behind the names is the sum of the flags, 8 + 32 = 40. Off has no bits, so it
    // never counts as set.
    EXPECT_EQ(lights.ToString(), "Red, Green'40");
    EXPECT_TRUE(lights.IsSetAnyOf(Light::Red));
    EXPECT_FALSE(lights.Equals(Light::Red));
    EXPECT_FALSE(lights.IsSetAnyOf(Light::Off));
    lights.SetFlags(Light::Green, true);
    lights.ResetFlags(Light::Red);
    EXPECT_EQ(lights.Value(), Light::Green);
}

TEST_F(UtilitiesTest, FormatsOrdinalsAndInsertsSorted) {
    for (const auto& [number, text] :
        std::map<int, std::string>{{1, "1st"}, {2, "2nd"}, {3, "3rd"}, {4, "4th"}, {11, "11th"}, {12, "12th"},
            {13, "13th"}, {21, "21st"}, {22, "22nd"}, {23, "23rd"}, {111, "111th"}, {0, "0th"}, {-1, "-1st"}})
        EXPECT_EQ(DisplayWithSuffix(number), text);
    EXPECT_EQ(PositivePow(2, 10), 1024);
    EXPECT_EQ(PositivePow(-3, 2), -3);
    EXPECT_EQ(PositivePow(5, -2), 1);

    for (const auto& [item, place] : std::map<int, std::size_t>{{6, 3}, {5, 3}, {0, 0}, {1, 0}, {4, 2}, {3, 1}}) {
        std::vector<int> list{1, 3, 5};
        // An item goes in front of an equal one, as 3 gets place 1, except at the end of the list,
        // where 5 is appended at place 3.
        EXPECT_EQ(AddSorted(list, item), place) << item;
    }
}

TEST_F(UtilitiesTest, SeededRandomNumbersNeverChange) {
    // These random numbers must never change: the scenery beside a saga's road depends on them.
    SystemRandom zero(0), answer(42);
    EXPECT_EQ(zero.Range(0, std::numeric_limits<std::int32_t>::max()), 1559595546);
    EXPECT_EQ(answer.Range(0, std::numeric_limits<std::int32_t>::max()), 1434747710);
    EXPECT_EQ(answer.Range(4, 4), 4);
    for (int i = 0; i < 1000; ++i) {
        // The distance between these limits is 4294967295, which doesn't fit into an int, so the
        // range has to be calculated in a wider type. The upper limit itself is never drawn.
        const int wide = answer.Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
        EXPECT_LT(wide, std::numeric_limits<int>::max());
        const int narrow = answer.Range(-2, 3);
        EXPECT_TRUE(narrow >= -2 && narrow < 3);
    }
    EXPECT_THROW(answer.Range(3, 2), std::invalid_argument);
}

TEST_F(UtilitiesTest, FormatsGuestNamesAndDateSpans) {
    EXPECT_EQ(NameUtils::FormatGuestName(8, "Guest123456789"), "Guest..6789");
    EXPECT_EQ(NameUtils::FormatGuestName(20, "Guest123456789"), "Guest123456789");
    // The ten characters stay although the limit is 5, so the limit isn't a cap on the length of
    // the whole name.
    EXPECT_EQ(NameUtils::FormatGuestName(5, "Guest12345"), "Guest12345");
    EXPECT_TRUE(NameUtils::IsGuestName("guest42"));
    EXPECT_FALSE(NameUtils::IsGuestName("Gus"));
    EXPECT_TRUE(CountryUtils::IsUserFromUSA("us"));
    EXPECT_FALSE(CountryUtils::IsValidCountryCode(" "));

    const auto day = [](int y, unsigned m, unsigned d) {
        return stage::UtcTime(std::chrono::sys_days(year(y) / int(m) / int(d)));
    };
    using Span = DateTimeSpan;
    // One month after 31 January is cut to 28 February, and one more day leads to 1 March. In the
    // next line the later date comes first; the order of the arguments doesn't matter.
    EXPECT_EQ(Span::CompareDates(day(2023, 1, 31), day(2023, 3, 1)), (Span{0, 1, 1}));
    EXPECT_EQ(Span::CompareDates(day(2023, 3, 15) + 9h, day(2022, 3, 15) + 10h), (Span{0, 11, 27, 23}));
    EXPECT_EQ(Span::CompareDates(day(2024, 2, 29), day(2024, 2, 29)), Span{});
    // Thirteen months after 29 February 2024 is 29 March 2025, twelve hours past the second date.
    // Days and hours are then reported as zero.
    EXPECT_EQ(Span::CompareDates(day(2024, 2, 29), day(2025, 3, 28) + 12h), (Span{1, 1}))
        << "no part of a span is negative";
}

TEST_F(UtilitiesTest, GridsReadRowByRow) {
    Array2DBool grid;
    grid.cells[2].row = {1, 1, 1, 1, 1};
    const auto cells = grid.GetCells();
    ASSERT_EQ(cells.size(), 25u);
    // The third row covers the places 2 * 5 = 10 to 14 of the flat list.
    EXPECT_EQ(std::count(cells.begin() + 10, cells.begin() + 15, 1), 5);
    EXPECT_EQ(std::count(cells.begin(), cells.end(), 1), 5);
    EXPECT_TRUE(stage::FromJsonText(R"({"cells": [{"row": [true, false, 1, 0, true]}]})", grid));
    EXPECT_EQ(grid.cells[0].row, (std::vector<std::uint8_t>{1, 0, 1, 0, 1}));
    grid.gridSize = {6, 5};
    EXPECT_THROW(grid.GetCells(), std::out_of_range);
}

}  // namespace
}  // namespace Foundation
