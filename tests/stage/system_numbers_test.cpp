/*
 * Checks rounding, conversion and overflow of numbers, and the random generator that belongs to a
 * stage. The number functions are called directly and must give a defined result even where plain
 * C++ would not. The random tests start a stage of their own, since its options decide whether a
 * seed is used.
 */
#include "stage/system/numbers.h"

#include <set>

#include <gtest/gtest.h>

#include "stage/core/stage.h"
#include "stage/system/random.h"

namespace {

using namespace stage;

TEST(Numbers, HalvesRoundToEvenNumbers) {
    // 0.49999999999999994 would become 1 if 0.5 were added before cutting off, since that sum is
    // rounded up to 1. 4503599627370495.5 lies just below 2^52, above which doubles have no
    // fractions. 1e300 fits into no integer type.
    const struct {
        double value, rounded;
    } cases[] = {{0.5, 0}, {1.5, 2}, {2.5, 2}, {-2.5, -2}, {-3.5, -4}, {2.4999999, 2}, {2.5000001, 3},
        {0.49999999999999994, 0}, {4503599627370495.5, 4503599627370496}, {1e300, 1e300}};
    for (const auto& c : cases) EXPECT_EQ(RoundHalfToEven(c.value), c.rounded) << c.value;
}

TEST(Numbers, IntegersClampAndWrap) {
    constexpr auto maxInt = std::numeric_limits<std::int32_t>::max();
    constexpr auto minInt = std::numeric_limits<std::int32_t>::min();
    constexpr auto maxLong = std::numeric_limits<std::int64_t>::max();
    // Fractions are cut off towards zero. Values outside the range give the nearest limit, and NaN
    // gives 0.
    EXPECT_EQ(ToInteger<std::int32_t>(-1.9), -1);
    EXPECT_EQ(ToInteger<std::int32_t>(2147483647.5), maxInt);
    EXPECT_EQ(ToInteger<std::int32_t>(-1e20), minInt);
    // As a double, this number is rounded up to 2^63, one more than the type can hold.
    EXPECT_EQ(ToInteger<std::int64_t>(9223372036854775807.0), maxLong);
    EXPECT_EQ(ToInteger<std::int64_t>(std::numeric_limits<double>::infinity()), maxLong);
    EXPECT_EQ(ToInteger<std::uint8_t>(-3), 0);
    EXPECT_EQ(ToInteger<std::int32_t>(std::nan("")), 0);

    EXPECT_EQ(WrappingAdd(maxInt, 1), minInt);
    EXPECT_EQ(WrappingSubtract(minInt, 1), maxInt);
    // Twice the maximum is 2^64 - 2, and its lower 64 bits mean -2.
    EXPECT_EQ(WrappingMultiply(maxLong, 2), -2);
}

TEST(Random, RangesStayWithinTheirLimits) {
    Stage run({.drivenClocks = true});
    auto& random = run.Get<Random>();
    std::set<int> drawn;
    for (int i = 0; i < 1000; ++i) {
        // The limits may come in either order. For integers, the greater one is excluded, so 3 is
        // never drawn. A thousand draws make it practically certain that each of the four others
        // appears.
        drawn.insert(random.Range(3, -1));
        const float value = random.Range(1.35f, 0.75f);
        ASSERT_GE(value, 0.75f);
        ASSERT_LE(value, 1.35f);
    }
    EXPECT_EQ(drawn, (std::set{-1, 0, 1, 2}));
    EXPECT_EQ(random.Range(4, 4), 4);
    EXPECT_EQ(random.Range(0.5f, 0.5f), 0.5f);
    // The distance between these limits does not fit into an int. The results are not checked, as
    // any int would be allowed.
    for (int i = 0; i < 100; ++i) random.Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
}

TEST(Random, SeedRepeatsOnlyWithDrivenClocks) {
    // Starts a new stage each time, so that the generator begins again with its seed.
    const auto draw = [](StageOptions options) {
        Stage run(options);
        auto& random = run.Get<Random>();
        return std::pair(random.NewGuid(), random.Range(0, 1'000'000'000));
    };
    const auto first = draw({.drivenClocks = true, .seed = 5});
    EXPECT_EQ(first, draw({.drivenClocks = true, .seed = 5}));
    EXPECT_NE(first.first, draw({.drivenClocks = true, .seed = 6}).first);
    // Without driven clocks, the same seed must not repeat the values.
    const auto free = draw({.seed = 5});
    EXPECT_NE(free, draw({.seed = 5}));
    EXPECT_TRUE(IsGuid(free.first)) << free.first;
    EXPECT_EQ(free.first.find_first_of("ABCDEF"), std::string::npos);
}

// The hyphens can be left out altogether, and capitals are allowed. Braces or parentheses must
// come as a matching pair. A missing digit, a letter after f or another separator is refused.
TEST(Random, GuidsAreRecognised) {
    for (const char* good : {"0f8fad5b-d9cb-469f-a165-70867728950e", "0F8FAD5BD9CB469FA16570867728950E",
             "{0f8fad5b-d9cb-469f-a165-70867728950e}", "(0f8fad5b-d9cb-469f-a165-70867728950e)"})
        EXPECT_TRUE(IsGuid(good)) << good;
    for (const char* bad : {"", "{}", "0f8fad5b-d9cb-469f-a165-70867728950", "0f8fad5b-d9cb-469f-a165-70867728950g",
             "0f8fad5b-d9cb-469f-a165_70867728950e", "{0f8fad5b-d9cb-469f-a165-70867728950e)"})
        EXPECT_FALSE(IsGuid(bad)) << bad;
}

}  // namespace
