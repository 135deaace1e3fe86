/*
 * Runs a booster and its countdown against one shared clock and records the text once a second.
 * The booster holds the moment of its end, the countdown turns that into text and calls back when
 * it is reached. Time moves only through the fixture's steps, so each text belongs to a known
 * second.
 */
#include "game/boosters/booster_countdown.h"

#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/timed_booster.h"
#include "game/session/server_time_service.h"
#include "stage/assets/template.h"
#include "tests/framework/ui_fixture.h"

namespace Engine {

class CountdownTest : public Foundation::UiTest {};

TEST_F(CountdownTest, CountdownFollowsExtensionsAndEndsOnce) {
    const auto clock = Inject<ServerTimeService>(std::make_shared<ServerTimeService>());
    // Boosters take a moment in UTC milliseconds, not a duration. It is computed at each call, so
    // in(3) after two seconds means second five.
    const auto in = [&](int seconds) {
        return std::chrono::duration_cast<std::chrono::milliseconds>(clock->GetUtcTime().time_since_epoch()).count() +
               seconds * 1000;
    };
    const auto booster = std::make_shared<TimedBoosterUser>(clock, in(3));
    const auto screen = stage::ParseTemplate(R"({ "Text": {}, "TimerText": { "_textComponent": "." } })", "Timer");
    auto& text = *screen->Instantiate().Find<Foundation::TimerText>();

    int ends = 0;
    std::vector<std::string> shown;
    BoosterCountdown countdown;
    countdown.Show(booster, &text, [&] { ++ends; });
    // The text is read before the second passes, so the first entry is the untouched start value.
    const auto pass = [&](int seconds) {
        for (int i = 0; i < seconds; ++i) {
            shown.push_back(text.Find<stage::Text>()->GetText());
            Step(0.1, 10);
        }
    };
    pass(2);
    booster->Extend(in(3));
    EXPECT_EQ(ends, 0);
    pass(2);
    EXPECT_EQ(shown, (std::vector<std::string>{"00:00:03", "00:00:02", "00:00:03", "00:00:02"}));
    EXPECT_EQ(ends, 0) << "the countdown must follow the extended booster";
    // One second is left here, so the other two show that the callback isn't repeated.
    pass(3);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(booster->IsActive());

    countdown.Show(booster, &text, [&] { ++ends; });
    EXPECT_EQ(ends, 2) << "an expired booster must be reported immediately";
}

}  // namespace Engine
