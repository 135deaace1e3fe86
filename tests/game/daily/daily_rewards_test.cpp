// The daily rewards: the calendar, the box office and both wheels.
#include <limits>
#include <map>
#include <set>

#include "content/gcMain.pb.h"
#include "framework/ui/popups/popup_service.h"
#include "game/daily/daily_claim_feature.h"
#include "game/daily/reward_calendar_popup.h"
#include "game/daily/wheel_of_fortune.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_tile.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/round/room_feature.h"
#include "practice/clock.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"
#include "protocol/cmdDataGoldenSpinClaim.pb.h"
#include "protocol/cmdDataInstanceAboutToClose.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

class DailyRewardsTest : public testing::Test {
protected:
    // Checks that the client and the server agree on what the player has. Call this after all prizes have reached their
    // counters.
    void ExpectItemsMatchServer(const char* when) {
        constexpr std::pair<ItemType, const char*> Kinds[] = {{ItemType::Coins, "coins"},
            {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"},
            {ItemType::GoldenSpinToken, "goldenSpinTokens"}};
        for (const auto& [type, name] : Kinds)
            EXPECT_EQ(Game::Held(type), practice::Held(_game.OnServer(), name)) << name << " " << when;
    }
    // Plays through the calendar until no popup is left, so that a test can go on in the lobby.
    // Needs a day that can still be opened.
    void OpenDay() {
        SoundRecorder sounds(_game);
        _game.Press("OpenDay");
        _game.Pass(0.3);
        EXPECT_TRUE(sounds.Heard("sfx_Claim_click"));
        EXPECT_EQ(TextAt("NextDay").substr(0, 3), "23h") << "the next day begins at midnight";
        _game.WaitFor("Tap");
        // How many taps the prizes need isn't fixed here, and "Tap" may be gone before the popup
        // is, so a press may fail. The limit of 20 keeps a popup that never closes from blocking
        // the test forever.
        for (int taps = 0; taps < 20 && IsPopupOpen(); ++taps) {
            _game.TryPress("Tap");
            _game.Pass(1);
        }
    }
    static bool IsPopupOpen() { return Game::GetService<IPopupService>()->IsActiveAnyPopup(); }

    Game _game{{}, "assets", {.seed = 3, .level = 16, .more = {"--day 3", "--points 600"}}};
};

TEST_F(DailyRewardsTest, RepeatedInfoPressOpensOnePopup) {
    // Higher tiers add credits, too.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        // The handler sees different kinds of messages. The cast picks out the one that fills the
        // box office, and the others pass unchanged.
        if (auto* const answer = dynamic_cast<pellavo::DailyClaimFetchResponse*>(&message))
            *answer->mutable_dailyvc()->mutable_leveltierpackage()->mutable_items() =
                practice::MakeItems({{"coins", 3000}, {"bingoCredits", 5}});
    };
    _game.EnterLobby();
    _game.WaitFor("Open day 3");
    _game.Pass(1);
    OpenDay();
    _game.Pass(1);
    _game.Press("DailyRewards");
    _game.WaitFor("ClaimDaily");
    // Press "Info" while the box office is still appearing.
    for (int press = 0; press < 2; ++press) {
        _game.Pass(0.5);
        EXPECT_TRUE(_game.TryPress("Info"));
    }
    _game.WaitFor("DailyClaimInfoPopup");
    // The values of the rows are joined in order: 1000 + 3000 + 500 = 4500 coins and 3 + 5 + 1 = 9
    // credits. A "-" stands for a row that adds nothing.
    EXPECT_EQ(CompareWithScreen({{"BonusRow(Clone)/Coins", "1000|3000|500|-"}, {"BonusRow(Clone)/Credits", "3|5|1|-"},
                  {"Total/Coins", "4500"}, {"Total/Credits", "9"}, {"Credits/CreditAmount", "9"}}),
        "");
    _game.Press("Close");
    _game.Pass(1);
    // One "Close" must be enough. If the second press had opened another popup, it would still be
    // here.
    EXPECT_FALSE(_game.Shows("DailyClaimInfoPopup"));
}

// Walks the whole path once and stops at each screen to compare pictures, texts and balances. The
// order matters, since each claim leads to the next screen and changes what the player has. At the
// end, the client restarts to show how the lobby tile reacts when rewards fall due.
TEST_F(DailyRewardsTest, CalendarCoinsAndBothWheelsPayOut) {
    _game.EnterLobby();
    // Completed sets of souvenirs add to what the box office pays.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Grant(_game.OnServer(), {{"dailyCoins", 250}, {"dailyBingoCredits", 2}}));
    _game.WaitFor("Open day 3");
    _game.Pass(1);
    _game.CheckScreen("calendar");
    // The calendar shows that the first two days are over. The third day is today, and its curtain is still closed.
    EXPECT_EQ(CompareWithScreen({{"OpenDay/Caption", "Open day 3"}, {"Weeks/CalendarWeek1(Clone)/Now", "pill"},
                  {"CalendarWeek2(Clone)/Now", ""}, {"Object/Over", ""}, {"CalendarCoins(Clone)/Number", "Day 1|Day 4"},
                  {"Place2/CalendarPowerUps(Clone)/Number", "Day 2"}, {"CalendarPowerUps(Clone)/Prize", ""},
                  {"CalendarPowerUps(Clone)/Had/Object", "shade"}, {"CalendarCredits(Clone)/Prize", "icons/credits"},
                  {"CalendarCredits(Clone)/Curtain/Today", "daily/day-curtain-today"},
                  {"CalendarCredits(Clone)/Had/Object", ""}, {"CalendarGems(Clone)/Curtain/Today", ""}}),
        "");
    OpenDay();
    _game.Pass(1);
    ExpectItemsMatchServer("after the calendar");
    _game.CheckScreen("lobby-with-daily-rewards");
    EXPECT_EQ(CompareWithScreen({{"Call/CallWords", "Claim"}, {"Face/Picture", "lobby/daily"},
                  // The season pass, the piggy bank, the change jar and the sale.
                  {"Body/Plate/Words", "11d"}, {"Body/Plate/Words", "4d"}, {"Body/Plate/Words", "0/5"},
                  {"Body/Plate/Words", "23h 59m"}}),
        "");

    _game.Press("DailyRewards");
    _game.WaitFor("ClaimDaily");
    _game.Pass(1.5);
    _game.CheckScreen("box-office");
    _game.Press("Info");
    _game.WaitFor("DailyClaimInfoPopup");
    _game.Pass(1);
    _game.CheckScreen("box-office-info");
    // Coins: 1000 + 1000 + 500 + 250 = 2750. Credits: 3 + 1 + 2 = 6. Percent: 10 + 5 = 15. The row
    // of the souvenirs comes from the items that were deposited at the start.
    EXPECT_EQ(CompareWithScreen({{"BonusRow(Clone)/Name", "Everybody|Tier: Balcony|Status: Linen|Souvenirs"},
                  {"BonusRow(Clone)/Coins", "1000|1000|500|250"}, {"BonusRow(Clone)/Credits", "3|-|1|2"},
                  {"BonusRow(Clone)/Percent", "-|10%|5%|-"}, {"Total/Coins", "2750"}, {"Total/Credits", "6"},
                  {"Total/Percent", "15%"}, {"Coins/CoinAmount", "2750"}, {"Credits/CreditAmount", "6"}}),
        "");
    _game.PressKey(stage::Key::Escape);
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("DailyClaimInfoPopup"));
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("ClaimDaily");
    _game.WaitFor("SpinDaily");
    _game.Pass(1);
    // Two quick taps must count as one. The single press further down comes after a pause and does
    // close the list.
    for (int tap = 0; tap < 2; ++tap) _game.Press("Unfold");
    _game.Pass(0.5);
    EXPECT_TRUE(_game.Shows("NextTier")) << "the second tap must not close the list again";
    _game.CheckScreen("daily-wheel");
    EXPECT_EQ(CompareWithScreen({{"DailyWheel/Paper/Bonus", "+15%"}, {"Face/Picture", "lobby/daily"},
                  {"Pill/Words", "Linen +5%"}, {"NextTier(Clone)/NextName", "Corduroy|Tweed|Satin|Silk"},
                  {"NextTier(Clone)/NextBonus", "+10%|+15%|+20%|+25%"},
                  {"NextTier(Clone)/NextCurtain",
                      "progression/loyalty/corduroy|progression/loyalty/tweed|progression/loyalty/satin|"
                      "progression/loyalty/silk"}}),
        "");
    _game.Press("Unfold");
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows("NextTiers"));
    _game.Press("Info");
    _game.WaitFor("DailyClaimInfoPopup");
    EXPECT_EQ(CompareWithScreen({{"BonusRow(Clone)/Percent", "-|10%|5%|-"}, {"Total/Percent", "15%"}}), "");
    _game.Press("Close");
    ExpectItemsMatchServer("after the box office");

    SoundRecorder sounds(_game);
    _game.Press("SpinDaily");
    _game.WaitFor("SpinPrize");
    _game.Pass(1.2);
    // Only the sounds of the bonuses count here, so other effects are dropped. The ASSERT stops
    // the test if there aren't two, because the line after it reads both entries.
    auto pops = sounds.Take();
    std::erase_if(pops, [](const auto& effect) { return effect.name != "sfx_dailyspin_bonus_pop"; });
    ASSERT_EQ(pops.size(), 2u);
    EXPECT_GT(pops[1].time - pops[0].time, 0.2) << "the bonuses must appear one after the other";
    _game.CheckScreen("prize");
    // 1500 coins and 15%.
    EXPECT_EQ(CompareWithScreen({{"Won/InventoryItemPair/InventoryItemPair text", "1725"}, {"LevelSeal/Name", "Tier 3"},
                  {"LevelSeal/Percent", "+10%"}, {"CurtainSeal/Percent", "+5%"},
                  {"CurtainSeal/Curtain", "progression/loyalty/linen"}, {"Paper/SpinDaily", "disabled"},
                  {"Paper/Info", "disabled"}}),
        "");
    _game.WaitFor("SpinGolden");
    _game.Pass(1);
    ExpectItemsMatchServer("after the daily wheel");
    _game.CheckScreen("golden-wheel");
    const Sights oneTurn{{"Disc/Turning", "daily/wheel-golden"}, {"Left/Turns", "1"}, {"Left/Bonus", "+5%"},
        {"Paper/SpinGolden", "button"}, {"WheelPlace/BuyTurn", ""}};
    EXPECT_EQ(CompareWithScreen(oneTurn), "");
    // Only the loyalty status adds to the prizes of this wheel.
    _game.Press("Info");
    _game.WaitFor("DailyClaimInfoPopup");
    EXPECT_EQ(CompareWithScreen({{"BonusRow(Clone)/Percent", "-|-|5%|-"}, {"Total/Percent", "5%"}}), "");
    _game.Press("Close");

    // Uses up the free turns. Quick tapping on "SpinGolden" must not lead to a purchase, which the
    // voucher popup would show.
    while (!_game.Shows("BuyTurn")) {
        _game.TapRepeatedly("SpinGolden");
        EXPECT_FALSE(_game.Shows("VoucherPopup"));
        _game.Pass(1);
    }
    _game.CheckScreen("golden-wheel-without-turns");
    EXPECT_EQ(CompareWithScreen({{"Left/Turns", "0"}, {"Paper/SpinGolden", ""}, {"Row/Price", "$0.99"},
                  {"BuyTurn/Loyalty/Points", "+20"}}),
        "");
    _game.Press("BuyTurn");
    // Pay with money, even though the player has enough vouchers.
    _game.Press("Pay");
    _game.Pass(1.5);
    EXPECT_EQ(CompareWithScreen({{"WheelPlace/BuyTurn", ""}}), "") << "the wheel is still turning";
    // Leaves while the bought turn is still spinning. The prize must appear all the same and reach
    // the counters, or the player would have paid for nothing.
    _game.Press("LeaveWheel");
    _game.WaitFor("SpinPrize");
    _game.Pass(5);
    EXPECT_FALSE(IsPopupOpen());
    ExpectItemsMatchServer("after leaving during a spin");
    EXPECT_EQ(TextAt("DailyRewards/Plate"), "19h 59m") << "the tile must count down to tomorrow's rewards";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
    // The next rewards are due while the player is in the lobby.
    _game.server.quirks.change = [soon = practice::Now(_game.OnServer()) + 10'000](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::DailyClaimFetchResponse*>(&message);
        if (!answer) return;
        // `soon` is fixed when the handler is made, 10 seconds ahead. The spin follows a minute
        // later, so the tile must light up for the coins alone: not yet at the first look, but 10
        // seconds after it.
        answer->mutable_dailyclaim()->set_nextvcclaimat(soon);
        answer->mutable_dailyclaim()->set_nextspinat(soon + 60'000);
    };
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    for (const bool isDue : {false, true}) {
        _game.Pass(isDue ? 10 : 1);
        EXPECT_EQ(stage::Get<stage::Scene>().Find("DailyRewards")->Find<LobbyTile>()->IsHighlighted(), isDue);
    }
}

// The turning is only a show of a prize that is already decided. So the test compares three things
// on each wheel: the slice under the pointer, the slice that blinks, and the prize popup. It also
// watches each frame, to see that the pointer ticks and the wheel slows down.
TEST_F(DailyRewardsTest, WheelsStopAtTheShownPrize) {
    const auto read = [](const stage::Object& package) {
        std::set<std::string> prize;
        // Cutting off what comes before "InventoryItemPair " drops the place in the scene, so the
        // same prize reads the same on a slice and in the popup. The set also ignores the order.
        for (const std::string& line : ReadWidgets(package))
            if (const std::size_t pair = line.find("InventoryItemPair "); pair != line.npos)
                prize.insert(line.substr(pair));
        return prize;
    };
    // Returns the prize that is highest on the wheel, below the pointer.
    const auto readWheel = [&] {
        std::set<std::string> prize;
        float top = std::numeric_limits<float>::lowest();
        for (const auto* const wheel : stage::Get<stage::Scene>().Root().FindAllInChildren<WheelOfFortuneView>())
            for (const auto& slice : wheel->PackageViews()) {
                const float height = slice->GetTransform().Position().y;
                // The search may also find wheels that aren't on the screen. Without this check,
                // one of their slices could win.
                if (!slice->GetObject().IsActiveInHierarchy() || height <= top) continue;
                top = height;
                prize = read(slice->GetObject());
            }
        return prize;
    };
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const content = dynamic_cast<pellavo::GameContent*>(&message))
            for (auto& tier : *content->mutable_loyaltyprogram()->mutable_tiers())
                tier.mutable_bonuses()->set_bonusgoldenspinrewardspct(12);
        // Small prizes stay the same, and then no bonus is shown.
        if (auto* const prize = dynamic_cast<pellavo::GoldenSpinClaimResponse*>(&message))
            prize->set_finalamount(prize->finalamount() + 1);
    };
    _game.EnterLobby();
    OpenDay();
    for (const char* const button : {"DailyRewards", "ClaimDaily"}) _game.Press(button);
    for (const auto& [name, button, status, level] :
        {std::tuple{"DailyWheel", "SpinDaily", "+5%", "+10%"}, {"GoldenWheel", "SpinGolden", "+12%", ""}}) {
        // A new set for each wheel keeps the blinking of the first from counting for the second.
        std::set<std::string> blinking;
        _game.WaitFor(button);
        stage::Object& view = *stage::Get<stage::Scene>().Find(name);
        const auto angleOf = [&](const char* part) { return view.Descendant(part)->GetTransform().LocalRotation().z; };
        float angle = 0, lastStep = 0;
        bool ticks = false;
        _game.afterFrame = [&] {
            // Angles jump at a full turn, and the remainder gives the short way: from 350 to 10
            // degrees the difference is -340, which becomes a step of 20. `angle` itself goes on
            // adding up past 360.
            const float step = std::remainder(angleOf("Turning") - angle, 360.0f);
            angle += step;
            // Frames without movement are left out, so this ends as the last real step before the
            // wheel stopped.
            if (step != 0) lastStep = step;
            ticks |= angleOf("Pointer") != 0;
            for (const auto* const wheel : stage::Get<stage::Scene>().Root().FindAllInChildren<WheelOfFortuneView>())
                for (const auto& slice : wheel->PackageViews())
                    if (slice->GetTransform().LocalScale().x > 1.05f) blinking = read(slice->GetObject());
        };
        _game.Press(button);
        _game.WaitFor("SpinPrize");
        // The hook refers to variables of this loop round, so it must be removed before they go
        // out of scope.
        _game.afterFrame = {};
        EXPECT_TRUE(ticks) << "the pointer must move";
        EXPECT_NEAR(lastStep, 0, 3) << "the wheel must slow down until it stands still";
        EXPECT_EQ(readWheel(), read(*stage::Get<stage::Scene>().Find("SpinPrize"))) << button;
        EXPECT_EQ(blinking, readWheel()) << button;
        _game.WaitFor("CurtainSeal");
        EXPECT_EQ(CompareWithScreen({{"CurtainSeal/Percent", status}, {"LevelSeal/Percent", level}}), "");
    }
    EXPECT_EQ(CompareWithScreen({{"Left/Bonus", "+12%"}}), "");
    _game.Press("Info");
    _game.WaitFor("DailyClaimInfoPopup");
    EXPECT_EQ(CompareWithScreen({{"BonusRow(Clone)/Percent", "-|-|12%|-"}}), "");
}

// A player who has pressed "Claim" and "Spin" may go on tapping there, and must not buy a spin.
TEST_F(DailyRewardsTest, SpinsAreSoldAwayFromFormerButtons) {
    using Screen = std::pair<int, int>;
    // Visits six sizes, from tall to wide. The short pass after Resize lets the layout follow
    // before anything is measured. The last size stays in place afterwards.
    const auto visitScreens = [this](const std::function<void(const Screen& screen)>& visit) {
        for (const Screen& screen :
            {Screen(1080, 2400), {1080, 1920}, {1536, 2048}, {2048, 1536}, {1920, 1080}, {2400, 1080}}) {
            stage::Get<stage::Surface>().Resize(screen.first, screen.second);
            _game.Pass(0.1);
            visit(screen);
        }
    };
    // All places are measured relative to "GoldenWheel". Buttons from different screens then share
    // one coordinate system, and their rectangles can be compared. The wheel must therefore be in
    // the scene even while the box office is open.
    const auto placeOf = [](const char* button) {
        stage::Scene& scene = stage::Get<stage::Scene>();
        return scene.Find(button)->GetRect()->BoundsIn(*scene.Find("GoldenWheel")->GetRect());
    };
    // Keyed by screen size, since places can only be compared on the same screen. Ends up with
    // three places for each of the six sizes.
    std::map<Screen, std::vector<stage::Rect>> pressed;
    _game.EnterLobby();
    OpenDay();
    _game.Press("DailyRewards");
    for (const char* const button : {"ClaimDaily", "SpinDaily", "SpinGolden"}) {
        _game.WaitFor(button);
        _game.Pass(2);
        visitScreens([&](const Screen& screen) { pressed[screen].push_back(placeOf(button)); });
        _game.Press(button);
    }
    while (!_game.Shows("BuyTurn")) {
        _game.TryPress("SpinGolden");
        _game.Pass(1);
    }
    visitScreens([&](const Screen& screen) {
        for (const stage::Rect& former : pressed[screen])
            EXPECT_FALSE(Touches(former, placeOf("BuyTurn"))) << testing::PrintToString(screen);
    });
}

// The player has bought a spin, but it arrives late. The open wheel must then offer this spin, or the player would buy
// another one.
TEST_F(DailyRewardsTest, LateSpinPurchaseArrivesAtTheWheel) {
    _game.EnterLobby();
    _game.WaitFor("Open day 3");
    _game.Pass(1);
    OpenDay();
    for (const char* const button : {"DailyRewards", "ClaimDaily", "SpinDaily"}) _game.Press(button);
    _game.WaitFor("SpinGolden");
    while (!_game.Shows("BuyTurn")) _game.TapRepeatedly("SpinGolden");
    // The request to buy is refused, and "Ok" closes the message about it. As far as the client
    // knows, nothing was bought.
    _game.server.RefuseNext("PurchaseIntent", 5);
    for (const char* const button : {"BuyTurn", "Pay", "Ok"}) _game.Press(button);
    pellavo::ShopPurchaseConsume late;
    *late.mutable_receiveditems() = practice::Grant(_game.OnServer(), {{"goldenSpinTokens", 1}});
    // The server has already added the spin to its own wallet. This push tells the client about
    // it.
    _game.OnServer().Push(late);
    // The last press is the actual check: "SpinGolden" has to be back on the wheel in place of
    // "BuyTurn".
    for (const char* const button : {"Claim", "SpinGolden"}) _game.Press(button);
}

// The note about the Messenger's friend request disappears after a while. The player would miss it if it appeared
// behind the calendar.
TEST_F(DailyRewardsTest, MessengerRequestWaitsForCalendar) {
    _game.EnterLobby(1);
    _game.OnServer().Change<pellavo::UserStateGetBeforeResponse>().add_guides("tooltip_lobby_quibb_request");
    _game.StartAgain();
    _game.WaitFor("Open day 3");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("ToasterBuddyAsk"));
    OpenDay();
    _game.WaitFor("ToasterBuddyAsk");
}

// Has its own game instead of the fixture's, because it needs another level and day. The guides
// come one after the other, on the box office and on the daily wheel. Each is read first and
// dismissed with "GoOn", and only then is the button of its screen pressed.
TEST(FirstDayTest, GuidesExplainFirstDailyRewards) {
    Game game{{}, "assets", {.seed = 3, .level = 5, .more = {"--day 2"}}};
    game.EnterLobby(2);
    practice::Player& he = game.OnServer();
    for (const char* const guide : {"newlobby_dailyrewardpopup", "newlobby_dailyspinpopup"})
        he.Change<pellavo::UserStateGetBeforeResponse>().add_guides(guide);
    game.StartAgain();
    game.WaitFor("Open day 2");
    game.Pass(1);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Press("DailyRewards");
    const auto read = [&](const char* hint, const char* words, const char* picture) {
        game.WaitFor(hint);
        EXPECT_TRUE(game.Shows(words));
        game.Pass(0.6);
        game.CheckScreen(picture);
    };
    read("guide.newlobby_dailyrewardpopup", "CoinAmount", "first-day-coins");
    game.Press("GoOn");
    game.Press("ClaimDaily");
    read("guide.newlobby_dailyspinpopup", "+5%", "first-day-wheel");
    game.Press("GoOn");
    game.Press("SpinDaily");
    game.WaitFor("SpinPrize");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// Refuses the requests along the path once each. A refusal must neither pay out on the client
// alone nor use up the reward. The client goes on to the next reward in the meantime, and what was
// refused is claimed with a second visit.
TEST_F(DailyRewardsTest, RefusedRewardsCanBeClaimedAgain) {
    _game.EnterLobby();
    _game.server.RefuseNext("DailyClaimClaimDaily", 1);
    _game.Press("OpenDay");
    _game.WaitFor("DefaultSystemAlert");
    _game.Press("Ok");
    _game.server.RefuseNext("GoldenSpinFetch", 1);
    _game.Press("DailyRewards");
    _game.server.RefuseNext("DailyClaimClaimVc", 1);
    _game.Press("ClaimDaily");
    _game.WaitFor("DefaultSystemAlert");
    _game.Press("Ok");
    _game.server.RefuseNext("DailyClaimClaimSpin", 1);
    _game.Press("SpinDaily");
    // After the daily spin, the popup would show the golden wheel. The server has refused to send that wheel, so the
    // popup closes.
    _game.WaitUntil([] { return !IsPopupOpen(); }, "the popup to close");
    _game.Pass(2);
    ExpectItemsMatchServer("after refused claims");
    // The player can still claim the coins and the spin that the server has refused.
    _game.Press("DailyRewards");
    _game.Press("ClaimDaily");
    _game.WaitFor("SpinDaily");
    ExpectItemsMatchServer("after the second try");
}

TEST_F(DailyRewardsTest, UnusedDailySpinIsHighlightedAfterRestart) {
    // Looks up the tile at each call, because a restart builds the lobby anew and an old pointer
    // would no longer be valid.
    const auto isCalled = [] {
        return stage::Get<stage::Scene>().Find("DailyRewards")->Find<LobbyTile>()->Reason().has_value();
    };
    _game.EnterLobby();
    OpenDay();
    _game.Press("DailyRewards");
    _game.Press("ClaimDaily");
    _game.WaitFor("SpinDaily");
    // The restart discards what the client knew, so the unused spin now has to come from the
    // server's answer.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    EXPECT_TRUE(isCalled());
    _game.Press("DailyRewards");
    // The coins are already claimed, so the popup opens at the daily wheel and "ClaimDaily" isn't
    // pressed again.
    _game.Press("SpinDaily");
    _game.WaitFor("SpinGolden");
    // The tile is quiet even though a golden spin is still on offer.
    EXPECT_FALSE(isCalled());
}

TEST_F(DailyRewardsTest, RefusedGoldenSpinIsNotLost) {
    _game.EnterLobby();
    OpenDay();
    _game.Press("DailyRewards");
    _game.Press("ClaimDaily");
    _game.Press("SpinDaily");
    _game.WaitFor("SpinGolden");
    _game.server.RefuseNext("GoldenSpinClaim", 1);
    _game.Press("SpinGolden");
    _game.WaitFor("DefaultToaster");
    _game.WaitUntil([] { return !IsPopupOpen(); }, "the popup to close");
    // The refused spin must stay in both balances: the client may not keep the token deducted.
    ExpectItemsMatchServer("after the refusal");
    _game.Press("DailyRewards");
    _game.Press("SpinGolden");
    _game.WaitFor("SpinPrize");
    _game.Pass(5);
    ExpectItemsMatchServer("after the second try");
}

TEST_F(DailyRewardsTest, DailyRewardsStayUsableAfterGiftCardPopup) {
    // Sends a gift card, whose popup covers the daily rewards, and claims it. The popup below must
    // then look and work as it did before. The test does this twice, on the box office and on the
    // daily wheel.
    const auto coverForAMoment = [this] {
        pellavo::MailboxMessage card;
        card.set_type("pvBucksGift");
        *card.mutable_package()->mutable_items() = practice::MakeItems({{"voucherCents", 500}});
        practice::SendMail(_game.OnServer(), card);
        _game.WaitFor("PVBucksRedeemPopup");
        _game.Press("Claim");
        _game.WaitUntil([this] { return !_game.Shows("PVBucksRedeemPopup"); }, "the gift card to close");
        _game.Pass(1);
    };
    _game.EnterLobby();
    OpenDay();
    _game.Press("DailyRewards");
    _game.WaitFor("ClaimDaily");
    _game.Pass(1);
    coverForAMoment();
    for (const char* const amount : {"CoinAmount", "CreditAmount"})
        EXPECT_EQ(stage::Get<stage::Scene>().Find(amount)->Find<stage::Text>()->ShownColor().a, 1) << amount;

    _game.Press("ClaimDaily");
    _game.WaitFor("SpinDaily");
    _game.Pass(1);
    coverForAMoment();
    EXPECT_FALSE(_game.Shows("Clouds")) << "the clouds hide the arrow that marks the prize";
    EXPECT_TRUE(_game.TryPress("Info"));
}

TEST_F(DailyRewardsTest, OpenCalendarRestartsWhenStreakIsLost) {
    // The time is computed for each answer, so the streak is lost one minute after the server
    // sends it.
    _game.server.quirks.change = [&](google::protobuf::Message& message) {
        const auto soon = _game.server.UtcNow() + std::chrono::minutes(1);
        if (auto* const answer = dynamic_cast<pellavo::DailyClaimFetchResponse*>(&message))
            answer->mutable_dailyclaim()->set_nextdailyretentionlossat(soon.time_since_epoch().count());
    };
    _game.EnterLobby();
    _game.WaitFor("Open day 3");
    // This is still within the minute, so the calendar must not change yet. The last wait then
    // crosses the limit while the popup is open.
    _game.Pass(50);
    EXPECT_TRUE(_game.Shows("Open day 3"));
    _game.WaitFor("Open day 1");
}

TEST_F(DailyRewardsTest, CalendarWithoutRewardStaysClosed) {
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::DailyClaimFetchResponse*>(&message))
            answer->mutable_dailyclaim()->set_nextdailyclaimday(0);
    };
    _game.EnterLobby();
    _game.WaitFor("WorldTour");
    // The calendar opens by itself in the lobby, so give it time before checking that it didn't.
    _game.Pass(3);
    EXPECT_FALSE(IsPopupOpen());
}

// The server closes the player's room, and the game passes through the lobby on the way to the next one. The calendar
// must not open there.
TEST(CalendarTest, CalendarWaitsWhilePassingThroughLobby) {
    using namespace std::chrono_literals;
    // The game starts five minutes before midnight. The 400 seconds below are more than the
    // remaining 300, so a new day begins while the player is in the room, and its reward is due.
    Game game({}, "assets",
        {.start = std::chrono::sys_days{std::chrono::January / 1 / 2025} + 23h + 55min, .seed = 3, .level = 16});
    game.EnterLobby(2);
    const auto rooms = Game::GetFeature<RoomFeature>();
    rooms->JoinRoom(1);
    game.WaitFor("Buy 1");
    game.skipsIdleFrames = true;
    game.Pass(400);
    std::string opened;
    const auto shown = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
        [&](PopupControllerBase& popup) { opened += popup.ClassName(); });
    game.OnServer().PushInRoom(pellavo::InstanceAboutToClose());
    game.WaitUntil([&] { return IsIn(StateId::Lobby); }, "the lobby to open");
    game.WaitUntil([&] { return IsIn(StateId::Room); }, "the room to open");
    game.Pass(5);
    EXPECT_EQ(opened, "");
    rooms->LeaveRoom();
    // Shows that a reward was due all along. Otherwise the check for popups would pass for the
    // wrong reason.
    game.WaitFor("OpenDay");
}

TEST(CalendarTest, ShowsTheWeekOfTheCurrentDay) {
    const std::vector<std::string> ten{"1", "2", "3", "4", "5", "6", "7", "8", "9", "10"};
    const struct {
        int day, week, weekDay;
        const char* last;
    } days[] = {{0, 0, 0, "7"}, {6, 0, 6, "7"}, {7, 1, 0, "10"}, {8, 1, 1, "10"}};
    // Days count from 0. Day 7 begins the second week: 7 / 7 = 1 and 7 % 7 = 0. The last place of
    // that week would be index 7 + 6 = 13, past the end of the ten days, so the asset of the last
    // day, "10", is expected there.
    for (const auto& [day, week, weekDay, last] : days) {
        const RewardCalendarModel model{.Day = day, .Days = ten, .Weeks = {}};
        EXPECT_EQ(model.WeekIndex(), week) << day;
        EXPECT_EQ(model.WeekDayIndex(), weekDay) << day;
        EXPECT_EQ(model.DayAsset(DaysOfAWeek - 1), last) << day;
    }
}

TEST(CalendarTest, ShowsWeekNumberWithAnyTabs) {
    // The calendar may have tabs for all weeks, or none. The tab of the current week may be missing.
    const struct {
        int week;
        std::string tabs;
    } calendars[] = {{2, ""}, {2, "1234"}, {2, "1-34"}, {10, "1234"}};
    for (const auto& [week, tabs] : calendars) {
        const std::string name = std::to_string(week) + "-tabs-" + tabs;
        SCOPED_TRACE(name);
        Game game{{}, "assets", {.seed = 3, .level = 16, .more = {"--day 10"}}};
        game.server.quirks.change = [&](google::protobuf::Message& message) {
            auto* const answer = dynamic_cast<pellavo::DailyClaimFetchResponse*>(&message);
            if (!answer) return;
            // This is the third day of the week, counted from 1: week 2 gives 7 + 3 = 10, and week
            // 10 gives 63 + 3 = 66. The button therefore reads "Open day 3" for each calendar.
            answer->mutable_dailyclaim()->set_nextdailyclaimday((week - 1) * DaysOfAWeek + 3);
            auto& calendar = *answer->mutable_dailycalendar();
            // Doubles the days until there are enough, as merging appends repeated fields. Seven
            // days would become 14 for week 2, and 112 for week 10, which needs 70. The copy is
            // needed because a message must not be merged into itself. The answer must have at
            // least one day to begin with.
            while (calendar.days_size() < week * DaysOfAWeek)
                calendar.MergeFrom(pellavo::DailyClaimFetchResponse::DailyCalendar(calendar));
            // Merging has multiplied the weeks, too.
            calendar.clear_weeks();
            // Add tabs that have an image but no text. A "-" stands for a tab without an image.
            for (const char tab : tabs)
                calendar.add_weeks()->mutable_asset()->set_name(tab == '-' ? "" : "RewardCalendarWeek");
        };
        game.EnterLobby();
        game.WaitFor("Open day 3");
        game.WaitFor("Week " + std::to_string(week));
        game.Pass(1);
        // If there are tabs, the one of the first week says that it's over.
        EXPECT_EQ(CompareWithScreen({{"Week(Clone)/Object/Over", tabs.empty() ? "" : "check"}}), "");
        auto* const first = stage::Get<stage::Scene>().Find("Week(Clone)");
        // Without tabs there may be no first week to find, so a null pointer is fine here.
        EXPECT_FALSE(first && IsSeen(*first->Descendant("Now"))) << "the first week is marked as the current one";
        game.CheckScreen("calendar-week-" + name);
        stage::Get<stage::Surface>().Resize(1080, 2400);
        game.Pass(0.1);
        const stage::Object& row = *stage::Get<stage::Scene>().Find("RewardCalendarInfo(Clone)")->Descendant("Weeks");
        const stage::RectTransform& last = *row.Child(row.ChildCount() - 1)->GetRect();
        EXPECT_LT(last.BoundsIn(*row.GetRect()).Max().x, row.GetRect()->LocalRect().Max().x + 1)
            << "the last tab is outside its row";
    }
}

TEST(WheelTest, WheelStopsAtSliceFromServer) {
    // The twelve slices are 30 degrees apart. For slice 3, the last stretch must end 90 degrees
    // short of a full turn, for example after 630 degrees: 720 - 630 = 90.
    for (int slice = 0; slice < 12; ++slice)
        EXPECT_FLOAT_EQ(std::fmod(2 * 360 - LastStretch(slice, 12), 360.0f), static_cast<float>(slice) * 30);
    // The wheel must begin to slow down at the speed that it already has, and come to a complete stop.
    EXPECT_NEAR(SlowDown(0.001f, 1.6f) / 0.001f, 1.6f, 0.01f);
    EXPECT_FLOAT_EQ(SlowDown(1, 1.6f), 1);
    // Compares the end with a moment just before it. If the two hardly differ, the speed there is
    // 0, and the wheel doesn't stop with a jerk.
    EXPECT_NEAR((SlowDown(1, 1.6f) - SlowDown(0.999f, 1.6f)) / 0.001f, 0, 0.01f);
}

}  // namespace
}  // namespace Engine
