/*
 * Runs a whole game against a practice server and checks how mail is classified, worded, sorted
 * and sent. One test reads the mail kind table directly and another calls the text helpers without
 * a game. The others enter the lobby first, because they need the running features, then drive the
 * inbox or the friend picker and compare what the screen shows. Each test that needs a game builds
 * its own, so letters, friends and gift counts don't carry over.
 */
#include "game/mail/mail_kinds.h"

#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "game/player/blocked_user.h"
#include "practice/features/mail.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/scene/object.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

TEST(MailKindsTest, EachLetterTypeHasItsPopupAndRow) {
    // A kind can open a popup, have an inbox row, or both: "gift" has only a row, "bulletin" only
    // a popup, "deposit" both. Kinds without a row expect an empty card name. Several types can
    // share a card, as "deposit" and "refund" do. The last entry, "Gift", differs from "gift" only
    // in case and must match nothing, yet KindOf still has to return a usable kind for it.
    const struct {
        const char* type;
        bool opens, isListed;
        std::string card;
    } Types[] = {
        {"gift", false, true, "MessageGift"},
        {"buddy", false, true, "MessageOffer"},
        {"collectible", false, true, "MessageCollectible"},
        {"deposit", true, true, "MessageDeposit"},
        {"refund", true, true, "MessageDeposit"},
        {"purchaseCashbackVoucher", true, true, "MessageDeposit"},
        {"claimPurchase", true, true, "MessageClaimPurchase"},
        {"tournamentReward", true, true, "MessageTournament"},
        {"cardTournamentReward", true, true, "MessageTournament"},
        {"system", true, true, "MessageSystem"},
        {"gameSummary", true, true, "MessageLostGame"},
        {"pvBucksGift", true, true, "PVBucksMailboxMessage"},
        {"bulletin", true, false, ""},
        {"vip", true, false, ""},
        {"globalCollectible", false, true, "MessageGlobalCollectible"},
        {"engagementKey", true, false, ""},
        {"punchcardProgress", true, false, ""},
        {"highwayPassSeasonEndNoRewards", true, false, ""},
        {"Gift", false, false, ""},
    };
    Game game;
    game.EnterLobby();
    for (const auto& expected : Types) {
        // Adds the type to each failure message, since the expectations below are the same for
        // every entry.
        SCOPED_TRACE(expected.type);
        const MailKind& kind = Game::GetFeature<InboxFeature>()->KindOf(expected.type);
        EXPECT_EQ(kind.Show != nullptr, expected.opens);
        EXPECT_EQ(kind.IsListed(), expected.isListed);
        EXPECT_EQ(kind.CardAsset, expected.card);
    }
}

TEST(MailKindsTest, OnlyFirstThreeSendersAreNamed) {
    using namespace InboxUtils;
    const std::vector<std::string> names{"Ann", "Bo", "Cy", "Di", "Ed"};
    // The index is the number of names passed: entry 0 is for an empty list, and entry 4 takes Ann
    // to Di, naming three and counting one. The last two entries cover singular "friend" and
    // plural "friends".
    const char* const Senders[] = {
        "", "Ann", "Ann and Bo", "Ann, Bo, Cy", "Ann, Bo, Cy and 1 other friend", "Ann, Bo, Cy and 2 other friends"};
    for (std::size_t count = 0; count < std::size(Senders); ++count)
        EXPECT_EQ(
            GetSendersString({names.begin(), names.begin() + static_cast<std::ptrdiff_t>(count)}), Senders[count]);
    // With true as the second argument, the same five names end in "and others" instead of a
    // count.
    EXPECT_EQ(GetUsersString(names, true), "Ann, Bo, Cy and others");
    // The number of receivers decides between "a Coin" and "Coins".
    EXPECT_EQ(GetSendMessage(ItemType::Coins, {"Ann"}), "You sent a Coin to Ann");
    EXPECT_EQ(GetSendMessage(ItemType::Coins, {"Ann", "Bo"}), "You sent Coins to Ann and Bo");
}

// Gifts come first, by kind, then the most important letters. New letters don't change the order of the others.
TEST(MailKindsTest, InboxSortsGiftsFirstThenByImportance) {
    Game game;
    game.EnterLobby();
    // Every letter comes from the same sender, so only type, gift type and display order vary.
    const auto send = [&](const std::string& type, const std::string& giftType, int order) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        letter.set_gifttype(giftType);
        letter.set_displayorder(order);
        practice::SetSender(game.server, practice::MessengerId, letter);
        practice::SendMail(game.OnServer(), letter);
    };
    send("buddy", "", 2);
    send("collectible", "", 5);
    send("gift", "powerUpRank", 0);
    send("gift", "coin", 0);
    game.Press("Inbox");
    game.Pass(1);
    // These arrive while the inbox is already open. The buddy letter has the highest display
    // order, 9, yet must not move ahead of the collectible with 5, while the new gift still joins
    // the gifts at the top.
    send("buddy", "", 9);
    send("gift", "bingoCredit", 0);
    game.Pass(1);
    std::string order;
    const stage::Object& list = *stage::Get<stage::Scene>().Find("Letters/Viewport/Content");
    // Eleven characters keep "MessageGift" whole and cut "MessageCollectible" to "MessageColl".
    // The comparison is exact, so it also fixes the number of rows.
    for (std::size_t i = 0; i < list.ChildCount(); ++i) order += list.Child(i)->Name().substr(0, 11) + " ";
    EXPECT_EQ(order, "MessageGift MessageGift MessageGift MessageColl ");
}

// The player can send each friend three gifts a day. After that, the player can still send them souvenirs, but "All"
// doesn't select them.
TEST(MailKindsTest, PickerExcludesFriendsAtGiftLimit) {
    Game game({}, "assets", {.seed = 1, .level = 8});
    game.EnterLobby();
    const auto inbox = Game::GetFeature<InboxFeature>();
    for (int i = 0; i < 3; ++i)
        inbox->SendRequest({.Type = "gift", .Receivers = {practice::MessengerId}, .GiftType = "coin"}, {});
    // The picker must not open while a send is still unanswered, because this case depends on all
    // three gifts having been sent.
    game.WaitUntil([&] { return !inbox->IsWaitingSendResponse(); }, "the gifts to be sent");
    inbox->ShowSelectFriendsPopup(ItemType::Coins, 3, {});
    game.WaitFor("Had");
    game.Pass(1);
    game.TryPress("The Messenger");
    game.Pass(0.2);
    // The tap on a friend at the limit leaves the count at 0 of 3.
    EXPECT_EQ(CompareWithScreen({{"Count/Chosen", "0/3"}, {"Object/Gift", "icons/coins"}, {"All/Caption", "All"}}), "");
    game.Press("Close");
    game.Pass(1);
    inbox->ShowSelectFriendsPopup(ItemType::Collectible, 1, {});
    game.WaitFor("0/1");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"All/Caption", ""}}), "") << "there is only one to give";
    game.Press("Close");
    game.Pass(1);
    // With room for three, "All" has a caption again, but pressing it must leave the count at 0.
    inbox->ShowSelectFriendsPopup(ItemType::Collectible, 3, {});
    game.Press("All");
    game.Pass(1);
    EXPECT_TRUE(game.Shows("0/3"));
    game.Press("The Messenger");
    // Two taps in quick succession count as one selection. The tap after the half-second pause is
    // a separate one and does deselect, taking 1/3 back to 0/3.
    game.Press("The Messenger");
    game.Pass(0.5);
    EXPECT_TRUE(game.Shows("1/3")) << "the second tap must not deselect the friend";
    game.Press("The Messenger");
    game.Pass(0.2);
    EXPECT_TRUE(game.Shows("0/3"));
}

TEST(MailKindsTest, OnlineTabHidesBlockedPlayers) {
    Game game;
    game.EnterLobby();
    const auto friends = Game::GetFeature<BuddyFeature>();
    // Both friends are online, so only the block can explain Bo missing from the online tab. The
    // differing permission ids give Ann a padlock and Bo the friends icon.
    friends->AddBuddy({.UserId = 7001, .Name = "Ann", .IsOnline = true, .PassportViewPermissionId = 1});
    friends->AddBuddy({.UserId = 7002, .Name = "Bo", .IsOnline = true, .PassportViewPermissionId = 2});
    friends->AddBlockedUser(BlockedUser("", "", "Bo", 7002, "", ""));
    Game::GetFeature<InboxFeature>()->ShowSelectFriendsPopup(ItemType::Coins, 3, {});
    game.WaitFor("Bo");
    game.Pass(1);
    game.CheckScreen("picker");
    // The tab shown first still lists the blocked friend. Values from successive rows are joined
    // with a bar, in row order.
    EXPECT_EQ(CompareWithScreen({{"Object/Name", "Ann|Bo"}, {"Face/Passport", "padlock|icons/friends"}}), "");
    game.Press("OnlineTab");
    game.WaitFor("Ann");
    EXPECT_FALSE(game.Shows("Bo"));
}

}  // namespace
}  // namespace Engine
