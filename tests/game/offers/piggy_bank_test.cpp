// The piggy bank, from its first credits to the last tickle.
#include "practice/features/piggy_bank.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/piggy_bank_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_summary.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// The player tickles the piggy bank until it opens, or closes the popup after the first tickle. The credits arrive
// either way.
TEST(PiggyBankTest, CreditsArriveOnceHoweverItCloses) {
    Game game;
    game.EnterLobby(2);
    // An empty expected text means that the object shows nothing, so a piggy bank that isn't full
    // carries neither the full picture nor a price. CompareWithScreen returns "" when everything
    // matches.
    EXPECT_EQ(CompareWithScreen({{"Picture/Full", ""}, {"Object/Costs", "$"}}), "");
    EXPECT_EQ(TextAt("PiggyBank/Call"), "");
    EXPECT_TRUE(TextAt("PiggyBank/Body/Plate").starts_with("4d"));
    const auto boxes = Game::GetFeature<PiggyBankFeature>();
    practice::Player& player = game.OnServer();
    // The second pass needs no setup of its own: the purchase in the first pass leaves a new piggy
    // bank with 100 credits, the same amount the first pass began with.
    for (const bool tickles : {true, false}) {
        SCOPED_TRACE(tickles);
        pellavo::GameSummaryResponse summary;
        // Each unit is worth two credits, so 100 units offer 200. The piggy bank already holds 100
        // and takes at most 230, so it charges 130 and discards the other 70.
        practice::FillPiggyBank(player, 100, summary);
        EXPECT_EQ(summary.pigbankprogress().chargedbingocredits(), 130);
        EXPECT_EQ(summary.pigbankprogress().discardedbingocredits(), 70);
        // The summary isn't handed to the game here, so the game has to ask the server for the new
        // amount before it can show a full piggy bank.
        boxes->Fetch([](const auto&) {});
        game.WaitUntil([&] { return boxes->Data().IsCreditsFull(); }, "a full piggy bank");

        const std::int64_t before = Game::Held(ItemType::BingoCredits);
        EXPECT_EQ(CompareWithScreen({{"Picture/Full", "lobby/piggy-bank-full"}, {"Call/CallWords", "Full"}}), "");
        if (tickles) game.Press("PiggyBank");
        game.WaitFor("PiggyBankClaimPopup");
        // Check only the first popup: the second one opened right after the first purchase, and still shows the amount
        // from then.
        if (tickles) {
            EXPECT_EQ(CompareWithScreen({{"Saved/Amount", "230"}, {"Fill/Fill", "bar-gold"}, {"Stage/New", ""},
                          {"AtMost/Most", "230"}, {"Row/Price", "Open for $1.99"},
                          {"Paper/OfferWords", "It's full! When the next one comes, these credits are gone."}}),
                "");
            game.CheckScreen("offers-piggy-bank");
        }
        game.Press("Buy");
        game.Press("Pay");
        game.WaitFor("Tickle");
        EXPECT_EQ(CompareWithScreen({{"Offer/Stage/Piggy", ""}, {"Paper/OfferWords", ""}}), "")
            << "the offer has been sold";
        if (tickles) {
            // Counts the finished tickles. At 0 and 1 the words stay the same, at 2 they change to
            // "One more!" and two lamps are lit. The increment comes after the press, so the
            // expected sounds end in 1, 2 and 3.
            int laughs = 0;
            for (const char* const words : {"Tap it three times", "Tap it three times", "One more!"}) {
                EXPECT_EQ(TextAt("TapWords"), words);
                if (laughs == 2) {
                    EXPECT_EQ(CompareWithScreen({{"Lamp1/Lit1", "disc"}, {"Lamp2/Lit2", "disc"}}), "");
                }
                // The recorder must exist before the press, or it would miss the laugh.
                SoundRecorder sounds(game);
                game.Press("Tickle");
                game.Pass(0.1);
                EXPECT_TRUE(sounds.Heard("sfx_piggy_bank_tickle_" + std::to_string(++laughs)));
            }
            game.WaitFor("Claim");
            EXPECT_EQ(CompareWithScreen({{"BoxPlace/Tickle", "disabled"}}), "");
            game.CheckScreen("offers-piggy-bank-open");
            game.Press("Claim");
        } else {
            // One tickle instead of three, so the piggy bank never gets to its "Claim" button. The
            // wait below must succeed all the same.
            game.Press("Tickle");
            game.PressKey(stage::Key::Escape);
        }
        game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 230; }, "the credits to arrive");
        // The game and the server count the credits separately. If only one of them had booked the
        // purchase, or booked it twice, the two numbers would differ.
        EXPECT_EQ(practice::Held(player, "bingoCredits"), Game::Held(ItemType::BingoCredits));
        EXPECT_EQ(boxes->Data().CurrentBingoCredits, 100);
        EXPECT_GT(boxes->Data().EndsAt, 0) << "the next piggy bank must end at the same time";
        EXPECT_EQ(CompareWithScreen({{"Picture/Full", ""}, {"Call/CallWords", ""}}), "")
            << "the next piggy bank isn't full yet";
    }
}

// Buys a piggy bank that isn't full and closes it after one tickle. The stamp card must still
// appear with its first stamp, followed by the next piggy bank.
TEST(PiggyBankTest, ClosingEarlyStillEarnsTheStamp) {
    Game game({}, "assets", {.seed = 1, .level = 20});
    game.EnterLobby(1);
    game.Press("PiggyBank");
    game.WaitFor("Buy");
    EXPECT_EQ(
        CompareWithScreen({{"Saved/Amount", "100"}, {"Stage/New", "badge"}, {"Left/Time", "Next piggy bank in 4d"},
            {"Paper/OfferWords", "When the next one comes, these credits are gone."}}),
        "");
    // The explanation opens on top of the offer, so it has to be closed before "Buy" can be
    // pressed.
    game.Press("Info");
    game.WaitFor("info_PiggyBank");
    game.Press("Got it");
    game.Press("Buy");
    game.Press("Pay");
    game.WaitFor("Tickle");
    game.Press("Tickle");
    EXPECT_TRUE(game.Shows("JumpingCredit(Clone)"));
    game.Press("Close");
    // The stamp card shows one stamp of ten. The next popup comes only after "GoOn", and no button
    // of the piggy bank is pressed for it.
    game.WaitFor("1/10");
    game.Press("GoOn");
    game.WaitFor("PiggyBankClaimPopup");
}

// The player has paid for the piggy bank, but not received its credits. At the next start they arrive in a parcel, and
// the next piggy bank has begun.
TEST(PiggyBankTest, UndeliveredCreditsArriveAtNextStart) {
    Game game;
    game.EnterLobby(2);
    practice::Player& player = game.OnServer();
    pellavo::GameSummaryResponse summary;
    // Raises the server's amount from 100 to the limit of 230, which is what the parcel must
    // contain in the end.
    practice::FillPiggyBank(player, 100, summary);
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    // The game gets an empty answer to its purchase, so it has no credits to hand out before the
    // restart.
    game.server.AnswerNext("ShopPurchase", pellavo::ShopPurchaseResponse());
    game.Press("PiggyBank");
    game.Press("Buy");
    game.Press("Pay");
    game.Pass(1);
    game.StartAgain();
    game.WaitFor("ShopPurchaseConfirmPopup");
    // Checked before the parcel is claimed: the new piggy bank must not wait for the old credits
    // to be collected.
    EXPECT_EQ(Game::GetFeature<PiggyBankFeature>()->Data().CurrentBingoCredits, 100);
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 230; }, "the credits to arrive");
    EXPECT_EQ(practice::Held(player, "bingoCredits"), Game::Held(ItemType::BingoCredits));
}

// The piggy bank was full when this round ended, but the player has bought its credits since then.
TEST(PiggyBankTest, MailedRoundDoesntChangeIt) {
    Game game;
    game.EnterLobby(2);
    pellavo::GameSummaryResponse summary = UsualSummary();
    // The state of the piggy bank as it was at the end of the round: 230 credits, while the
    // player's current one holds 100.
    auto& then = *summary.mutable_pigbankprogress()->mutable_pigbank();
    then.set_active(true);
    then.set_currentbingocredits(230);
    Game::GetFeature<InboxFeature>()->OnGameSummaryReceive.Raise(summary, 1);
    // The ride shows that the game has taken in the summary. Without this wait, the check below
    // could pass simply because nothing had happened yet.
    game.WaitUntil([] { return IsIn(StateId::EndGame); }, "the ride to begin");
    EXPECT_EQ(Game::GetFeature<PiggyBankFeature>()->Data().CurrentBingoCredits, 100);
}

TEST(PiggyBankTest, ResetsOnSundayAtMidnight) {
    using namespace std::chrono;
    // January 5 is a Sunday, and the game starts two minutes before midnight.
    Game game({}, "assets", {.start = sys_days{January / 5 / 2025} + 23h + 58min, .seed = 1});
    game.EnterLobby(1);
    const auto boxes = Game::GetFeature<PiggyBankFeature>();
    pellavo::GameSummaryResponse summary;
    practice::FillPiggyBank(game.OnServer(), 10, summary);
    // Ten units add 20 credits to the first 100, so the first pass reads 120. The 120 seconds at
    // its end lead past midnight, and the second pass must read a new piggy bank with 100.
    for (const int credits : {120, 100}) {
        boxes->Fetch({});
        game.Pass(1);
        EXPECT_EQ(boxes->Data().CurrentBingoCredits, credits);
        game.Pass(120);
    }
    // The new piggy bank lasts until the midnight after the following Sunday, January 12. EndsAt
    // counts milliseconds since 1970.
    EXPECT_EQ(boxes->Data().EndsAt, milliseconds(sys_days{January / 13 / 2025}.time_since_epoch()).count());
}

// After a round, the player's car drives past the prizes. During this ride, a note says how many credits the player has
// saved. If the piggy bank is full, its popup opens after the ride.
TEST(PiggyBankTest, OpensAfterTheRideWhenFull) {
    Game game({}, "assets", {.seed = 1, .level = 20});
    game.EnterLobby(1);
    const auto boxes = Game::GetFeature<PiggyBankFeature>();
    pellavo::GameSummaryResponse summary;
    // 64 units are worth 128 credits, which brings the piggy bank from 100 to 228, two short of
    // its limit.
    practice::FillPiggyBank(game.OnServer(), 64, summary);
    boxes->Fetch({});
    game.WaitUntil([&] { return boxes->Data().CurrentBingoCredits == 228; }, "a piggy bank that is nearly full");
    Game::GetFeature<RoomFeature>()->JoinRoom(2);
    RoomPlayer player(game, 2);
    player.Buy(6);
    player.PlayRound();
    // Without a bingo, the checks below would have nothing to show, so the test stops here.
    ASSERT_GT(player.Bingos(), 0);
    // Two more credits fit.
    game.WaitFor("+2");
    // The note must name the credits that were added, not the total.
    EXPECT_FALSE(game.Shows("+230"));
    game.CheckScreen("offers-piggy-bank-note");
    EXPECT_EQ(CompareWithScreen({{"Note/Box", "lobby/piggy-bank-full"}}), "");
    EXPECT_FALSE(game.Shows("PiggyBankClaimPopup"));
    // Clicks through whatever the ride puts in the way. The popup is looked for before any button
    // is pressed, because it has a "Close" button too and would otherwise be closed unnoticed.
    const auto ridesOn = [&] {
        game.Pass(0.5);
        if (game.Shows("PiggyBankClaimPopup")) return true;
        for (const char* const way : {"ClaimButton", "Ok", "Close"})
            if (game.Shows(way)) game.TryPress(way);
        return false;
    };
    game.WaitUntil(ridesOn, "the full piggy bank to open after the ride");
    EXPECT_TRUE(boxes->Data().IsCreditsFull());
    EXPECT_TRUE(boxes->Data().ShopPack);
    game.WaitFor("230");
    // The next piggy bank opens by itself, too.
    for (const char* const button : {"Buy", "Pay", "Tickle", "Close", "GoOn", "Close"}) game.Press(button);
    game.WaitUntil([&] { return !game.Shows("PiggyBankClaimPopup"); }, "the lobby to appear");
    // Raising the event by hand saves playing a second round.
    Game::GetFeature<EndGameSummaryFeature>()->OnRideBegins.Raise();
    game.WaitFor("PiggyBankClaimPopup");
}

}  // namespace
}  // namespace Engine
