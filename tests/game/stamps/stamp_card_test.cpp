// The stamp card: one stamp for every two dollars.
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/mail/mail_message.h"
#include "game/payments/payments_service.h"
#include "game/player/user_level_feature.h"
#include "game/shop/purchase_consume_feature.h"
#include "game/stamps/stamp_card_feature.h"
#include "game/stamps/stamp_card_popup.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "protocol/sharedPunchcard.pb.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// The rows fit a count that adds ten cents to the price, rounds the ratio to whole cents, divides
// and drops the rest. At one dollar a stamp, 989 cents become 999 and give 9 stamps, while 990
// become 1000 and give 10. The ratios 0.025 and 0.035 become 2 and 4 cents, with halves going to
// the even number, so that 90 cents give 100 / 2 = 50 and 100 / 4 = 25 stamps. A ratio of zero
// gives no stamps instead of a division by zero.
TEST(StampCardTest, PriceDeterminesTheStamps) {
    constexpr struct {
        int cents;
        float dollarsForAStamp;
        int stamps;
    } Prices[] = {{99, 1, 1}, {499, 1, 5}, {989, 1, 9}, {990, 1, 10}, {499, 2, 2}, {1999, 2, 10}, {99, 2, 0},
        {90, 0.025f, 50}, {90, 0.035f, 25}, {99, 0, 0}};
    for (const auto& [cents, ratio, stamps] : Prices)
        EXPECT_EQ(StampCardFeature::CalculateStamps(cents, ratio), stamps) << cents << " at " << ratio;
}

// A filter names the packs that earn nothing, so a pack gets stamps when IsFiltered returns false.
// The limit 3 itself still passes and 4 doesn't. The list {2, 5} is no range, because 3 passes
// between its ends. In the last kind of filter the category stays 1, and only the goods make the
// difference.
TEST(StampCardTest, FilteredPacksEarnNoStamps) {
    pellavo::Items gems;
    gems.mutable_container()->mutable_currencies()->mutable_gems()->add_data()->set_amount(5);
    StampCardServerFilterConfig above, one, withGems, none;
    // Each filter has a single switch turned on, so that a row tests one rule alone. The filter
    // without a switch lets everything in its row through, even category 9.
    above.UseAboveMarketingFilter = one.UseSpecificMarketingFilter = withGems.UseIfItemInPackageFilter = true;
    above.AboveMarketingCategory = 3;
    one.SpecificMarketingCategory = {2, 5};
    withGems.IfItemInPackage = {ItemType::Gems};
    // The rows refer to the filters and goods above instead of copying them. The row with {} binds
    // its reference to a temporary, which lives as long as the array because the array is
    // initialized with braces.
    const struct {
        const StampCardServerFilterConfig& filter;
        int category;
        const pellavo::Items& goods;
        bool isFiltered;
    } Packs[] = {{above, 3, gems, false}, {above, 4, gems, true}, {one, 3, gems, false}, {one, 5, gems, true},
        {withGems, 1, gems, true}, {withGems, 1, {}, false}, {none, 9, gems, false}};
    for (const auto& pack : Packs) EXPECT_EQ(pack.filter.IsFiltered(pack.category, pack.goods), pack.isFiltered);
}

// The stamps in the second column were there before, and those in the third are added to them.
// With 3 and 4 stamps on a card of ten, the first line of six takes the 3 old ones and 3 new ones,
// and the last new one goes to the second line. An odd place goes to the first line, as 9 = 5 + 4
// shows. The last number of a line is 0 until the card is full. Then the second line has one less
// than the length of the first: 6 - 1 = 5, or 5 - 1 = 4.
TEST(StampCardTest, StampsAreSplitIntoTwoLines) {
    const struct {
        int required, stamped, justStamped;
        std::vector<StampLine> lines;
    } Cards[] = {
        {10, 0, 0, {{6, 0, 0, 0}, {4, 0, 0, 0}}},
        {10, 3, 4, {{6, 3, 3, 0}, {4, 0, 1, 0}}},
        {10, 7, 2, {{6, 6, 0, 0}, {4, 1, 2, 0}}},
        {10, 7, 3, {{6, 0, 6, 0}, {4, 0, 4, 5}}},  // On a full card, all stamps drop into place again.
        {9, 0, 9, {{5, 0, 5, 0}, {4, 0, 4, 4}}},
    };
    for (const auto& card : Cards)
        EXPECT_EQ(SplitStamps(card.required, card.stamped, card.justStamped), card.lines)
            << card.stamped << " and " << card.justStamped << " of " << card.required;
}

// Buys a pack without the shop's screens and hands the result to the feature that opens the
// parcel's popup, for which the tests wait afterwards. The pack has to be in the catalogue,
// because the result of the lookup is dereferenced at once.
void Buy(const std::string& pack) {
    Game::GetService<PaymentsService>()->Purchase(*Game::GetFeature<GameContentFeature>()->TryGetShopPackByHri(pack),
        [](const PurchaseResult& result) { Game::GetFeature<PurchaseConsumeFeature>()->Consume(result); });
}

// The player gets the reward of a full stamp card whether they claim it or close the card. In both cases, the card then
// disappears.
TEST(StampCardTest, FullCardPaysItsReward) {
    // Both rounds take the same way to the full card and part only at its last button. The screens
    // are compared just in the first round.
    for (const bool claims : {true, false}) {
        SCOPED_TRACE(claims);
        Game game({}, "assets", {.seed = 1, .level = 7});
        game.EnterLobby(2);
        practice::Player& player = game.OnServer();
        if (claims) {
            game.CheckScreen("offers-stamp-card-tile");
            EXPECT_EQ(CompareWithScreen({{"StampCard/Body/Plate", "plate"}}), "");
            game.Press("Shop");
            game.Pass(1);
            game.CheckScreen("offers-stamps-in-shop");
            EXPECT_EQ(CompareWithScreen({{"Object/StampCount", "1|2|5"}}), "");
            game.Press("Close");
        }
        game.Press("StampCard");
        game.WaitFor("0/10");
        if (claims) {
            game.CheckScreen("offers-stamp-card-empty");
            EXPECT_EQ(
                CompareWithScreen({{"Page/Count", "0/10"}, {"Left/Time", "11d"}, {"Place(Clone)/Stamp", ""},
                    {"Place(Clone)/Number", "1|2|3|4|5|6|7|8|9|10"}, {"Paper/Prize/Chest", "chests/mythical-closed"},
                    {"Reward/InventoryItemPair/InventoryItemPair text", "50|"}, {"Paper/Claim", ""},
                    {"Paper/GoOn", "button"}}),
                "");
        }
        game.Press("GoOn");
        game.Pass(1);
        // The first purchase goes through the shop itself, which the card's own button has opened.
        // It brings five of the ten stamps, and the second purchase of the same pack brings the
        // rest.
        for (const char* const button : {"Gems", "Buy bag_of_gems", "Claim"}) game.Press(button);
        game.WaitFor("5/10");
        game.Pass(3);
        if (claims) {
            game.CheckScreen("offers-stamp-card-half");
            EXPECT_EQ(CompareWithScreen({{"Page/Count", "5/10"},
                          {"Place(Clone)/Stamp", "offers/stamp|offers/stamp|offers/stamp|offers/stamp|offers/stamp"},
                          {"Paper/Claim", ""}, {"Paper/GoOn", "button"}, {"StampsPlate/Stamps", "5/10"}}),
                "");
        }
        game.Press("GoOn");
        game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Object/StampCount", "1|2"}}), "") << "five stamps fill the card now";
        game.Press("Close");
        game.Pass(1);
        EXPECT_TRUE(game.Shows("5/10"));

        // These amounts are taken after the first parcel has been claimed and before the card is
        // full, so that the differences below contain the card's reward.
        const std::int64_t credits = Game::Held(ItemType::BingoCredits),
                           chests = practice::Held(player, "chests/velvet");
        Buy("bag_of_gems");
        game.WaitFor("ShopPurchaseConfirmPopup");
        game.Pass(1);
        EXPECT_EQ(CompareWithScreen(
                      {{"Stamps/Full", "Your stamp card is full"}, {"Stamps/Number", ""}, {"Stamps/Title", ""}}),
            "");
        game.Press("Claim");
        game.WaitFor("HallStampCardPopup");
        game.Pass(1);
        // When the last stamp is in place, the chest jumps.
        const stage::Object* chest = nullptr;
        // Other objects may be called Chest too, so the parent's name and the visibility pick out
        // the prize on the open card.
        stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
            if (object.Name() == "Chest" && object.Parent()->Name() == "Prize" && IsSeen(object)) chest = &object;
        });
        ASSERT_TRUE(chest);
        // The height at rest has to be read before the jump, since the wait below measures against
        // it.
        const float floor = chest->GetTransform().Position().y;
        game.WaitUntil([&] { return chest->GetTransform().Position().y > floor + 0.1f; }, "the chest to jump");
        game.Pass(1);
        if (claims) {
            game.CheckScreen("offers-stamp-card-full");
            EXPECT_EQ(CompareWithScreen({{"Page/Count", "10/10"}, {"Place(Clone)/Stamp", "offers/stamp"},
                          {"Paper/Claim", "button"}, {"Paper/GoOn", ""}}),
                "");
        }
        // Closing the popup must pay as much as claiming does, so everything after this line is
        // the same for both rounds.
        game.Press(claims ? "Claim" : "Close");
        game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == credits + 50; }, "the credits to arrive");
        // The game and the server keep their own amounts. They have to agree, or the credits would
        // change with the next start.
        EXPECT_EQ(practice::Held(player, "bingoCredits"), Game::Held(ItemType::BingoCredits));
        EXPECT_EQ(practice::Held(player, "chests/velvet"), chests + 1);
        game.Pass(2);
        EXPECT_FALSE(game.Shows("StampCard"));
        // A restart loads the player's state anew. The card must stay away and the credits must
        // not be paid a second time.
        game.StartAgain();
        game.WaitFor("Play");
        game.Pass(3);
        EXPECT_FALSE(Game::GetFeature<StampCardFeature>()->IsEnabled());
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 50);
    }
}

TEST(StampCardTest, LettersInWrongOrderShowTheLatestCount) {
    Game game({}, "assets", {.seed = 1, .level = 7});
    game.EnterLobby(2);
    const auto card = Game::GetFeature<StampCardFeature>();
    // Makes a letter about progress from one count to another. It carries a copy of the current
    // card, so that only the count differs from the card that the game knows.
    const auto receive = [&](int before, int now) {
        pellavo::MailboxMessage letter;
        letter.set_type("punchcardProgress");
        letter.set_previouspunchcount(before);
        *letter.mutable_punchcard() = card->Card();
        letter.mutable_punchcard()->set_currentpunchcount(now);
        card->ReceiveLetter(std::make_shared<MailMessage>(letter));
    };
    // The lobby has tried to show new stamps before there were any, so the card opens as soon as the first letter
    // arrives. Later letters wait until OpenScheduledStampPopup is called again.
    receive(0, 1);
    game.WaitFor("1/10");
    game.Pass(1);
    game.PressKey(stage::Key::Escape);
    // The letter with the higher count comes first. The popup must show 7 afterwards, although the
    // letter that arrived last says 3.
    receive(3, 7);
    receive(1, 3);
    game.Pass(1);
    ASSERT_FALSE(game.Shows("HallStampCardPopup"));
    card->OpenScheduledStampPopup();
    game.WaitFor("7/10");
    game.Pass(1);
    game.PressKey(stage::Key::Escape);
    // These two letters come in the right order, and one popup shows the result of both.
    receive(7, 8);
    receive(8, 9);
    game.Pass(1);
    card->OpenScheduledStampPopup();
    game.WaitFor("9/10");
}

// The game restarts after the player has filled the stamp card. The letter with the reward arrives before the card, and
// has to wait for it.
TEST(StampCardTest, FullCardOpensAfterARestart) {
    Game game({}, "assets", {.seed = 1, .level = 7});
    game.EnterLobby(2);
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    Buy("sack_of_coins");
    game.WaitFor("ShopPurchaseConfirmPopup");
    // Close the connection, so that nothing more reaches the server before the restart.
    game.OnServer().Drop();
    // The delay has to be set before the restart, because it applies to the next request of this
    // kind. It holds back the player's state, so that the letter gets ahead of it.
    game.server.DelayNext("UserStateGetAfter", 6);
    game.StartAgain();
    game.WaitFor("10/10");
    // The first claim is refused, and Ok closes the message about it. The reward must still be
    // there for the second claim.
    game.server.RefuseNext("MailboxClaim", 5);
    game.Press("Claim");
    game.Press("Ok");
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == credits + 50; }, "the credits to arrive");
}

TEST(StampCardTest, NewCardReplacesTheOldAtMidnight) {
    // One minute before the current cards end.
    const auto start = std::chrono::sys_days{std::chrono::January / 12 / 2026} - std::chrono::minutes{1};
    Game game({}, "assets", {.start = start, .seed = 1, .level = 6});
    game.EnterLobby(2);
    const auto stamps = Game::GetFeature<StampCardFeature>();
    EXPECT_FALSE(stamps->IsEnabled());
    // This changes the player on the server. The event raised after it tells the game about the
    // new level, upon which the first card appears.
    practice::LiftToLevel(game.OnServer(), 7);
    Game::GetFeature<UserLevelFeature>()->OnUserLevelChanged.Raise(7);
    game.WaitUntil([&] { return stamps->IsEnabled(); }, "the first stamp card");
    const std::int64_t end = stamps->Card().endsat();
    // The player buys something before midnight. They claim the parcel after midnight, when a new stamp card has begun.
    Buy("bag_of_gems");
    game.WaitFor("ShopPurchaseConfirmPopup");
    // Midnight is 60 seconds after the start, so 75 seconds are enough to pass it while the parcel
    // is still unclaimed.
    game.Pass(75);
    EXPECT_GT(stamps->Card().endsat(), end);
    game.Press("Claim");
    game.Pass(3);
    EXPECT_TRUE(game.Shows("StampCard"));
    // The stamps belonged to the card at the time of the purchase, so a late claim must not put
    // them on the new one.
    EXPECT_EQ(stamps->Card().currentpunchcount(), 0);
}

// The player buys something after one stamp card has ended, and before the game knows the next one. The shop's button
// still promised stamps, so they count for the next card.
TEST(StampCardTest, PurchaseBetweenCardsCountsForTheNext) {
    const auto start = std::chrono::sys_days{std::chrono::January / 12 / 2026} - std::chrono::minutes{1};
    Game game({}, "assets", {.start = start, .seed = 1, .level = 7});
    game.EnterLobby(2);
    const auto stamps = Game::GetFeature<StampCardFeature>();
    game.Press("Shop");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Object/StampCount", "1|2|5"}}), "");
    game.WaitUntil([&] { return !stamps->IsEnabled(); }, "the first stamp card to end");
    // The shop is still open from before. Its labels have to vanish when the card ends, not only
    // when the shop is opened again.
    EXPECT_EQ(CompareWithScreen({{"Object/StampCount", ""}, {"FullCard/Object/Object", ""}}), "");
    // Here the purchase itself falls after the end of the card, unlike in the test above, so its
    // stamps do count for the next one.
    Buy("bag_of_gems");
    game.WaitUntil([&] { return stamps->IsEnabled(); }, "the next stamp card");
    EXPECT_GT(stamps->Card().currentpunchcount(), 0);
}

// The player fills the stamp card just before midnight, and claims the parcel when the game has no card.
TEST(StampCardTest, CardFilledAsItEndsStillPays) {
    const auto start = std::chrono::sys_days{std::chrono::January / 12 / 2026} - std::chrono::minutes{1};
    Game game({}, "assets", {.start = start, .seed = 1, .level = 7});
    game.EnterLobby(2);
    const auto stamps = Game::GetFeature<StampCardFeature>();
    Buy("sack_of_coins");
    game.WaitFor("ShopPurchaseConfirmPopup");
    game.WaitUntil([&] { return !stamps->IsEnabled(); }, "the stamp card to end");
    game.Press("Claim");
    game.WaitFor("HallStampCardPopup");
    game.Pass(2);
    // The credits are read after the parcel has been claimed and before the card is, so that the
    // 50 can come only from the card.
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == credits + 50; }, "the credits to arrive");
    // The next card has to begin empty, with all ten stamps left, although the old one was paid
    // after its end.
    game.WaitUntil([&] { return stamps->IsEnabled() && stamps->GetStampsLeft() == 10; }, "the next stamp card");
}

}  // namespace
}  // namespace Engine
