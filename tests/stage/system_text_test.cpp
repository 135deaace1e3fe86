/*
 * Checks the text, regex, digest and gzip helpers with small fixed inputs whose expected results
 * stand beside them. The tests share no state and need no stage. Strings are UTF-8, but positions
 * and lengths count UTF-16 units, so an index here is not a byte offset. The gzip test runs a
 * table of inputs against one limit for the unpacked size.
 */
#include "stage/system/text.h"

#include <stdexcept>

#include <gtest/gtest.h>

#include "stage/system/digest.h"
#include "stage/system/gzip.h"
#include "stage/system/regex.h"
#include "tests/zip.h"

namespace {

using namespace stage;

TEST(Text, LengthsCountSixteenBitUnits) {
    const std::string name = "Zoë🎉x";
    EXPECT_EQ(TextLength(name), 6u);
    EXPECT_EQ(TextPart(name, 0, 3), "Zoë");
    // The units are Z, o, ë, two for the emoji, and x. Four units would end inside the emoji, so
    // the part stops after three.
    EXPECT_EQ(TextPart(name, 0, 4), "Zoë") << "an emoji must not be cut in half";
    EXPECT_EQ(TextPart(name, 2, 3), "ë🎉");
    // The flag is two code points of two units each. Seven units end inside its second half, so
    // the whole flag is left out.
    EXPECT_EQ(TextPart("Ann 🇩🇪", 0, 7), "Ann ") << "a flag must not be cut in half";
    EXPECT_EQ(TextPart("Thi\u0323", 0, 3), "Th") << "a letter must not lose its accent";
    // Unit 4 is the second half of the emoji, so the part begins at the next character.
    EXPECT_EQ(TextPart(name, 4), "x");
    EXPECT_EQ(TextPart(name, 9), "");
    EXPECT_EQ(TextLength("a\xff\xc3"), 3u) << "broken bytes count as characters, and nothing is read beyond the end";
}

TEST(Text, LettersOfEveryAlphabetChangeCase) {
    EXPECT_EQ(ToLower("ÄÖ ЖИЗНЬ I"), "äö жизнь i");
    EXPECT_EQ(ToUpper("zoë straße жизнь"), "ZOË STRAßE ЖИЗНЬ");
    EXPECT_EQ(Trim(" \t\u00A0 Zoë  B\u3000\n"), "Zoë  B");
    EXPECT_EQ(Trim(" \n"), "");
    // The emoji takes two units, so Ë is at 6. The ë at 4 doesn't match, because a space follows
    // it.
    EXPECT_EQ(FindIgnoringCase("🎉Zoë Ëmma", "ëM"), 6u);
    EXPECT_EQ(FindIgnoringCase("Zoë", "x"), std::nullopt);
    for (const auto& [name, typed] : {std::pair("Nguyễn", "nguye\u0302\u0303n"), {"Zoe\u0308", "ZOË"},
             {"Γιάννης", "ΓΙΆΝΝΗΣ"}, {"İlker Işık", "ılker ışık"}, {"علی\u200Cرضا", "علیرضا"}, {"Nguyễn", "nguyê"},
             {"Zoë", "Zoe"}, {"김민수", "기"}})
        EXPECT_EQ(FindIgnoringCase(name, typed), 0u) << typed;
    EXPECT_EQ(FindCountry("us"), "US");
    EXPECT_EQ(FindCountry("en-US"), "US");
    EXPECT_EQ(FindCountry("ZZ"), std::nullopt);
    EXPECT_EQ(FindCountry(""), std::nullopt);
}

TEST(Text, RegexFindsAndReplaces) {
    // Replace numbers with placeholders such as {0}, except inside size and colour tags.
    const Regex numbers(R"((?<!<(size=|(color=)?#[a-zA-Z0-9]{0,6}))\d+(,\d+)?(?!%?>))");
    int index = 0;
    const auto place = [&](const Regex::Match&) { return "{" + std::to_string(index++) + "}"; };
    // In 80%, the lookbehind refuses the 8, and the lookahead keeps the 0 from matching alone.
    EXPECT_EQ(numbers.Replace("Gewinne 1,500 Münzen 🎉 in 3 <size=80%>Runden", place),
        "Gewinne {0} Münzen 🎉 in {1} <size=80%>Runden");
    EXPECT_EQ(Regex("<[^>]*>").Replace("<b>a</b>$1", ""), "a$1");
    EXPECT_EQ(
        Regex(R"((\w+)@(\w+)?)").Replace("me@home", [](const auto& m) { return m[2] + m[1] + m[0]; }), "homememe@home");
    EXPECT_TRUE(Regex("^https?://").Matches("https://x"));
    EXPECT_FALSE(Regex("^https?://").Matches("see https://x"));
    EXPECT_THROW(Regex("(open"), std::invalid_argument);

    // Nested stars can cost a backtracking search exponential time when the b is missing. Nothing
    // matches, so the text comes back unchanged.
    const std::string hostile = std::string(100'000, 'a');
    EXPECT_EQ(Regex("(a*)*b").Replace(hostile, "x"), hostile) << "a hostile text must not hang the search";
}

TEST(Digest, MatchesTheStandardValue) { EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72"); }

TEST(Gzip, ReportsDamagedAndTooLargeData) {
    const std::string hello = Zip("hello");
    std::string damaged = hello;
    // A gzip stream ends with four bytes of checksum and four of length, so the sixth byte from
    // the end belongs to the checksum.
    damaged[damaged.size() - 6] ^= 1;
    constexpr std::size_t limit = 100'000;
    const std::string full = Zip(std::string(limit, 'x')), bomb = Zip(std::string(limit + 1, 'x'));
    const struct {
        const char* what;
        std::string bytes;
        GzipAnswer answer;
        std::size_t size;
    } cases[] = {
        {"nothing", "", GzipAnswer::Damaged, 0},
        {"one byte of the mark", "\x1f", GzipAnswer::NotCompressed, 0},
        {"plain bytes", "hello", GzipAnswer::NotCompressed, 0},
        {"packed", hello, GzipAnswer::Unpacked, 5},
        {"packed nothing", Zip(""), GzipAnswer::Unpacked, 0},
        {"two streams and junk", hello + hello + "junk", GzipAnswer::Unpacked, 10},
        {"cut off", hello.substr(0, hello.size() - 1), GzipAnswer::Damaged, 0},
        {"wrong checksum", damaged, GzipAnswer::Damaged, 0},
        {"exactly the limit", full, GzipAnswer::Unpacked, limit},
        {"one byte more", bomb, GzipAnswer::TooLarge, 0},
    };
    for (const auto& c : cases) {
        const Unzipped result = Unzip(c.bytes, limit);
        EXPECT_EQ(result.answer, c.answer) << c.what;
        // Failed answers must come without content, even if some bytes were unpacked before the
        // failure.
        EXPECT_EQ(result.content.size(), c.size) << c.what;
    }
}

}  // namespace
