// Tests how rewards fly to a counter. They must choose the newest visible counter, and the flight must end even if no
// counter is visible.
#include "framework/core/feature_resolver.h"
#include "game/inventory/flights/currency_effects.h"
#include "stage/core/clock.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/particles.h"
#include "tests/game/inventory/wallet_fixture.h"

namespace Engine {

// Lets icons fly from a row on the left to a counter on the right, and measures when each flight
// ends. A test first registers its counters with _targets, and keeps what it gets back. Fly then
// makes the effect for a type, starts it and steps the clock. An effect looks for a visible
// counter of its type and reports its end through OnComplete, at once if there is none. Other
// tests start effects directly to look at the scene while the icons are in the air.
class FlightsTest : public WalletTest {
protected:
    static stage::RectTransform* Place(const char* name, float x) {
        stage::Object& object = stage::Object::Create(name);
        object.GetTransform().SetPosition({x, 0, 0});
        return object.GetRect();
    }
    // Lets items of this type fly. Returns the seconds until the flight reports its end, or -1 if it never does. It
    // must report its end only once.
    double Fly(ItemType type, EffectContext context = {.ParticleAmount = 10}) {
        double end = -1;
        const double start = stage::Get<stage::Clock>().Time();
        context.Origin = _row;
        context.CurrencyAmount = 100;
        // These assignments replace whatever the caller put into the context. The callback refers
        // to local variables, so a flight must not report after this method has returned.
        context.OnComplete = [&] {
            EXPECT_EQ(end, -1) << "the end was reported twice";
            end = stage::Get<stage::Clock>().Time() - start;
        };
        _targets->MakeEffect(type)->StartEffect(context);
        // Ten seconds are far more than the longest flight here needs, so -1 means that the end
        // never came.
        Step(0.05, 200);
        return end;
    }

    const std::shared_ptr<CurrencyAnimationEffectFeature> _targets =
        _features->Resolve<CurrencyAnimationEffectFeature>();
    stage::RectTransform* const _row = Place("Row", -3);
    stage::RectTransform* const _counter = Place("Counter", 3);
};

TEST_F(FlightsTest, FlightsAlwaysReportTheirEnd) {
    // Exactly 0 means that the end is reported inside StartEffect, before the clock moves.
    EXPECT_EQ(Fly(ItemType::Coins), 0) << "there is no counter";
    EXPECT_EQ(Fly(ItemType::TimeBoost), 0) << "there is no target for boosters";

    const auto wheel = _targets->RegisterCurrencyTarget(ItemType::Wheel, {.TargetTransform = _counter});
    EXPECT_NEAR(Fly(ItemType::Wheel), 0, 0.1) << "the wheel's button has no counter";

    std::int64_t counted = 0;
    // This counter finishes immediately, so the times below contain only the flight itself.
    const auto coins = _targets->RegisterCurrencyTarget(
        ItemType::Coins, {.TargetTransform = _counter,
                             .CurrencyCountingAnimation = [&](std::int64_t amount, float, std::function<void()> done) {
                                 counted += amount;
                                 done();
                             }});
    EXPECT_NEAR(Fly(ItemType::Coins), 1.25, 0.15);
    // The counter may be called several times with parts of the amount. The parts must add up to
    // the 100 that Fly sets.
    EXPECT_EQ(counted, 100);
    EXPECT_NEAR(Fly(ItemType::Coins, {.ParticleAmount = 0}), 0.8, 0.15)
        << "without icons, only the counter is animated";
    // The last icon takes off after 1 second and flies for 2, which makes 3.
    EXPECT_NEAR(Fly(ItemType::Coins, {.ParticleAmount = 25, .EffectDuration = 2, .SpawnDuration = 1}), 3, 0.2);
    // Adding up the two durations would give 4 seconds. The take-offs are shortened instead, to
    // about 0.8 seconds before a flight of 1.
    EXPECT_NEAR(Fly(ItemType::Coins, {.ParticleAmount = 5, .EffectDuration = 1, .SpawnDuration = 3}), 1.8, 0.2)
        << "all icons must take off before the first one lands";

    const auto powerUps = _targets->RegisterCurrencyTarget(ItemType::PowerUp, {.TargetTransform = _counter});
    EXPECT_GT(Fly(ItemType::PowerUpRank), 0.5) << "power-ups of any rank fly to the same counter";

    // This is now the newest counter for coins, so it is chosen although the first one is still
    // registered. It ignores the callback that would report its end.
    const auto silent = _targets->RegisterCurrencyTarget(
        ItemType::Coins, {.TargetTransform = _counter, .CurrencyCountingAnimation = [](auto&&...) {}});
    // The same flight took 1.25 seconds above, so the effect waits about one second longer before
    // it gives up on the counter.
    EXPECT_NEAR(Fly(ItemType::Coins), 2.25, 0.15) << "the flight must end even if the counter never calls back";
}

TEST_F(FlightsTest, FlightsGoToNewestVisibleCounter) {
    const auto target = [&](const char* name) {
        return _targets->RegisterCurrencyTarget(ItemType::Gems, {.TargetTransform = Place(name, 1)});
    };
    // Gives the name of the counter that a flight would choose now. The names are the only way to
    // tell the three apart.
    const auto nearest = [&] {
        const auto found = _targets->TryGetCurrencyTarget(ItemType::Gems);
        return found ? found->TargetTransform->GetObject().Name() : "";
    };
    auto lobby = target("Lobby"), shop = target("Shop"), prize = target("Prize");
    EXPECT_EQ(nearest(), "Prize");
    shop.End();
    EXPECT_EQ(nearest(), "Prize") << "the end of one target must not affect another";
    // This is the counter "Prize". It stays registered while it is hidden, so it must be chosen
    // again as soon as it is shown.
    stage::Object& seen = _targets->TryGetCurrencyTarget(ItemType::Gems)->TargetTransform->GetObject();
    seen.Hide();
    // "Shop" is newer than "Lobby", but its registration has ended.
    EXPECT_EQ(nearest(), "Lobby");
    seen.Show();
    // The object goes away without the end of its registration. The search must then skip the
    // entry and not follow a dead transform.
    _targets->TryGetCurrencyTarget(ItemType::Gems)->TargetTransform->GetObject().Destroy();
    Step();
    EXPECT_EQ(nearest(), "Lobby");
}

TEST_F(FlightsTest, FlightsRaiseCounterOnceAndRestoreIt) {
    stage::Object& bar = stage::Object::Create("Bar");
    std::vector<stage::Object*> counters;
    // The counter under test is the middle one, so a wrong position among its siblings would be
    // noticed afterwards.
    for (const char* name : {"Coins", "Gems", "Keys"}) counters.push_back(&stage::Object::Create(name, &bar));
    auto& button = counters[1]->Add<stage::Button>();
    const auto gems = _targets->RegisterCurrencyTarget(ItemType::Gems, {.TargetTransform = counters[1]->GetRect(),
                                                                           .ViewTransform = counters[1]->GetRect(),
                                                                           .CurrencyButtonView = &button});
    int landed = 0;
    // Both flights are in the air at the same time and share one counter. The first to land must
    // not lower it while the other still needs it.
    for (int i = 0; i < 2; ++i)
        _targets->MakeEffect(ItemType::Gems)->StartEffect({.ParticleAmount = 3, .Origin = _row, .OnComplete = [&] {
                                                               ++landed;
                                                           }});
    Step(0.05, 10);
    // A canvas raises the counter above the rest of the screen. The second flight must use the one
    // that the first has added.
    EXPECT_EQ(counters[1]->FindAll<stage::Canvas>().size(), 1);
    const stage::Object& stars = *stage::Get<stage::Scene>().Find("Stars");
    EXPECT_EQ(stars.GetTransform().Position().x, counters[1]->GetTransform().Position().x);
    EXPECT_FALSE(button.IsEnabled());
    // The stars may be destroyed while the loop runs, so the reference is checked before each use.
    const stage::Ref<stage::ParticleSystem> sparkles = stars.Find<stage::ParticleSystem>();
    bool hasSparkled = false;
    // Stop as soon as both have landed, because the checks below count the time from the landing.
    for (int i = 0; i < 60 && landed < 2; ++i) {
        Step(0.05);
        hasSparkled |= sparkles && sparkles->IsAlive();
    }
    EXPECT_TRUE(hasSparkled);
    EXPECT_EQ(landed, 2);
    Step(0.05, 4);
    // This is 0.2 seconds after the landing. The next check, at 0.5 seconds, expects everything to
    // be restored.
    EXPECT_TRUE(counters[1]->Find<stage::Canvas>()) << "the counter must stay raised for a moment";
    Step(0.05, 6);
    EXPECT_TRUE(button.IsEnabled());
    EXPECT_FALSE(counters[1]->Find<stage::Canvas>());
    // The counter must be back between its neighbours, or the bar would show them in another
    // order.
    EXPECT_EQ(bar.Child(1), counters[1]);
}

TEST_F(FlightsTest, CarPartFliesToTheGarage) {
    const auto garage = _targets->RegisterCurrencyTarget(ItemType::CarAddon, {.TargetTransform = _counter});
    const auto effect =
        std::dynamic_pointer_cast<CarAddonAnimationEffectController>(_targets->MakeEffect(ItemType::CarAddon));
    // The name of the icon must be set before the start. Only the effect for car parts has this
    // field, hence the cast.
    effect->AddonIconAssetName = "Ball";
    effect->StartEffect({.ParticleAmount = 1, .Origin = _row});
    Step(0.05, 8);
    stage::Object* const holder = stage::Get<stage::Scene>().Root().Descendant("Holder");
    ASSERT_TRUE(holder);
    EXPECT_EQ(holder->ChildCount(), 1);
    EXPECT_TRUE(holder->IsActiveInHierarchy());
    const float x = holder->GetTransform().Position().x;
    Step(0.05, 4);
    // The row is at x = -3 and the garage at 3, so a part on its way must move to the right.
    EXPECT_GT(holder->GetTransform().Position().x, x);
    Step(0.05, 10);
    EXPECT_FALSE(holder->IsActive()) << "the part must disappear when it arrives";
}

}  // namespace Engine
