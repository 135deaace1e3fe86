/*
 * Checks how the inventory counts items that are loaded, granted or deposited, and which prices it
 * can pay. Most tests build item bundles with Bundle, pass them to _inventory through SetData,
 * Grant or Deposit, and read the result through Held or the feature that owns the kind of item.
 * Grant returns a handle: its items are left out of the balance until the handle is deposited or
 * destroyed. A Reset starts the count afresh, so what was granted or used before it must not
 * change the amounts loaded after it. The last test needs no inventory and checks ItemsAggregator
 * alone.
 */
#include "framework/core/feature_resolver.h"
#include "game/album/album_items.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/items_by_id.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "tests/game/inventory/wallet_fixture.h"

namespace Engine {

TEST_F(WalletTest, DepositsAreCountedAndPricesChecked) {
    // `loaded` goes through SetData and then `deposited` through Deposit. The totals are those
    // expected after both steps, and `canPay` is the answer of CanWithdraw for `price`.
    struct Case {
        const char* what;
        std::initializer_list<Entry> loaded, deposited;
        std::int64_t coins, powerUps;
        std::initializer_list<Entry> price;
        bool canPay;
    };
    constexpr auto Coins = ItemType::Coins, PowerUp = ItemType::PowerUp, Gems = ItemType::Gems;
    // With 100 coins, a price of -100 can be paid and -101 can't, so the sign is ignored. Coins
    // may go into debt: 100 - 150 = -50, and a price of 0 still passes. Amounts by ID stop at 0,
    // and once the ID is gone, even a price of 0 copies fails.
    const Case cases[] = {
        {"a load adds up", {{Coins, 100}, {Coins, 50}, {PowerUp, 2, "3"}}, {}, 150, 2, {{Coins, 150}}, true},
        {"prices have either sign", {{Coins, 100}}, {}, 100, 0, {{Coins, -100}}, true},
        {"one coin short", {{Coins, 100}}, {}, 100, 0, {{Coins, -101}}, false},
        {"every kind counts", {{Coins, 100}}, {}, 100, 0, {{Coins, 1}, {Gems, 1}}, false},
        {"one affordable entry of a kind is enough", {{PowerUp, 1, "3"}}, {}, 0, 1,
            {{PowerUp, 1, "4"}, {PowerUp, 1, "3"}}, true},
        {"the server takes more than is there", {{Coins, 100}}, {{Coins, -150}}, -50, 0, {{Coins, 0}}, true},
        {"an ID without copies is removed", {{PowerUp, 2, "3"}}, {{PowerUp, -2, "3"}}, 0, 0, {{PowerUp, 0, "3"}},
            false},
        {"amounts by ID are never negative", {{PowerUp, -3, "3"}}, {{PowerUp, -1, "4"}}, 0, 0, {}, true},
        {"xp is not stored", {}, {{ItemType::Xp, 5}}, 0, 0, {{ItemType::Xp, 5}}, true},
    };
    for (const Case& c : cases) {
        // All rows share the same assertions, so a failure needs the name of its row.
        SCOPED_TRACE(c.what);
        _inventory->Reset();
        _inventory->SetData(Bundle(c.loaded));
        _inventory->Deposit(Bundle(c.deposited));
        EXPECT_EQ(Held(Coins), c.coins);
        EXPECT_EQ(Held(PowerUp), c.powerUps);
        EXPECT_EQ(_inventory->CanWithdraw(Bundle(c.price)), c.canPay);
    }
}

TEST_F(WalletTest, NewBalanceExcludesPendingRewards) {
    pellavo::Items won = Bundle({{ItemType::Coins, 30}});
    *won.mutable_container()->mutable_unlockedchests()->add_data()->mutable_items() = Bundle({{ItemType::Coins, 20}});
    auto reward = _inventory->Grant(won);
    _inventory->SetBalance(ItemType::Coins, 1000);
    EXPECT_EQ(Held(ItemType::Coins), 950);
    // Destroying the handle deposits the reward: 950 + 50 = 1000.
    reward.reset();
    EXPECT_EQ(Held(ItemType::Coins), 1000);

    // After a Reset, the server sends the full balance, which already includes earlier rewards. Depositing such a
    // reward must not add it again.
    reward = _inventory->Grant(won);
    _inventory->Reset();
    _inventory->SetData(Bundle({{ItemType::Coins, 1050}}));
    reward->Deposit();
    EXPECT_EQ(Held(ItemType::Coins), 1050);
}

TEST_F(WalletTest, PowerUpsCanBeUsedBeforeDeposit) {
    const auto powerUps = _features->Resolve<PowerUpItemFeature>();
    auto reward = _inventory->Grant(Bundle({{ItemType::PowerUp, 4, "5"}}));
    powerUps->Use("5");
    powerUps->Use("5");
    powerUps->GiveBack("5");
    // Uses made while the reward is pending must survive its deposit: 4 - 2 + 1 = 3.
    reward.reset();
    EXPECT_EQ(powerUps->GetAmount("5"), 3);
    _inventory->Deposit(Bundle({{ItemType::PowerUp, 1, "5"}}));
    EXPECT_EQ(powerUps->GetAmount("5"), 4);

    // No copy of this ID is held yet. The Reset must forget this early use, or the copy deposited
    // after it would be used up at once.
    powerUps->Use("6");
    _inventory->Reset();
    _inventory->Deposit(Bundle({{ItemType::PowerUp, 1, "6"}}));
    EXPECT_EQ(powerUps->GetAmount("6"), 1) << "the full load already includes the used one";
    powerUps->Use("6");
    EXPECT_EQ(powerUps->GetAmount("6"), 0);
}

TEST_F(WalletTest, SeasonAlbumAndVoucherItemsFollowOwnRules) {
    constexpr auto Points = ItemType::HighwayPassPoints, Pass = ItemType::HighwayPassToken;
    const auto passes = _features->Resolve<HighwayPassFeature>();
    _inventory->Deposit(Bundle({{Points, 40}, {Pass, 1, "spring"}}));
    EXPECT_EQ(Held(Points), 0) << "points must not count without a season";
    pellavo::HighwayPassIntroResponse summer;
    summer.mutable_highwaypass()->set_id("summer");
    passes->Install(std::make_shared<HighwayPassSeason>(summer));
    // The points deposited without a season are lost rather than kept for later, so the result is
    // 40 and not 80. The spring pass doesn't open the golden layer of the summer season, because
    // the IDs differ.
    _inventory->Deposit(Bundle({{Points, 40}, {Pass, 1, "spring"}}));
    EXPECT_EQ(Held(Points), 40);
    EXPECT_FALSE(passes->CurrentSeason()->IsOpen(HWPDLRewardLayer::Golden));
    _inventory->Deposit(Bundle({{Pass, 1, "summer"}}));
    EXPECT_TRUE(passes->CurrentSeason()->IsOpen(HWPDLRewardLayer::Golden));

    const pellavo::Items tokens = Bundle({{ItemType::GlobalCollectionMegaReward, 5}});
    _inventory->Deposit(tokens);
    EXPECT_EQ(Held(ItemType::GlobalCollectionMegaReward), 5);
    EXPECT_FALSE(_inventory->CanWithdraw(tokens)) << "these tokens can't be spent";

    // Wildcards without an id are sent as a currency. If a bundle contains wildcards of both kinds, those with an id
    // are ignored.
    pellavo::Items wildcards = Bundle({{ItemType::Wildcard, 1, "spring"}});
    _inventory->Deposit(wildcards);
    wildcards.mutable_container()->mutable_currencies()->mutable_wildcards()->add_data()->set_amount(3);
    // The bundle still contains the spring wildcard. If it counted again, "spring" would be at 2.
    _inventory->Deposit(wildcards);
    const auto& held = _features->Resolve<WildcardFeature>()->Inventory();
    EXPECT_EQ((std::map<std::string, std::int64_t>(held.begin(), held.end())),
        (std::map<std::string, std::int64_t>{{"", 3}, {"spring", 1}}));

    const auto vouchers = _features->Resolve<VoucherFeature>();
    _inventory->Deposit(Bundle({{ItemType::Voucher, 500}}));
    // The voucher covers amounts up to and including 500. With false as the first argument, even 0
    // is refused.
    EXPECT_TRUE(vouchers->IsUsable(true, 500));
    EXPECT_FALSE(vouchers->IsUsable(true, 501));
    EXPECT_FALSE(vouchers->IsUsable(false, 0));
}

TEST_F(WalletTest, SplitRewardAmountsAreMerged) {
    pellavo::Items won = Bundle({{ItemType::Coins, 2}, {ItemType::Coins, 3}, {ItemType::Gems, 1},
        {ItemType::Chest, 1, "oak"}, {ItemType::Chest, 1, "oak"}});
    for (const std::int64_t amount : {2, 3}) won.mutable_container()->mutable_cards()->add_data()->set_amount(amount);
    const pellavo::Items merged = ItemsAggregator::Aggregate(won);
    const auto& container = merged.container();
    // ASSERT ends the test if the list has another size, because data(0) must exist for the next
    // check.
    ASSERT_EQ(container.currencies().coins().data_size(), 1);
    EXPECT_EQ(container.currencies().coins().data(0).amount(), 5);
    ASSERT_EQ(container.cards().data_size(), 1);
    EXPECT_EQ(container.cards().data(0).amount(), 5);
    EXPECT_EQ(container.artifacts().chests().data_size(), 2) << "chests must not be merged";
}

}  // namespace Engine
