// If something is missing or breaks while a reward is claimed, the player still gets it, the popup closes, and the log
// says why.
#include <filesystem>

#include "framework/states/fsm.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/rows/package_view.h"
#include "stage/assets/plain_template.h"
#include "tests/framework/showroom_fixture.h"
#include "tests/game/inventory/wallet_fixture.h"
#include "tests/game/showroom_wallet.h"

namespace Showroom {

using namespace Engine;

namespace {

// A showroom with a popup that offers coins. Each test opens its own.
class RewardShowroom final : public ShowroomTest {
public:
    // The wallet is opened before the reward is shown, so that the coins have a counter to fly to.
    // The last wait gives the popup time to appear, because the tests press its button right away.
    explicit RewardShowroom(const std::filesystem::path& assets = "assets") : ShowroomTest(assets) {
        Press("Wallet");
        auto& services = *_client->GetServiceResolver();
        ShowReward(services, services.Resolve<InventoryBingoService>()->Grant(Bundle({{ItemType::Coins, 12'345}})));
        Wait(1);
    }
    // The time decides what a test sees: after 0.6 seconds the coins are still in the air, and
    // after the default of 5 they have been paid.
    void Claim(double seconds = 5) {
        Press("Claim", 0);
        Wait(seconds);
    }
    std::int64_t Coins() const {
        return _client->GetServiceResolver()->Resolve<InventoryBingoService>()->GetAmount(ItemType::Coins)->GetAmount();
    }
    void Leave() { _client->GetServiceResolver()->Resolve<Foundation::ClientFSM>()->PerformTransition(Way::ToHall); }
    // Only the client goes away. The fixture stays, so a test can still wait and read the log.
    void CloseGame() { _client.reset(); }
    using ShowroomTest::Sees;
    using ShowroomTest::Wait;
    const std::string& Log() const { return _log; }

private:
    // GoogleTest declares this as pure virtual. Without a body, the fixture couldn't be created as
    // a local variable inside a plain TEST.
    void TestBody() override {}
};

}  // namespace

TEST(WalletMishaps, RewardIsPaidDespiteMissingFile) {
    namespace fs = std::filesystem;
    // The process id keeps test runs apart that use the same temporary folder at the same time.
    const fs::path assets = fs::temp_directory_path() / ("pellavo-wallet-" + std::to_string(getpid()));
    fs::create_directories(assets);
    // The paths must be absolute, because a relative link would be looked up from the folder that
    // contains the link.
    for (const auto& entry : fs::directory_iterator(fs::absolute("assets")))
        if (entry.path().filename() != "inventory") fs::create_symlink(entry.path(), assets / entry.path().filename());
    // This folder must be a real copy. Through a link, the removal below would delete the
    // project's own files.
    fs::copy("assets/inventory", assets / "inventory", fs::copy_options::recursive);

    for (const char* missing : {"CurrencySpritesHolder", "kinds/CoinConfig", "flights/CoinAnimationEffect"}) {
        SCOPED_TRACE(missing);
        const fs::path file = fs::path("inventory") / (std::string(missing) + ".json");
        fs::remove(assets / file);
        RewardShowroom visitor(assets);
        visitor.Claim();
        EXPECT_EQ(visitor.Coins(), 12'345);
        EXPECT_FALSE(visitor.Sees("Claim"));
        EXPECT_NE(visitor.Log().find(fs::path(missing).filename().string()), std::string::npos) << visitor.Log();
        // Put the file back, so that exactly one file is missing in each round.
        fs::copy_file(fs::path("assets") / file, assets / file);
    }
    fs::remove_all(assets);
}

TEST(WalletMishaps, CoinsArriveIfCounterDisappears) {
    RewardShowroom visitor;
    visitor.Claim(0.6);
    // The coins count only when they land, so nothing may be paid yet. This also proves that the
    // counter disappears during the flight and not after it.
    EXPECT_EQ(visitor.Coins(), 0);
    visitor.Leave();
    visitor.Wait(4);
    EXPECT_EQ(visitor.Coins(), 12'345);
    EXPECT_FALSE(visitor.Sees("Claim"));
}

TEST(WalletMishaps, GameCanCloseWhileCoinsFly) {
    // After 0 seconds, the template of the flying coins is still loading.
    for (const double seconds : {0.0, 0.6}) {
        RewardShowroom visitor;
        visitor.Claim(seconds);
        visitor.CloseGame();
        visitor.Wait(3);
        // The missing first letter lets this match both "Exception" and "exception".
        EXPECT_EQ(visitor.Log().find("xception"), std::string::npos) << visitor.Log();
    }
}

class MishapTest : public WalletTest {};

TEST_F(MishapTest, ThrowingCallbackStillDepositsReward) {
    auto& view = *stage::PlainPart("PackageView", "Rewards")->Instantiate().Find<PackageView>();
    class Screen final : public Foundation::BaseController<> {
        void OnInitialize(Foundation::ResultCallback done) override {
            if (done) done({});
        }
    };
    const auto screen = Factory().Create<Screen>();
    screen->Initialize();
    // Without a counter for coins the flight would end at once, and the coins would be there
    // before the test can check that they are still flying.
    const auto counter = _features->Resolve<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        ItemType::Coins, {.TargetTransform = view.GetRect()});
    const auto reward = _inventory->Grant(Bundle({{ItemType::Coins, 5}}));
    reward->ShowIn(view);
    Step(0.1, 3);
    // Forget earlier errors, so that the checks at the end see only what happens from the first
    // click on.
    TakeErrors();
    int calls = 0;
    stage::Event<> onClick;
    const auto button = onClick.Subscribe([&] {
        reward->Collect(*screen, [&] {
            ++calls;
            throw std::runtime_error("the screen broke");
        });
    });
    onClick.Raise();
    // The second click and the deposit come while the coins fly. Neither may pay again or cut the
    // flight short: in the end there are 5 coins, not 10 or 15, and one call.
    onClick.Raise();
    reward->Deposit();
    EXPECT_EQ(Held(ItemType::Coins), 0) << "the coins are still flying";
    Step(0.1, 40);
    EXPECT_EQ(Held(ItemType::Coins), 5);
    EXPECT_EQ(calls, 1);
    ASSERT_FALSE(_errors.empty());
    EXPECT_NE(_errors.back().find("the screen broke"), std::string::npos) << _errors.front();
}

TEST_F(MishapTest, ClearingTheViewDepositsReward) {
    auto& view = *stage::PlainPart("PackageView", "Rewards")->Instantiate().Find<PackageView>();
    const auto reward = _inventory->Grant(Bundle({{ItemType::Coins, 5}}));
    // Nothing here collects or deposits the reward. Clearing the view from within the callback of
    // its own display must be enough to pay the coins.
    reward->ShowIn(view, Bundle({}), [&](const Foundation::Result<>&) { view.Clear(); });
    Step(0.1, 3);
    EXPECT_EQ(Held(ItemType::Coins), 5);
    EXPECT_TRUE(reward->IsDeposited());
}

}  // namespace Showroom
