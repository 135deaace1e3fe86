// Tests the buttons that claim a reward or sell something. They are in a popup that exists only in this test.
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/price_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/inventory/trade_feature.h"
#include "practice/wallet.h"
#include "protocol/cmdDataQuestComplete.pb.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Puts the claim and price buttons into a small popup and checks when they pay, how often, and
// what happens if the popup or the game goes away first. The controller connects two buttons to
// the same QuestComplete request and a third to a counter. ClaimsTest opens the popup in a running
// game and prepares the server's answers before pressing anything. A request without a prepared
// answer would not bring the 500 coins that the tests expect.
class PrizePopupView final : public BasePopupView<> {
public:
    stage::Ref<PackageView> _rewards;
    stage::Ref<ClaimButton> _claimButton, _takeButton;
    stage::Ref<PriceButton> _hurryButton;
    STAGE_DESCRIBE(PrizePopupView, (BasePopupView<>), _rewards, _claimButton, _takeButton, _hurryButton)
};

class PrizePopupController final : public BasePopupController<PrizePopupView> {
    void OnViewLoaded() override {
        const auto claim = [this](const RewardCallback& done) {
            GetFeature<TradeFeature>()->Claim<pellavo::QuestCompleteResponse>(pellavo::QuestCompleteRequest(),
                stage::InAnyCase([done](const auto&, const auto& reward) { done(reward); }));
        };
        // This button knows the rows that show the reward and closes the popup when it is done.
        // The next one gets only the claim, so its reward has to fly from the button itself.
        Keep(View()->_claimButton->WhenPressed(*this, *View()->_rewards, claim, [this] { View()->Close(); }));
        Keep(View()->_takeButton->WhenPressed(*this, claim));
        View()->_hurryButton->SetPrice(ItemType::Coins, 1000);
        Keep(View()->_hurryButton->WhenPressed([](const ResultCallback& done) {
            ++Hurries;
            done({});
        }));
    }

public:
    // Static, because the factory creates the controller and the tests have no pointer to it. The
    // value outlives each popup, so a test must set it to 0 before counting.
    static inline int Hurries = 0;
};
REGISTER_SCREEN(PrizePopupView, PrizePopupController);

class ClaimsTest : public testing::Test {
protected:
    ClaimsTest() {
        _game.EnterLobby(1);
        pellavo::QuestCompleteResponse answer;
        *answer.mutable_items() = practice::MakeItems({{"coins", 500}});
        // Kept as a member so that each test decides how many claims the server will pay.
        _prize = answer;
        Open();
    }
    void Open() {
        Game::GetService<IPopupService>()->Show(Game::GetService<IControllerFactory>()->Create<PrizePopupController>());
        _game.WaitFor("Claim");
        _game.Pass(1);
    }

    Game _game;
    pellavo::QuestCompleteResponse _prize;
};

TEST_F(ClaimsTest, RefusedClaimCanBeRepeatedAndPaysOnce) {
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game.server.RefuseNext("QuestComplete", 1);
    _game.Press("Claim");
    _game.WaitFor("DefaultSystemAlert");
    _game.Press("Ok");
    _game.Pass(1);
    EXPECT_EQ(Game::Held(ItemType::Coins), before);

    // Two answers are prepared on purpose. If the second press sent another claim, it would be
    // paid too, and the balance would rise by 1000 instead of 500.
    _game.server.AnswerNext("QuestComplete", _prize);
    _game.server.AnswerNext("QuestComplete", _prize);
    _game.Press("Claim");
    _game.TryPress("Claim");
    _game.WaitUntil([&] { return !_game.Shows("Claim"); }, "the popup to close");
    EXPECT_EQ(Game::Held(ItemType::Coins), before + 500);
}

TEST_F(ClaimsTest, RewardWithoutRowsFliesFromButton) {
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game.server.AnswerNext("QuestComplete", _prize);
    _game.Press("Take");
    _game.Pass(0.3);
    EXPECT_EQ(Game::Held(ItemType::Coins), before) << "the reward must count only after it has landed";
    _game.TakePicture("claim-flies");
    _game.Pass(3);
    EXPECT_EQ(Game::Held(ItemType::Coins), before + 500);
}

TEST_F(ClaimsTest, ClosingPopupDuringClaimStillPays) {
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game.server.AnswerNext("QuestComplete", _prize);
    _game.Press("Claim");
    // Closes the popup right after the press, before any time has passed for the answer to arrive.
    Game::GetService<IPopupService>()->CloseCurrent();
    _game.Pass(3);
    EXPECT_FALSE(_game.Shows("Claim"));
    EXPECT_EQ(Game::Held(ItemType::Coins), before + 500);
}

// A trade may still be under way when the game restarts. When it ends, nothing may keep the old TradeFeature in memory.
TEST_F(ClaimsTest, WaitingClaimDoesNotLeakAfterRestart) {
    const std::weak_ptr<TradeFeature> trades = Game::GetFeature<TradeFeature>();
    std::shared_ptr<void> turn;
    // Holding `turn` keeps this trade unfinished, so the claim pressed next has to wait behind it
    // and is still waiting when the game restarts.
    trades.lock()->RunLongTrade(stage::InAnyCase([&](const std::shared_ptr<void>& mine) { turn = mine; }));
    _game.Press("Claim");
    _game.StartAgain();
    // The old trade ends only now, after the restart. The check must come after this, since the
    // unfinished trade may itself keep the feature alive.
    turn.reset();
    EXPECT_TRUE(trades.expired());
}

TEST_F(ClaimsTest, PriceButtonOpensShopWithoutEnoughCoins) {
    const auto inventory = Game::GetService<InventoryBingoService>();
    PrizePopupController::Hurries = 0;
    // One coin less than the price of 1000, so the press must open the shop and leave the button's
    // action uncalled. With exactly 1000, the action must run.
    inventory->SetBalance(ItemType::Coins, 999);
    _game.Press("Hurry");
    _game.WaitFor("Pocket of coins");
    _game.Press("Close");
    EXPECT_EQ(PrizePopupController::Hurries, 0);
    inventory->SetBalance(ItemType::Coins, 1000);
    _game.Press("Hurry");
    _game.TryPress("Hurry");
    EXPECT_EQ(PrizePopupController::Hurries, 1);
    _game.CheckScreen("price-button");
    EXPECT_EQ(CompareWithScreen({{"Disc/Icon", "icons/coins"}}), "");
    // Changes the price while the button is on the screen. The icon has to follow the new currency
    // without the popup being opened again.
    stage::Get<stage::Scene>().Root().FindInChildren<PriceButton>()->SetPrice(ItemType::Gems, 5);
    EXPECT_EQ(CompareWithScreen({{"Disc/Icon", "icons/gems"}}), "");
}

}  // namespace
}  // namespace Engine
