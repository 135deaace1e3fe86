/*
 * Checks `Result`, which carries success, messages and shared data between operations, and
 * `ConfigResolver`, which picks an environment and reads its settings. The resolver tests create a
 * new `ConfigResolver` after each change of the preference, so that it is read afresh.
 */
#include "framework/core/result.h"

#include "framework/core/config_resolver.h"
#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "stage/system/preferences.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

TEST(ResultTest, MergesAndCollectsMessages) {
    Result<> all;
    // A new result is successful and canceled at once, so `Canceled` alone doesn't mean failure.
    EXPECT_TRUE(all.Success() && all.Canceled() && all.Messages().empty());
    Result<> note;
    note.AddMessage("slow");
    all.AddResult(note);
    EXPECT_TRUE(all.Success());
    EXPECT_EQ((all + Result<>::Failure("refused", 7)).ToString(), "Result successful: False\n1: slow\n2: refused\n");
    EXPECT_TRUE(all.Success()) << "a sum must not change its operands";
    // Adding a result to itself reads the list it is extending. The one message must become two,
    // without an endless loop.
    all.AddResult(all);
    EXPECT_EQ(all.Messages().size(), 2u);

    const int* nothing = nullptr;
    const auto measure = [&]() -> int { throw std::runtime_error("no ruler"); };
    Result<> checks;
    checks.ValidateExpression(1 + 1 == 2);
    checks.ValidateExpression(nothing != nullptr);
    // The throwing expression must be evaluated inside the check, which turns the exception into a
    // message. The first check holds and adds none, so three checks leave two messages.
    checks.ValidateExpression(measure() > 0);
    ASSERT_EQ(checks.Messages().size(), 2u);
    EXPECT_EQ(checks.Messages()[0], "condition failed: nothing != nullptr");
    EXPECT_TRUE(checks.Messages()[1].ends_with(" \n no ruler"));
}

TEST(ResultTest, UntypedResultKeepsItsData) {
    const auto text = std::make_shared<const std::string>("eight hundred pages");
    const Result<> untyped = Result<std::string>(text);
    // The round trip through the untyped result must return the same object, not a copy. A wrong
    // type yields no data, and `Data` then gives a default value such as 0.
    EXPECT_EQ(Result<std::string>(untyped).SharedData(), text);
    EXPECT_FALSE(Result<int>(untyped).HasData());
    EXPECT_EQ(Result<int>(untyped).Data(), 0);
    EXPECT_EQ(Result<std::string>::Failure("torn").Data(), "");
}

TEST_F(ClientTest, PreferenceSelectsTheEnvironment) {
    using Environment = EnvironmentConfig::Environment;
    const auto chosen = [](const std::string& preference) {
        stage::Get<stage::Preferences>().SetString("environment", preference);
        return ConfigResolver().GetEnvironment();
    };
    EnvironmentConfig::SetEnvironment(Environment::staging);
    EXPECT_EQ(ConfigResolver().EnvironmentName(), "staging");
    EXPECT_EQ(chosen("production"), Environment::production);
    EXPECT_EQ(chosen("dev"), Environment::development);
    EXPECT_TRUE(TakeErrors().empty());
    // Names are case-sensitive, and a number isn't accepted as an enum value.
    for (const std::string damaged : {"Production", "7"}) {
        EXPECT_EQ(chosen(damaged), Environment::development)
            << "an invalid preference falls back to the build's environment";
        EXPECT_EQ(
            TakeErrors(), std::vector<std::string>{"[Config][Environment] Failed to parse environmentName " + damaged});
    }
}

TEST_F(ClientTest, EnvironmentSettingsOverrideCommonOnes) {
    const auto assets = stage::Get<stage::Folders>().Data() / "assets";
    // Development has no file of its own and gets the common rate 3, while the qa file replaces it
    // with 5.
    for (const auto& [file, text] :
        std::map<std::string, std::string>{{"EnvironmentConfig.json", "{}"},
            {"Common/MonoConfig.json", R"({"SlowUpdateRate": 3})"}, {"qa/MonoConfig.json", R"({"SlowUpdateRate": 5})"}})
        stage::WriteFile(assets / "config" / file, text);
    // `assets` was worked out from the first stage's data folder, so the second stage has to be
    // told to read from there.
    const stage::Stage other({.drivenClocks = true, .assets = assets});
    for (const auto& [environment, rate] : std::map<std::string, int>{{"development", 3}, {"qa", 5}}) {
        stage::Get<stage::Preferences>().SetString("environment", environment);
        EXPECT_EQ(ConfigResolver().GetConfig<MonoConfig>()->SlowUpdateRate, rate) << environment;
    }
}

}  // namespace
}  // namespace Foundation
