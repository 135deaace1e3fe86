// What lasts for a while: when it counts, and how long.
#include "game/boosters/double_achievement_feature.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/item_layout_config.h"
#include "game/shell/server_time_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Logs in as a guest once for each test, so the deposits and button presses that follow act on a
// running game past its first screens. Boosters reach the features the way the game hands them
// over, as items deposited in the inventory.
class BoostersTest : public testing::Test {
protected:
    BoostersTest() {
        _game.WaitFor("Guest");
        _game.Press("Guest");
        _game.WaitFor("World tour");
        _game.Pass(1);
    }
    // Builds items holding a single booster. Its expiry is an absolute time counted from the
    // server clock at the moment of the call, so For(12, ...) means now + 12000 ms and the result
    // should be deposited at once.
    static pellavo::Items For(double seconds, const std::string& id, const std::string& variant = {}, int charges = 0) {
        pellavo::Items items;
        auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id(id);
        booster.set_variant(variant);
        booster.set_charges(charges);
        const auto now = std::chrono::duration_cast<std::chrono::milliseconds>(
            Game::GetService<ServerTimeService>()->GetUtcTime().time_since_epoch());
        booster.set_expiresat(now.count() + static_cast<std::int64_t>(seconds * 1000));
        return items;
    }
    static void Give(const pellavo::Items& items) { Game::GetService<InventoryBingoService>()->Deposit(items); }

    Game _game;
    // Fetched before the constructor body logs in, and after _game, which has to be declared first
    // for this to work.
    std::shared_ptr<TimedBoosterFeature> _boosters = Game::GetFeature<TimedBoosterFeature>();
};

TEST_F(BoostersTest, EachCountsWhereAndAsLongAsItShould) {
    TBRoomDiscount& discounts = _boosters->RoomDiscounts();
    TBDoubleAchievement& doubles = _boosters->DoubleAchievements();
    int told = 0;
    // Counts announcements of new discounts only. The lambda writes to told by reference, so told
    // is declared first and outlives the subscription.
    const auto listening = discounts.OnDeposited.Subscribe([&](const auto&) { ++told; });

    Give(For(12, "double_chests"));
    Give(For(5, "room_discount", "coast_at_half_price"));
    Give(For(60, "room_discount", "nobody knows this one"));
    EXPECT_TRUE(_boosters->GameSummery().HasDoubleChestsHH());
    ASSERT_TRUE(discounts.TryGetActiveByRoom(1));
    EXPECT_FALSE(discounts.TryGetActiveByRoom(4));
    // Three boosters went in, but the chests are not a discount and the third variant is unknown,
    // so one announcement is left.
    EXPECT_EQ(told, 1);

    // It ends a little earlier for the player, unless it is extended.
    const auto discount = discounts.TryGetActiveByRoom(1);
    int changes = 0;
    const auto watching = discount->OnChanged.Subscribe([&] { ++changes; });
    // Only 3.5 of the 5 seconds are over, yet the discount has to be gone already.
    _game.Pass(3.5);
    EXPECT_FALSE(discounts.TryGetActiveByRoom(1));
    EXPECT_EQ(changes, 1) << "its end";
    Give(For(30, "room_discount", "coast_at_half_price"));
    // The extension revives the same object instead of making a new one, so whoever holds or
    // watches it stays connected.
    EXPECT_EQ(discounts.TryGetActiveByRoom(1), discount);
    Game::GetService<InventoryBingoService>()->SetData(For(60, "room_discount", "coast_at_half_price"));
    // Over 50 seconds can only come from the 60 of the full load, not from the 30 deposited
    // before.
    EXPECT_GT(discount->TimeLeft(), std::chrono::seconds(50));
    EXPECT_EQ(told, 2) << "a full load tells nobody";
    // 3.5 + 9 = 12.5 seconds have passed, just beyond the 12 of the double chests.
    _game.Pass(9);
    EXPECT_FALSE(_boosters->GameSummery().HasDoubleChestsHH());

    // A double achievement is used up, and comes alive again.
    for (int i = 0; i < 2; ++i) {
        // One charge means that a single Consume uses the booster up long before its 60 seconds
        // end. The second round deposits the same variant again and must find it usable.
        Give(For(60, "double_achievement", "10101", 1));
        ASSERT_TRUE(Game::GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(1));
        doubles.TryGetBooster("10101")->Consume();
        EXPECT_FALSE(doubles.TryGetBooster("10101"));
    }
    EXPECT_FALSE(doubles.TryGetBooster("10102"));
}

TEST_F(BoostersTest, TheLobbyShowsWhatRuns) {
    // The server begins its day with a happy hour.
    _game.Press("Lobby");
    _game.WaitFor("Double chests");
    _game.Pass(0.5);
    EXPECT_EQ(_game.LookAtAllSizes("happy-hour-popup"), std::vector<std::string>());
    _game.Press("Ok");
    _game.Pass(0.5);
    // Both run for minutes, far longer than the pauses below, so they are still active when the
    // lobby is opened again.
    Give(For(300, "room_discount", "coast_at_half_price"));
    Give(For(400, "double_achievement", "10101", 1));
    _game.WaitFor("Counts twice");
    _game.Pass(0.5);
    EXPECT_EQ(_game.LookAtAllSizes("double-achievement"), std::vector<std::string>());
    _game.Press("Close");
    _game.Pass(0.5);
    _game.Press("Lobby");
    _game.Pass(0.5);
    EXPECT_EQ(_game.LookAtAllSizes("happy-hour-menu"), std::vector<std::string>());
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(BoostersTest, MinutesReadWell) {
    // Hours appear from 120 minutes on, and a zero minute part is left out. 121 is 2 * 60 + 1 and
    // 1439 is 23 * 60 + 59. Plain minutes have a space before the unit, minutes after hours have
    // none.
    const std::pair<std::int64_t, const char*> texts[] = {{119, "119<size=70%> min</size>"},
                                                          {120, "2H"},
                                                          {121, "2H1<size=70%>min</size>"},
                                                          {1439, "23H59<size=70%>min</size>"}};
    for (const auto& [minutes, text] : texts) EXPECT_EQ(_boosters->TextFormat(ItemLayoutConfig(), minutes), text);
}

}  // namespace
}  // namespace Engine
