/*
 * Checks the texts that players see: countdowns, placeholders, abbreviated amounts, names and
 * translations, along with the queue that spaces out callbacks. Most tests walk through a table of
 * inputs and expected strings. The language tests go through `Choose`, which stores a preference,
 * asks for the language twice and lets time pass until both requests are answered.
 */
#include "framework/assets/asset_folder_service.h"
#include "framework/core/delayed_callback_queue.h"
#include "framework/texts/currency_utils.h"
#include "framework/texts/localization_service.h"
#include "framework/texts/player_texts.h"
#include "framework/texts/timer_formatter.h"
#include "stage/system/preferences.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

class TextsTest : public ClientTest {};

TEST_F(TextsTest, CountdownsFollowTheirFormat) {
    // Each formatter changes only the options it is named after; `plain` keeps the defaults.
    TimerFormatter plain, letters, one, trimmed, hours, sized, simple;
    letters.UseSuffix = true;
    one.PreferredUnitsAmount = 1;
    one.UseSuffix = true;
    trimmed.AutoTrim = true;
    hours.HrsTrim = true;
    sized.UseSuffix = sized.EditSuffixSize = true;
    sized.PreferredUnitsAmount = 1;
    simple.UseSimpleFormat = simple.UseSeperateFormats = true;
    simple.PrimaryTextFormater.FormattedText = "{1}:{2}:{3}";
    simple.SecondaryTextFormater.FormattedText = "{0} days";
    simple.NumberOfDigitsPrimary = 2;
    // From 24 hours on, the secondary text is used: 30 hours are shown as "1 days", since only
    // whole days count. The prefix and suffix surround both texts.
    simple.AboveHoursSepration = 24;
    simple.GeneralPrefixText = "<";
    simple.GeneralSuffixText = ">";

    struct Case {
        const TimerFormatter& formatter;
        double seconds;
        const char* text;
    };
    // 90061 s are 1 day, 1 hour, 1 minute and 1 second. Once there are days, the seconds are
    // dropped. Negative times and fractions below a second show as zero.
    for (const Case& c : {
             Case{plain, 3725, "01:02:05"},
             Case{plain, 125, "00:02:05"},
             Case{plain, 45, "00:00:45"},
             Case{plain, 0, "00:00:00"},
             Case{plain, 0.4, "00:00:00"},
             Case{plain, -5, "00:00:00"},
             Case{plain, 90061, "1 01:01"},
             Case{plain, 3 * 86400 + 5 * 3600, "3d 05:00"},
             Case{letters, 90061, "1d 01h:01m"},
             Case{letters, 45, "00h:00m:45s"},
             Case{one, 2 * 86400 + 5 * 3600, "2d"},
             Case{trimmed, 3 * 86400, "3d "},
             Case{trimmed, 0, "00"},
             Case{hours, 5 * 3600 + 65, "5:01:05"},
             Case{sized, 45, "45<size=80%>s</size>"},
             Case{simple, 3725, "<01:02:05>"},
             Case{simple, 30 * 3600, "<1 days>"},
         }) {
        EXPECT_EQ(c.formatter.FormatTime(c.seconds), c.text) << c.seconds;
    }
}

TEST_F(TextsTest, MissingValuesKeepTheirPlaceholders) {
    // Only {0} has a value. The last number doesn't fit into 32 bits and must be left as it stands
    // instead of failing.
    EXPECT_EQ(TextFormatter("{0} of {1}, {99999999999}").GetFormattedString({3}), "3 of {1}, {99999999999}");
    EXPECT_EQ(TextFormatter("{0} of {1}").GetFormattedString({}), "{0} of {1}");
    // The base replaces the scheme and host but keeps the path and its placeholder. A base without
    // a scheme gets https, and joining must not double the slash.
    EXPECT_EQ(TextFormatter("http://old.example/a/{0}.png").WithBaseUrl("cdn.example").ToString(),
        "https://cdn.example/a/{0}.png");
    EXPECT_EQ(TextFormatter("/a/b").WithBaseUrl("http://cdn/x/").ToString(), "http://cdn/x/a/b");
}

TEST_F(TextsTest, LargeAmountsAreAbbreviated) {
    constexpr std::int64_t limit = 10'000;
    CurrencyUtils::Format up;
    up.roundMode = CurrencyUtils::Format::RoundMode::Ceil;
    // Amounts below the limit are written in full. Thousands keep one decimal and larger units
    // two, so 1,550 becomes 1.5K or, rounded up, 1.6K. Rounding up doesn't change the unit:
    // 999,999 gives 1000K. Very small remainders are ignored, so 1,000,100 stays 1M. Negative
    // amounts are rounded by their size, away from zero, and the smallest 64-bit number has no
    // positive counterpart to convert it to.
    const struct {
        std::int64_t value, limit;
        const char *down, *up;
    } cases[] = {
        {999, 0, "999", "999"},
        {1'550, 0, "1.5K", "1.6K"},
        {1'999, 0, "1.9K", "2K"},
        {9'999, limit, "9999", "9999"},
        {10'000, limit, "10K", "10K"},
        {999'999, limit, "999.9K", "1000K"},
        {-2'000, 0, "-2K", "-2K"},
        {1'001'000, limit, "1M", "1.01M"},
        {1'050'000, limit, "1.05M", "1.05M"},
        {1'000'100, limit, "1M", "1M"},
        {12'345'678'901, limit, "12.34B", "12.35B"},
        {std::numeric_limits<std::int64_t>::min(), limit, "-9223.37Q", "-9223.38Q"},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(CurrencyUtils::FormatCurrencyDefault(row.value, row.limit), row.down);
        EXPECT_EQ(CurrencyUtils::FormatCurrencyDefault(row.value, row.limit, up), row.up);
    }
    // The factor fixes the unit: 12,345,678,901 times 0.000001 is 12345.678901, cut to two
    // decimals.
    EXPECT_EQ(CurrencyUtils::FormatCurrency(12'345'678'901, limit, 0.000001), "12345.67M");
    EXPECT_EQ(CurrencyUtils::FormatCurrency(999'999, limit, 0.000001), "999999")
        << "less than one unit is written in full";
    TakeErrors();
    // 0.002 matches no unit, so it is reported as an error and the amount is abbreviated as usual.
    EXPECT_EQ(CurrencyUtils::FormatCurrency(12'345, 1'000, 0.002), "12.3K");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(TextsTest, DelayedCallbacksKeepTheirInterval) {
    std::string calls;
    // Time that passed before the queue existed must not release more than the first callback.
    Step(10);
    DelayedCallbackQueue queue(1, Services().Resolve<ITimerService>());
    for (const char* name : {"a", "b", "c"}) {
        queue.Add(stage::InAnyCase([&calls, name] {
            calls += name;
            // True only in the second callback, after it has written its name, so "c" shows that
            // the queue goes on after an exception.
            if (calls == "ab") throw std::runtime_error("must not hold up the next one");
        }));
    }
    EXPECT_EQ(calls, "a");
    Step(0.6);
    EXPECT_EQ(calls, "a");
    // 1.2 s have passed, so the second callback is due. The next step reaches 2.3 s, enough for
    // the third.
    Step(0.6);
    EXPECT_EQ(calls, "ab");
    Step(1.1);
    EXPECT_EQ(calls, "abc");
}

class LocalizationTest : public ClientTest {
protected:
    LocalizationTest() {
        Inject<IAssetBundlesService>(std::make_shared<AssetFolderService>());
        LocalizationConfig config;
        config.DefaultLanguage = "English";
        // "Broken" is a known language whose file is missing, unlike "Klingon", which isn't listed
        // at all.
        config.VocabularyInfos = {{"English", "english"}, {"Broken", "no such file"}};
        _client.GetConfigResolver()->SetConfig(config);
        Inject<ILocalizationService>(_texts);
    }
    std::string Choose(const std::string& language) {
        stage::Get<stage::Preferences>().SetString("LastSelectedLanguage", language);
        std::string answers;
        const auto answer = [&](const Result<>& result) { answers += result.Success() ? "yes " : "no "; };
        _texts->LoadSelectedOrDefaultLanguage(answer);
        // The second request comes while no time has passed since the first, and must get its own
        // answer. The callbacks write into a local string, so both have to be called before
        // `Choose` returns.
        _texts->LoadSelectedOrDefaultLanguage(answer);
        Step(0.1, 3);
        return answers;
    }
    std::shared_ptr<LocalizationService> _texts = std::make_shared<LocalizationService>();
};

TEST_F(LocalizationTest, AllLanguageRequestsAreAnswered) {
    EXPECT_EQ(_texts->Translate("common.ok"), "common.ok") << "without a language, keys are shown";
    EXPECT_EQ(Choose("Broken"), "no no ");
    // A failed load must not block the next attempt.
    EXPECT_EQ(Choose("Broken"), "no no ");
    EXPECT_EQ(Choose("Klingon"), "yes yes ") << "an unknown language becomes the default one";
    // The default language also replaces the unknown one in the preferences.
    EXPECT_EQ(stage::Get<stage::Preferences>().GetString("LastSelectedLanguage"), "English");
    EXPECT_EQ(_texts->Translate("common.ok"), "Ok");
}

TEST(NameUtilsTest, PlayerNamesAreShortenedAndEscaped) {
    constexpr struct {
        const char *name, *shown;
    } cases[] = {
        {"Mabel", "Mabel"},
        {"Mabel the Magnificent", "Mabel the.."},
        {"two\nlines\t!", "two lines !"},
        {"Ĝiŝŭaĥĵoĉŭĥŝ", "Ĝiŝŭaĥĵoĉ.."},
        {"<b>Bo</b>", "&lt;b>Bo&lt;/b>"},
    };
    // The limit of 11 includes the two dots, so nine letters remain: "Mabel the" and "..". Letters
    // are counted, not bytes, and before escaping, so "<b>Bo</b>" with its nine characters isn't
    // cut.
    for (const auto& [name, shown] : cases) EXPECT_EQ(NameUtils::ForLabel(name, 11), shown);
}

TEST(Vocabulary, FillsPlaceholders) {
    // Of two entries with the same key the last one wins. Entries without a key or value, or of
    // the wrong type, must not spoil the others.
    const Vocabulary words("English", R"({"Version": 2, "LocalizedStrings": [
        {"Key": "twice", "Value": "old"}, {"Key": "twice", "Value": "{0} and { 1 }!"}, {"Key": "name", "Value": "Hi {name}"},
        {"Key": "empty", "Value": "{}"}, {"Key": "order", "Value": "}{"}, {"Key": "nested", "Value": "{{0}}"}, {"Key": "open", "Value": "a {0"},
        {"Key": "half"}, {"Value": "half"}, 5, {"Key": "last", "Value": 5}]})");
    const Variable values[] = {{"0", "one"}, {"1", "two"}, {"name", "Ada"}};
    // Spaces inside the braces are ignored, and badly formed braces make the whole text empty. A
    // missing key is shown itself, with its placeholders filled.
    const std::map<std::string, std::string> expected{{"twice", "one and two!"}, {"name", "Hi Ada"}, {"empty", ""},
        {"order", ""}, {"nested", ""}, {"open", ""}, {"missing {0}", "missing one"}};
    for (const auto& [key, text] : expected) EXPECT_EQ(words.Translate(key, values), text);
    // With only the first value given, { 1 } loses its braces and spaces and shows its name.
    EXPECT_EQ(words.Translate("twice", std::span(values, 1)), "one and 1!");
}

}  // namespace
}  // namespace Foundation
