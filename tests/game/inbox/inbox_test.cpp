/*
 * Tests letters from their arrival to the reward. Tests usually put a letter into the player's
 * mail on the practice server, let game time pass until the inbox or a popup shows it, press
 * buttons, and compare the screen, the game's counters and the server's account. Letters can open
 * popups by themselves, which get in the way of the lobby's buttons, so many tests wait for these
 * or close them before they open the inbox. Others refuse, delay or repeat server messages,
 * restart the game, or follow the prizes of a round on the ride home.
 */
#include <set>

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/video_play_service.h"
#include "game/inbox/gift_center_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_feature.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/features/lost_rounds.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataMailboxMessagesAdded.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/system/dates.h"
#include "stage/system/preferences.h"
#include "stage/widgets/input.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Gives each test its own game, which has already entered the lobby. The helpers write to the
// server and return at once, so a test must let time pass before the game knows of a letter.
class InboxTest : public testing::Test {
protected:
    InboxTest() { game.EnterLobby(); }

    std::shared_ptr<InboxFeature> Inbox() { return Game::GetFeature<InboxFeature>(); }
    void Send(const std::string& type, practice::Amounts items) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        *letter.mutable_package()->mutable_items() = practice::MakeItems(items);
        practice::SendMail(game.OnServer(), letter);
    }
    // The senders are numbered from 0 in each call. Two calls with a count of 2 therefore bring
    // two gifts each from the same two people, not gifts from four.
    void SendGifts(int count, const std::string& giftType, practice::Amounts items) {
        for (int i = 0; i < count; ++i) {
            pellavo::MailboxMessage letter;
            letter.set_type("gift");
            letter.set_gifttype(giftType);
            practice::SetSender(game.server, practice::RegularId(i), letter);
            *letter.mutable_package()->mutable_items() = practice::MakeItems(items);
            practice::SendMail(game.OnServer(), letter);
        }
    }
    // Closes all popups that have opened by themselves.
    void CloseAll() {
        // Waits two seconds for the first popup and one second after each press for the next, and
        // ends as soon as there is no Close button to press. If the inbox is open, it is closed as
        // well.
        for (game.Pass(2); game.TryPress("Close"); game.Pass(1)) {
        }
    }
    // Expects that nothing covers the Inbox button. The extra second lets the popup settle before
    // a test reads or presses anything in it.
    void Open() {
        game.Press("Inbox");
        game.WaitFor("ClaimAll");
        game.Pass(1);
    }

    Game game;
};

// While prizes fly to the counters, the counters are in front of the inbox. They must not cover its tabs.
TEST_F(InboxTest, PortraitCountersDoNotCoverTabs) {
    Send("refund", {{"coins", 100}});
    CloseAll();
    Open();
    auto& surface = stage::Get<stage::Surface>();
    // Takes the rectangle around the corners in world space, so that objects with different
    // parents can be compared.
    const auto boundsOf = [](const stage::Transform& transform) {
        return stage::Rect::Around(transform.GetObject().GetRect()->WorldCorners());
    };
    auto* const paper = stage::Get<stage::Scene>().Root().Descendant("MailTab")->Parent()->Parent();
    const auto* const ribbon = paper->Descendant("Ribbon");
    // Remembers where the inbox lies before the screen is turned, for the comparison at the end.
    const stage::Rect lying = boundsOf(*paper->GetRect());
    const int width = surface.Width(), lyingHeight = surface.Height();
    // Three portrait screens of the same width. The last one has a notch of 96 on one side and
    // half of that, 48, on the opposite one.
    for (const auto& [height, notch] : {std::pair{1440, 0}, {1920, 0}, {2400, 96}}) {
        surface.Resize(1080, height);
        surface.SetNotches(0, 0, notch, notch / 2);
        game.Pass(0.2);
        for (const ItemType type : {ItemType::Coins, ItemType::PowerUp, ItemType::Gems}) {
            const auto counter = Game::GetFeature<CurrencyAnimationEffectFeature>()->TryGetCurrencyTarget(type);
            ASSERT_TRUE(counter);
            // The lower edge of each counter must be above the upper edge of the ribbon.
            EXPECT_GT(boundsOf(*counter->ViewTransform).y, boundsOf(*ribbon->GetRect()).Max().y)
                << stage::EnumName(type) << " on a screen " << height << " high";
        }
        EXPECT_GT(boundsOf(*paper->GetRect()).y, boundsOf(*paper->Parent()->GetRect()).y)
            << "on a screen " << height << " high";
    }
    // Both the notches and the size must be restored, or the last comparison would measure another
    // screen.
    surface.SetNotches(0, 0, 0, 0);
    surface.Resize(width, lyingHeight);
    game.Pass(0.2);
    EXPECT_EQ(boundsOf(*paper->GetRect()), lying) << "the inbox must return to its place after rotation";
}

TEST_F(InboxTest, ClaimingOneThenAllAddsAllRewards) {
    SendGifts(4, "bingoCredit", {{"bingoCredits", 1}});
    SendGifts(7, "coin", {{"coins", 200}});
    for (int i = 0; i < 3; ++i) Send("refund", {{"coins", 100}, {"gems", 2}});
    // 4 gifts of credits, 7 gifts of coins and 3 refunds make 14 letters.
    game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() == 14; }, "14 letters");
    CloseAll();
    const std::int64_t coins = Game::Held(ItemType::Coins), credits = Game::Held(ItemType::BingoCredits),
                       gems = Game::Held(ItemType::Gems);
    Open();
    game.Press("Claim");
    // Seven friends sent coins, but five gifts of a kind are allowed a day, so one press brings 5
    // * 200 = 1000 coins and leaves two gifts behind.
    game.WaitUntil([&] { return Game::Held(ItemType::Coins) == coins + 5 * 200; }, "the coins of five friends");
    game.Press("ClaimAll");
    // ClaimAll takes the 4 credits and the 3 refunds: 14 - 5 - 4 - 3 = 2. The two gifts of coins
    // over the limit must stay.
    game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() == 2; }, "two gifts to remain");
    game.WaitUntil(
        [] {
            const stage::Object* const row = stage::Get<stage::Scene>().Find("MessageGift(Clone)");
            return row && !row->FindInChildren<PackageView>()->Pairs().empty();
        },
        "the remaining gifts to appear");
    // Today's total is 5 coin gifts and 4 credit gifts, 9 of 15. The refunds don't count towards
    // it.
    EXPECT_EQ(
        CompareWithScreen({{"Credits/Bar/Words", "4/5"}, {"PowerUps/Bar/Words", "0/5"}, {"Today/Words", "9/15"},
            {"Take/Limit", "5/5 today"}, {"Take/Claim", "button-white-disabled disabled"},
            {"Words/Note", "From Juno and Max|From Odile|You get this back.|You get this back.|You get this back."}}),
        "");
    // The player closes the inbox while coins are flying.
    game.Press("Close");
    // Waits for any increase and compares the exact sum afterwards, so the 300 coins of the
    // refunds must arrive together and no coin may be added twice.
    game.WaitUntil([&] { return Game::Held(ItemType::Coins) > coins + 5 * 200; }, "the coins to land");
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 5 * 200 + 3 * 100);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 4);
    EXPECT_EQ(Game::Held(ItemType::Gems), gems + 6);
    // The game's counters must agree with the server's account, although the inbox was closed
    // during the flight.
    for (const auto& [type, item] : {std::pair(ItemType::Coins, "coins"), {ItemType::Gems, "gems"}})
        EXPECT_EQ(Game::Held(type), practice::Held(game.OnServer(), item));
    // The limit must still hold when the inbox is opened afresh.
    Open();
    EXPECT_EQ(CompareWithScreen({{"Take/Claim", "button-white-disabled disabled"}, {"Take/Limit", "5/5 today"}}), "");
}

TEST_F(InboxTest, EmptyMessageAppearsAfterLastLetterCloses) {
    Send("refund", {{"coins", 100}});
    // The refund opens a popup by itself. Waiting for it makes sure that CloseAll finds it, so
    // that it can't appear later in front of the inbox.
    game.WaitFor("DepositPopup");
    CloseAll();
    Open();
    ASSERT_TRUE(game.Shows("CONGRATULATIONS!"));
    game.Press("ClaimAll");
    game.WaitFor("NoLetters");
    EXPECT_FALSE(game.Shows("CONGRATULATIONS!"));
}

TEST_F(InboxTest, RefusedLetterReturnsWhenInboxReopens) {
    Send("refund", {{"coins", 100}});
    game.WaitFor("DepositPopup");
    CloseAll();
    Open();
    game.server.RefuseNext("MailboxClaim", 1);
    game.Press("Claim");
    game.WaitFor("Nothing is lost. This letter will be back next time you look.");
    // The refused letter leaves the list for now, although the server still has it. Opening the
    // inbox again must bring it back.
    game.WaitFor("NoLetters");
    game.Press("Ok");
    game.Press("Close");
    game.Pass(1);
    Open();
    game.Press("Claim");
    // Asks the server and not the screen, because the row also disappeared when the claim was
    // refused.
    game.WaitUntil([&] { return !practice::HasMail(game.OnServer(), "refund"); }, "the refund to be claimed");
}

TEST_F(InboxTest, DisappearingRowIgnoresPresses) {
    SendGifts(1, "coin", {{"coins", 100}});
    game.Pass(1);
    Open();
    const auto presents = [&] { return Inbox()->GetMessages("gift", "coin"); };
    // Claims through the feature and not with the button, so the row is still on the screen when
    // its letter is already gone.
    Inbox()->ClaimRequest(presents().front()->id, "", {});
    game.WaitUntil([&] { return presents().empty(); }, "the gift to be claimed");
    // Either outcome is fine here: the button may have disappeared, or the press may still reach
    // it. What counts is that no alert follows.
    game.TryPress("Claim");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("DefaultSystemAlert"));
}

// When a letter is deleted, the next one takes its place on the screen.
TEST_F(InboxTest, RepeatedTapsDeleteOnlyOneLetter) {
    // The second souvenir belongs to a later set, the third to a room that is still locked, and the fourth to a stop of
    // a saga. The later letters are more important, so they come first.
    int sender = 0;
    for (const char* const souvenir :
        {"collectibles/101102", "collectibles/101203", "collectibles/106101", "collectibles/160201"}) {
        pellavo::MailboxMessage letter;
        letter.set_type("collectible");
        practice::SetSender(game.server, practice::RegularId(sender++), letter);
        // sender has already been raised by the line above, so the orders run from 1 to 4. The
        // last souvenir of the list gets 4 and stands first in the inbox, which is why the titles
        // below begin with Menu After Midnight.
        letter.set_displayorder(sender);
        *letter.mutable_package()->mutable_items() = practice::MakeItems({{souvenir, 1}});
        practice::SendMail(game.OnServer(), letter);
    }
    game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() == 4; }, "four letters");
    Open();
    EXPECT_EQ(CompareWithScreen({{"Lock/Reason", "Opens at level 14|Opens at level 40|Opens when you reach set 2"},
                  {"Content/Words/Title", "Menu After Midnight|Frayed Rope End|Message Without a Bottle|Spare Wick"},
                  {"Content/Words/Note", "From Odile, no. 1 of Dining car in The Night Train"},
                  {"Piece/Collectible", "collectibles/frayed_rope_end"}, {"Inbox/Badge/Number", "4"},
                  {"MessageCollectible(Clone)/Claim", "button-white"}}),
        "");
    // Looks up the list on each call and returns the height of its last row, which moves when a
    // letter above it is removed.
    const auto placeOfLast = [] {
        const auto& rows = *stage::Get<stage::Scene>().Find("Letters/Viewport/Content");
        return rows.Child(rows.ChildCount() - 1)->GetTransform().Position().y;
    };
    // Holds each different height once. A row that jumped would add one or two, so more than five
    // prove that it slid over several frames.
    std::set<float> places;
    game.afterFrame = [&] { places.insert(placeOfLast()); };
    // The letter below slides under the finger while the taps go on. Still, one letter must go and
    // three must stay.
    game.TapRepeatedly("Bin");
    EXPECT_EQ(Inbox()->GetInboxMessagesCount(), 3);
    game.Pass(1);
    // The hook refers to locals of this test, but the game belongs to the fixture and lives
    // longer, so the hook must be removed before the test returns.
    game.afterFrame = {};
    EXPECT_GT(places.size(), 5) << "the letters below must slide up";
    EXPECT_EQ(CompareWithScreen({{"Inbox/Badge/Number", "3"},
                  {"Content/Words/Title", "Frayed Rope End|Message Without a Bottle|Spare Wick"}}),
        "");
}

TEST_F(InboxTest, ParcelMakesRoomForClaimedRewards) {
    // Used twice: once before the inbox opens, and once while it is open and empty. It needs an
    // inbox without letters, since it waits for a count of exactly three.
    const auto sendOneOfEachKind = [&] {
        SendGifts(1, "coin", {{"coins", 200}});
        SendGifts(1, "bingoCredit", {{"bingoCredits", 1}});
        SendGifts(1, "powerUpRank", {{"powerups/1", 1}});
        game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() == 3; }, "three gifts");
        game.Pass(1);
    };
    sendOneOfEachKind();
    CloseAll();
    Open();
    // Nothing has been claimed today, so each limit reads 0/5 and the parcel is shown.
    EXPECT_EQ(CompareWithScreen({{"Content/Words/Title", "For you|For you|For you"}, {"Wrapped/Parcel", "inbox/parcel"},
                  {"Kinds/Coins/Sentence", ""}, {"Kinds/Credits/Sentence", ""},
                  {"Take/Limit", "0/5 today|0/5 today|0/5 today"}, {"Side/ClaimAll", "button"}}),
        "");
    game.Press("ClaimAll");
    game.WaitFor("NoLetters");
    EXPECT_EQ(CompareWithScreen({{"Side/ClaimAll", "button-disabled disabled"}}), "");
    sendOneOfEachKind();
    // One gift of each kind has been accepted by now, so the limits read 1/5, the parcel is gone,
    // and ClaimAll works again without the inbox being reopened.
    EXPECT_EQ(CompareWithScreen({{"Take/Limit", "1/5 today|1/5 today|1/5 today"}, {"Wrapped/Parcel", ""},
                  {"Side/ClaimAll", "button"}}),
        "");
}

TEST_F(InboxTest, RepeatedSenderIsNamedOnce) {
    // Both passes use the same two senders, which gives four gifts but two names.
    for (int day = 0; day < 2; ++day) SendGifts(2, "coin", {{"coins", 200}});
    game.WaitUntil([&] { return Inbox()->GetMessages("gift", "coin").size() == 4; }, "four gifts");
    std::set<std::string> names;
    for (const auto& present : Inbox()->GetMessages("gift", "coin")) names.insert(present->senderName);
    // The lines below take the first and the last name of the set, which are the two different
    // names only if it holds exactly two.
    ASSERT_EQ(names.size(), 2u);
    CloseAll();
    Open();
    // The set is sorted by name, while the inbox may use another order, so both orders are
    // accepted.
    EXPECT_TRUE(game.Shows(*names.begin() + " and " + *names.rbegin()) ||
                game.Shows(*names.rbegin() + " and " + *names.begin()));
}

TEST_F(InboxTest, LetterAnnouncedTwiceAppearsOnce) {
    const int before = Inbox()->GetInboxMessagesCount();
    Send("refund", {{"coins", 100}});
    game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() > before; }, "the letter");
    // Announces a letter that the game already holds, by the same id. The count must stay one
    // above the start.
    pellavo::MailboxMessagesAdded again;
    again.add_messageids(Inbox()->GetMessages("refund").front()->id);
    game.OnServer().Push(again);
    game.Pass(2);
    EXPECT_EQ(Inbox()->GetInboxMessagesCount(), before + 1);
}

// The same letter is announced twice, as after a lost connection, so the game requests it twice. The second answer
// arrives after the player has claimed the letter, and must not bring it back.
TEST_F(InboxTest, OutdatedAnswerDoesNotRestoreClaimedLetter) {
    // Both delays are the same, so messages arrive two seconds late but keep their order.
    game.network->SetFaults({.shortestDelay = 2, .longestDelay = 2});
    SendGifts(1, "coin", {{"coins", 200}});
    const auto presents = [&] { return Inbox()->GetMessages("gift", "coin"); };
    game.Pass(1);
    pellavo::MailboxMessagesAdded again;
    // The id comes from the server, because the game hasn't received the letter yet. This second
    // announcement leaves a second after the first, so its answer is still on the way when the
    // gift appears.
    again.add_messageids(practice::FindMailFrom(game.OnServer(), practice::RegularId(0), "gift"));
    game.OnServer().Push(again);
    game.WaitUntil([&] { return !presents().empty(); }, "the gift");
    // Without the delay, the claim can overtake the older answer, which is the situation under
    // test.
    game.network->SetFaults({});
    Inbox()->ClaimRequest(presents().front()->id, "", {});
    game.WaitUntil([&] { return presents().empty(); }, "the gift to be claimed");
    // Leaves time for the late answer to arrive before the final check.
    game.Pass(3);
    EXPECT_TRUE(presents().empty());
}

TEST_F(InboxTest, PlayerWithoutCoinsGetsEnoughForARound) {
    // The player leaves an earlier letter of the same type in the inbox. The letter with the coins must appear anyway.
    Send("deposit", {{"bingoCredits", 20}});
    game.WaitFor("DepositPopup");
    game.Pass(1);
    // Escape closes the popup without claiming the letter, so it stays in the inbox.
    game.PressKey(stage::Key::Escape);
    game.WaitUntil([&] { return !game.Shows("DepositPopup"); }, "the popup to close");
    // Takes away all coins on the server. The game isn't told, so the next line sets its own
    // balance to 0 as well. Otherwise the two would disagree, and the check for 1000 coins would
    // be wrong.
    practice::Charge(game.OnServer(), {{"coins", practice::Held(game.OnServer(), "coins")}});
    Game::GetService<InventoryBingoService>()->SetBalance(ItemType::Coins, 0);
    game.WaitFor("DepositPopup");
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::Coins) == 1000; }, "enough coins for a round");
    game.WaitUntil([&] { return !game.Shows("DepositPopup"); }, "the popup to close");
    EXPECT_EQ(practice::Held(game.OnServer(), "coins"), 1000);
}

TEST_F(InboxTest, AnEmptyLetterIsClaimedAndCloses) {
    // The package has no items, so no prize can fly. The popup must close all the same, and the
    // server must forget the letter.
    Send("refund", {});
    game.WaitFor("DepositPopup");
    game.Press("Claim");
    game.WaitUntil([&] { return !game.Shows("DepositPopup") && !practice::HasMail(game.OnServer(), "refund"); },
        "the popup to close");
}

// This letter isn't listed in the inbox, so closing it claims it. If that fails, it opens again at the next start.
TEST_F(InboxTest, ClosingGiftPopupClaimsIt) {
    const std::int64_t gems = Game::Held(ItemType::Gems);
    // Takes the way of closing as a parameter, so that the same steps serve for a tap beside the
    // popup and for Escape. It checks whether the popup has closed before each press, or an extra
    // press would reach what lies behind it.
    const auto close = [&](const std::function<void()>& press) {
        game.WaitFor("EngagementKeyPopup");
        game.Pass(1);
        const auto isClosed = [&] { return !game.Shows("EngagementKeyPopup"); };
        // Press until the popup has closed.
        game.WaitUntil([&] { return isClosed() || (press(), isClosed()); }, "the popup to close");
    };
    // The first claim is refused, so the first close brings no gems. After the restart the letter
    // opens again, and the second close brings all three.
    game.server.RefuseNext("MailboxClaim", 1);
    Send("engagementKey", {{"gems", 3}});
    game.WaitFor("EngagementKeyPopup");
    game.Pass(1);
    game.CheckScreen("inbox-engagement-key");
    close([&] { game.Swipe({5, 5}, 0); });
    EXPECT_EQ(Game::Held(ItemType::Gems), gems);
    game.StartAgain();
    close([&] { game.PressKey(stage::Key::Escape); });
    game.WaitUntil([&] { return Game::Held(ItemType::Gems) == gems + 3; }, "the gems");
    EXPECT_FALSE(game.Shows("DefaultSystemAlert"));
}

// Each kind of gift has its own reward for accepted gifts. It can be claimed once every half hour, even if the game
// restarts in the meantime.
TEST_F(InboxTest, GiftsTabRewardsFiveAcceptedGifts) {
    // Searches the regulars from number 0 upwards. The loop has no end of its own, so the name
    // must belong to one of them.
    const auto idOf = [](const char* name) {
        for (int person = 0;; ++person)
            if (practice::FindRegular(practice::RegularId(person))->name() == name) return practice::RegularId(person);
    };
    for (const char* const name : {"Bruno", "Juno", "Otto"}) practice::Befriend(game.OnServer(), idOf(name));
    // The server counts accepted gifts by kind. In this test, key 1 stands for coins and key 2 for
    // bingo credits.
    const auto thanks = [this] { return game.OnServer().Recall<practice::Presents>().thanks(); };
    for (int i = 0; i < 3; ++i)
        Inbox()->SendRequest({.Type = "gift", .Receivers = {idOf("Bruno")}, .GiftType = "coin"}, {});
    // A kind without accepted gifts has no entry, so contains must come before at.
    game.WaitUntil([&] { return thanks().contains(1) && thanks().at(1) == 3; }, "Bruno to accept three gifts");

    CloseAll();
    Open();
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Coins/Sentence", "Coins"}, {"Credits/Sentence", "Bingo Credits"},
                  {"PowerUps/Sentence", "Power Ups"}}),
        "");
    game.Press("GiftsTab");
    game.Press("Send");
    game.WaitFor("Had");
    // Bruno has already had his gifts, so pressing him selects nobody. The 12 are what is left of
    // 15 gifts a day after three were sent.
    game.Press("Bruno");
    EXPECT_TRUE(game.Shows("0/12"));
    // All works as a switch. It selects Juno and Otto, then nobody, then both again, so the loop
    // ends with two selected.
    for (const char* const chosen : {"2/12", "0/12", "2/12"}) {
        game.Press("All");
        EXPECT_TRUE(game.Shows(chosen));
        EXPECT_EQ(CompareWithScreen({{"Row(Clone)/Check", *chosen == '2' ? "check|check" : ""}}), "");
        game.Pass(0.5);
    }
    // Pressing a selected friend removes them. One of two is left, so All must show as off.
    game.Press("Juno");
    game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Count/Chosen", "1/12"}, {"Buddies/All", "off"}}), "");
    game.Press("All");
    // Search for a friend. Friends whom the search hides must no longer be selected.
    game.Press("Search");
    // Juno matches "J" and Otto doesn't, so one of the two selected friends remains. A second "J"
    // makes it "JJ", which matches nobody.
    stage::Get<stage::Input>().FeedText("J");
    game.Pass(0.2);
    EXPECT_TRUE(game.Shows("1/12"));
    stage::Get<stage::Input>().FeedText("J");
    game.Pass(0.2);
    EXPECT_EQ(CompareWithScreen({{"Count/Chosen", "0/12"}, {"Paper/Send", "button-disabled disabled"}}), "");
    EXPECT_TRUE(game.Shows("Nobody"));
    // Removes both letters of the search. The friends come back but aren't selected any more, so
    // All has to be pressed again.
    for (int letter = 0; letter < 2; ++letter) {
        game.PressKey(stage::Key::Backspace);
        game.Pass(0.2);
    }
    EXPECT_FALSE(game.Shows("Nobody"));
    game.Press("All");
    game.Press("Send");
    game.WaitFor("You sent Coins to Juno and Otto");
    // The three gifts to Bruno are accepted already. The two sent now will make five once Juno and
    // Otto accept them.
    EXPECT_EQ(CompareWithScreen({{"ToasterInbox(Clone)/Place/Note", "panel"},
                  {"Goal/Progress/Words", "3/5 friends accepted|0/5 friends accepted|0/5 friends accepted"}}),
        "");
    game.WaitUntil([] { return Game::GetFeature<GiftCenterFeature>()->GetGoal(ItemType::Coins).IsReached(); },
        "five accepted gifts");
    EXPECT_EQ(CompareWithScreen({{"Goal/Progress/Words", "0/5 friends accepted|0/5 friends accepted"}}), "")
        << "the claim button must replace the bar";
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == credits + 2; }, "the reward");
    game.Pass(1);
    stage::Object& coins = *stage::Get<stage::Scene>().Find("Menus")->Descendant("Coins");
    EXPECT_TRUE(coins.Descendant("Reward")->Find<PackageView>()->Pairs().empty())
        << "the claimed reward must not cover the countdown";
    // The cooldown also begins if the player closes the inbox before the answer arrives.
    (*game.OnServer().Change<practice::Presents>().mutable_thanks())[2] = 5;
    // The count was changed behind the game's back. After the connection is dropped, the game has
    // to fetch it again.
    game.OnServer().Drop();
    game.WaitUntil([] { return Game::GetFeature<GiftCenterFeature>()->GetGoal(ItemType::BingoCredits).IsReached(); },
        "five more accepted gifts");
    // The answer takes two seconds, so Close is pressed before it arrives. The reward and the
    // cooldown must not depend on the open popup.
    game.server.DelayNext("GiftCenterClaim", 2);
    game.Press("Claim");
    game.Press("Close");
    // Each of the two rewards brings 2 credits, so the sum is 4 above the start.
    game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == credits + 4; }, "the second reward");
    // The key contains the player's id, which keeps the cooldowns of different accounts apart. The
    // last check of this test relies on that.
    EXPECT_TRUE(stage::Get<stage::Preferences>().Has("BingoCreditsTimer" + std::to_string(game.OnServer().Id())));
    game.StartAgain();
    game.WaitFor("WorldTour");
    Open();
    game.Press("GiftsTab");
    game.Pass(1);
    // Less than a minute of the half hour has passed, so 29 full minutes are left, even though the
    // game was restarted.
    EXPECT_TRUE(game.Shows("29m"));
    // There is one Send button for each kind of gift, so the one under Credits is looked up and
    // pressed directly.
    game.Press(*stage::Get<stage::Scene>().Find("Menus")->Descendant("Credits")->Descendant("Send"));
    game.WaitFor("SelectFriendsPopup");
    EXPECT_EQ(CompareWithScreen({{"Object/Gift", "icons/credits"}}), "");
    for (const char* const button : {"All", "Send"}) game.Press(button);
    game.WaitFor("You sent Bingo Credits to");
    game.WaitUntil([&] { return thanks().at(2) > 0; }, "friends to accept the credits");
    CloseAll();
    // Store a cooldown that ends in a year, as if the reward had been claimed while the clock was ahead. The game must
    // ignore it.
    const stage::UtcTime nextYear = game.server.UtcNow() + std::chrono::days(365);
    // Written as the number of ticks combined with the UTC mark, under the same key that was
    // checked above.
    stage::Get<stage::Preferences>().SetString("BingoCreditsTimer" + std::to_string(game.OnServer().Id()),
        std::to_string(stage::TicksSinceYearOne(nextYear) | stage::UtcMark));
    Open();
    game.Press("GiftsTab");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("365d") || game.Shows("364d"));
    CloseAll();
    // Switches to another account and keeps it, while the preferences of the device stay as they
    // are.
    game.Press("Settings");
    game.Press("SignIn");
    game.Press("Facebook");
    game.Press("OldFriend");
    game.Press("Keep");
    game.WaitFor("WorldTour");
    Open();
    game.Press("GiftsTab");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("29m")) << "the cooldown must not apply to another account";
}

TEST_F(InboxTest, SystemMessageReturnsUntilConfirmed) {
    pellavo::MailboxMessage letter;
    letter.set_type("system");
    letter.set_body("Good evening.");
    practice::SendMail(game.OnServer(), letter);
    // Closes the popup in the given way and returns whether the server still has the letter. A tap
    // beside the popup and Escape must leave it there. Got it must remove it.
    const auto close = [&](const std::function<void()>& press) {
        game.WaitFor("SupportMessagePopup");
        game.Pass(1);
        press();
        game.WaitUntil([&] { return !game.Shows("SupportMessagePopup"); }, "the popup to close");
        game.Pass(1);
        return practice::HasMail(game.OnServer(), "system");
    };
    {
        // The recorder has a scope of its own, so it is gone before the game starts again.
        SoundRecorder sounds(game);
        EXPECT_TRUE(close([&] { game.Swipe({5, 5}, 0); }));
        EXPECT_TRUE(sounds.Heard("sfx_letter_opens"));
    }
    game.StartAgain();
    EXPECT_TRUE(close([&] { game.PressKey(stage::Key::Escape); }));
    game.StartAgain();
    EXPECT_FALSE(close([&] { game.Press("Got it"); }));
}

TEST_F(InboxTest, ALongLetterScrolls) {
    pellavo::MailboxMessage letter;
    letter.set_type("system");
    // Forty sentences make the text longer than the page. The last check proves this, since a text
    // that fits would show nothing about scrolling.
    for (int line = 1; line <= 40; ++line) letter.mutable_body()->append("The hall has news. ");
    letter.mutable_body()->append("That was all.");
    practice::SendMail(game.OnServer(), letter);
    game.WaitFor("SupportMessagePopup");
    game.Pass(1);
    EXPECT_EQ(game.CheckAllSizes("letter-long"), std::vector<std::string>());
    const auto* const page = stage::Get<stage::Scene>().Root().Descendant("Page")->Find<stage::ScrollView>();
    EXPECT_GT(page->Content()->Height(), page->Viewport().Height());
}

TEST_F(InboxTest, NoMoreGiftsCanBeSentThanAllowedADay) {
    std::vector<int> friends;
    for (int i = 0; i < 5; ++i) friends.push_back(practice::RegularId(i));
    for (const int id : friends) practice::Befriend(game.OnServer(), id);
    CloseAll();
    Open();
    game.Press("GiftsTab");
    game.Pass(1);
    // No day passes between the turns, in spite of the name. Five friends get three gifts each,
    // which makes 5 * 3 = 15, the allowance of one day. The button must work at 0, 5 and 10 sent
    // gifts and be disabled at 15.
    for (int day = 0; day < 3; ++day) {
        EXPECT_EQ(CompareWithScreen({{"Buttons/Send", "button-white"}, {"Gifts/Enough", ""}}), "");
        Inbox()->SendRequest({.Type = "gift", .Receivers = friends, .GiftType = "coin"}, {});
        game.Pass(1);
    }
    EXPECT_EQ(CompareWithScreen({{"Buttons/Send",
                                     "button-white-disabled disabled|button-white-disabled disabled|"
                                     "button-white-disabled disabled"},
                  {"Gifts/Enough", "That's all for today. You can send more tomorrow."}}),
        "");
}

TEST_F(InboxTest, LetterReadInListDoesNotReopen) {
    CloseAll();
    Open();
    pellavo::MailboxMessage letter;
    letter.set_type("system");
    letter.set_body("Good evening.");
    practice::SendMail(game.OnServer(), letter);
    game.Press("Read");
    game.WaitFor("SupportMessagePopup");
    game.Pass(1);
    // Escape doesn't confirm the letter, so it stays unread on the server. As it was opened from
    // the list, it must not open again by itself within the next three seconds.
    game.PressKey(stage::Key::Escape);
    game.Pass(3);
    EXPECT_FALSE(game.Shows("SupportMessagePopup"));
    // The letter stays in the inbox, and can be read again.
    Open();
    game.Press("Read");
    game.WaitFor("SupportMessagePopup");
}

TEST_F(InboxTest, ImportantAndLatestLettersOpenFirstAfterInboxCloses) {
    CloseAll();
    Open();
    for (const char* const body : {"Important!", "The first.", "The second."}) {
        pellavo::MailboxMessage letter;
        letter.set_type("system");
        letter.set_body(body);
        // The comparison goes through std::string, because comparing two char pointers would
        // compare addresses and not text.
        letter.set_displayorder(body == std::string("Important!") ? 1 : 0);
        practice::SendMail(game.OnServer(), letter);
        // Sends the letters a second apart, so that there is a clear latest one.
        game.Pass(1);
    }
    EXPECT_EQ(CompareWithScreen({{"Content/Words/Title", "The hall has news"}, {"Content/Words/Note", "The first."},
                  {"Content/Words/Note", "The second."}}),
        "");
    game.Press("Close");
    // The letter with order 1 comes first. The other two both have order 0, so the later one goes
    // before the earlier one.
    for (const char* const body : {"Important!", "The second.", "The first."}) {
        game.WaitFor("SupportMessagePopup");
        game.Pass(1);
        EXPECT_TRUE(game.Shows(body));
        game.Press("Got it");
        game.Pass(1);
    }
}

TEST_F(InboxTest, LetterBeingClaimedOpensNoPopup) {
    CloseAll();
    const std::int64_t coins = Game::Held(ItemType::Coins);
    Open();
    Send("refund", {{"coins", 100}});
    // The claim is still unanswered when the inbox closes. For two seconds the server has a letter
    // that would normally open a popup, and the game must hold it back.
    game.server.DelayNext("MailboxClaim", 2);
    game.Press("Claim");
    game.Press("Close");
    game.Pass(5);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 100);
}

TEST_F(InboxTest, InboxReopensAfterQueuedPopupWasClosed) {
    game.Press("Player");
    game.WaitFor("PassportPopup");
    // The passport is in front, so the inbox has to wait in the queue. After everything was
    // closed, the request must not linger and keep the inbox from opening.
    Inbox()->ShowInboxPopup(0);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::CloseIfActive);
    Open();
}

TEST_F(InboxTest, NextPageLoadsBeforeListIsEmpty) {
    for (int i = 0; i < 25; ++i) Send("refund", {{"coins", 1}});
    // After a restart the game asks for its letters again and gets the first page, instead of the
    // 25 single announcements.
    game.StartAgain();
    game.WaitFor("WorldTour");
    CloseAll();
    std::vector<std::string> page;
    for (const auto& letter : Inbox()->GetMessages("refund")) page.push_back(letter->id);
    ASSERT_EQ(page.size(), 20u);
    // Claims the whole page at once. The last 25 - 20 = 5 letters must then load, although nobody
    // scrolled or opened the inbox.
    Inbox()->ClaimMessagesRequest(page, "", {});
    game.WaitUntil([&] { return Inbox()->GetMessages("refund").size() == 5; }, "the next page");
}

// The server sends twenty letters at a time.
TEST_F(InboxTest, ScrollingDownLoadsOlderLetters) {
    for (int i = 0; i < 50; ++i) Send("collectible", {{"collectibles/101102", 1}});
    game.StartAgain();
    game.WaitFor("WorldTour");
    CloseAll();
    Open();
    auto& list = *stage::Get<stage::Scene>().Find("Letters")->Find<stage::ScrollView>();
    // Position 0 is the bottom of the list. Each time it is reached, the next page must load: 20,
    // then 40, then the remaining 10.
    for (const int count : {20, 40, 50}) {
        game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() == count; }, std::to_string(count) + " letters");
        game.Pass(1);
        list.SetVerticalPosition(0);
    }
}

TEST_F(InboxTest, ClosingAVideoStopsIt) {
    const auto films = Game::GetService<IVideoPlayService>();
    pellavo::MailboxMessage letter;
    letter.set_type("bulletin");
    letter.set_displaytarget("video");
    practice::SendMail(game.OnServer(), letter);
    game.WaitFor("VideoPopup");
    game.Pass(3);
    game.CheckScreen("film");
    // The channel exists while the film plays and must be gone a second after the popup closes, or
    // the film would run on unseen.
    EXPECT_TRUE(films->GetChannel("letter"));
    game.Press("Close");
    game.Pass(1);
    EXPECT_FALSE(films->GetChannel("letter"));
}

// Needs the lobby with a Play button within reach. It returns as soon as the number of bingos
// rises, so the round is still running and the player is still in the room.
void WinABingo(Game& game) {
    game.Press("Play");
    RoomPlayer player(game, 1);
    player.Buy(4);
    const int before = player.Bingos();
    game.WaitUntil([&] { return player.PlayOn(), player.Bingos() > before; }, "a bingo");
}

TEST_F(InboxTest, RoundRewardsAreMailedWhenServerStops) {
    WinABingo(game);
    game.server.ClearRooms();
    // Asked right after ClearRooms, without letting time pass, so the letter must be written while
    // the rooms are being cleared.
    EXPECT_TRUE(practice::HasMail(game.OnServer(), "gameSummary"));
}

// The player leaves a round, which goes on without them. A letter in the inbox contains the prizes of this round, and a
// ride home shows them. Then a second ride shows the prizes of another round.
TEST_F(InboxTest, LeavingAfterBingoMailsTheRewards) {
    // Remove all bonuses: a bomb would daub squares, too.
    game.server.Part<practice::Rooms>().rigging.deal = [](std::vector<practice::Card>& cards) {
        for (practice::Card& card : cards) card.clear_bonuses();
    };
    WinABingo(game);
    // Counts the daubed squares of all cards. This must be done before the player leaves, while
    // the board still belongs to this round.
    int daubs = 0;
    for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
        for (const auto& [place, square] : card->Squares()) daubs += square->IsDaub;
    Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
    game.WaitFor("LostGamePopup");
    EXPECT_TRUE(practice::HasMail(game.OnServer(), "gameSummary"));
    EXPECT_EQ(practice::TimesDone(game.OnServer(), "daubs"), daubs) << "daubs of the last ball must count, too";
    pellavo::GameSummaryResponse another;
    *another.mutable_finalitems() = practice::MakeItems({{"coins", 500}});
    // The second round is mailed while the popup of the first is open, so two rides wait one after
    // the other.
    practice::MailSummary(game.OnServer(), 1, another);
    game.Press("GotIt");
    game.WaitUntil([] { return IsIn(StateId::EndGame); }, "the ride home to begin");
    // Each check presses whatever button is there, and then asks whether all is over: the player
    // is in the lobby, the server has no summary left, and the coins on the counter have caught up
    // with the server's.
    const auto isHome = [&] {
        for (const char* const button : {"GotIt", "FastForward", "ClaimButton", "Ok", "Claim"}) game.TryPress(button);
        return IsIn(StateId::Lobby) && !practice::HasMail(game.OnServer(), "gameSummary") &&
               Game::Held(ItemType::Coins) == practice::Held(game.OnServer(), "coins");
    };
    game.WaitUntil(isHome, "both rides home to end");
}

TEST_F(InboxTest, ClaimingMailedRoundStartsRide) {
    CloseAll();
    Open();
    practice::MailSummary(game.OnServer(), 1, {});
    game.WaitFor("MessageLostGame");
    game.Press("Claim");
    game.Pass(4);
    EXPECT_TRUE(IsIn(StateId::EndGame));
    EXPECT_FALSE(game.Shows("InboxPopupNew")) << "the ride waits until no popup is open";
}

// The ride home begins in the lobby.
TEST_F(InboxTest, MailedRoundCannotBeClaimedInARoom) {
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    game.WaitFor("Buy 1");
    practice::MailSummary(game.OnServer(), 1, {});
    game.Pass(1);
    // Opens the inbox through the feature, since the test is in a room and not in the lobby.
    Inbox()->ShowInboxPopup(0, {});
    game.WaitFor("MessageLostGame");
    game.Press("Claim");
    game.WaitFor("End game summary can be claimed only in the lobby");
    EXPECT_TRUE(practice::HasMail(game.OnServer(), "gameSummary"));
}

TEST_F(InboxTest, RefusedRideStaysInInbox) {
    practice::MailSummary(game.OnServer(), 1, {});
    game.WaitFor("LostGamePopup");
    game.Pass(1);
    // The refusal is set after the popup has opened, so that it hits the claim of GotIt.
    // Afterwards the letter must be found in the inbox.
    game.server.RefuseNext("MailboxClaim", 1);
    game.Press("GotIt");
    game.WaitFor("Your prize is safe. It's in your inbox.");
    game.Press("Ok");
    Open();
    EXPECT_TRUE(game.Shows("MessageLostGame"));
}

// The player has already requested the next room when the ride home for an earlier round begins.
TEST_F(InboxTest, MailedRideFinishesBeforeNextRoom) {
    practice::MailSummary(game.OnServer(), 1, {});
    game.WaitFor("LostGamePopup");
    game.Pass(1);
    const auto room = Game::GetFeature<RoomFeature>();
    // The answer to the join takes three seconds, so the ride home is under way when the room
    // becomes active.
    game.server.DelayNext("join_room", 3);
    room->JoinRoom(1);
    game.Press("GotIt");
    game.WaitUntil([&] { return room->IsActiveRoom(); }, "the player to join the room");
    game.Pass(2);
    // The room is ready but has to wait: the state must remain EndGame until the ride is over.
    EXPECT_TRUE(IsIn(StateId::EndGame));
    const auto isThere = [&] {
        for (const char* const button : {"FastForward", "ClaimButton", "Ok", "Claim"}) game.TryPress(button);
        return IsIn(StateId::Room);
    };
    game.WaitUntil(isThere, "the next room to open");
}

TEST(InboxLooksTest, PrizesOfAWholeRoundFitIntoOneLetter) {
    Game game;
    game.EnterLobby();
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    *letter.mutable_package()->mutable_items() =
        practice::MakeItems({{"coins", 14450}, {"bingoCredits", 25}, {"gems", 40}, {"powerups/1", 12},
            {"treasureIslandKeyFragments", 2}, {"collectibles/108101", 1}, {"collectibles/108105", 1},
            {"collectibles/108203", 1}, {"chests/copper", 1}, {"minigameTokens/shell", 3}, {"highwayPassPoints", 1}});
    practice::SendMail(game.OnServer(), letter);
    game.WaitFor("DepositPopup");
    game.Pass(1);
    game.CheckScreen("letter-of-a-round");
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    letter.set_type("tournamentReward");
    // Adds four kinds to the eleven already in the letter, which is reused with a new type, so the
    // second letter has fifteen.
    letter.mutable_package()->mutable_items()->MergeFrom(
        practice::MakeItems({{"aces", 1}, {"chests/oak", 1}, {"chests/silver", 1}, {"chests/golden", 1}}));
    practice::SendMail(game.OnServer(), letter);
    game.Pass(1);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Press("Inbox");
    game.Pass(1);
    game.CheckScreen("row-of-a-round");
    // The phone is rotated before the answer arrives.
    game.server.DelayNext("MailboxClaim", 1);
    game.Press("Claim");
    stage::Get<stage::Surface>().Resize(1080, 2400);
    game.Pass(0.1);
    const stage::Object& row = *stage::Get<stage::Scene>().Find("MessageDeposit(Clone)");
    const auto prizes = row.FindAllInChildren<ItemPair>();
    EXPECT_EQ(prizes.size(), 10u);
    // BoundsIn measures the prize within the row, including its scale, while Height ignores the
    // scale. The two differ if the prize was shrunk to fit.
    for (const ItemPair* const prize : prizes)
        EXPECT_NEAR(prize->GetRect()->BoundsIn(*row.GetRect()).height, prize->GetRect()->Height(), 0.1)
            << "the prize was shrunk";
    const float height = row.GetRect()->Height();
    float lowest = height;
    // Notes the smallest height of any frame. Comparing the height at the end would miss a row
    // that shrinks for a moment while the answer is on its way.
    game.afterFrame = [&] { lowest = std::min(lowest, row.GetRect()->Height()); };
    game.Pass(1.2);
    game.afterFrame = {};
    EXPECT_EQ(lowest, height) << "the row must keep its height while it is being claimed";
}

TEST(InboxLooksTest, AllLetterTypesFitAllScreens) {
    Game game{{}, "assets", {.seed = 1, .more = {"--letters"}}};
    game.EnterLobby();
    practice::Player& player = game.OnServer();
    for (int i = 0; i < 7; ++i) {
        practice::Befriend(player, practice::RegularId(i));
        pellavo::MailboxMessage letter;
        letter.set_type("gift");
        letter.set_gifttype("coin");
        practice::SetSender(game.server, practice::RegularId(i), letter);
        *letter.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 200}});
        practice::SendMail(player, letter);
    }
    game.Pass(5);
    std::vector<std::string> letters;
    // Goes through the popups until none covers the Inbox button. Each is captured, noted and
    // closed before the next turn. The limit of 15 makes the test fail, rather than run forever,
    // if a popup can't be closed.
    for (int popup = 0; !game.TryPress("Inbox"); ++popup) {
        ASSERT_LT(popup, 15);
        game.CheckScreen("letter-" + std::to_string(popup));
        letters.push_back(TextAt("Letter/Who") + ": " + TextAt("Letter/Words"));
        // Close comes first, so a letter is claimed only if its popup has no Close button.
        game.TryPress("Close") || game.TryPress("Claim") || game.TryPress("GotIt");
        game.Pass(2);
    }
    EXPECT_EQ(
        letters, (std::vector<std::string>{"A gift from us: You found our link! This is for you.", ": ",
                     "From the hall: A gift from us.", "From the hall: You get this back.",
                     "From the hall: Part of what you paid, back to you.",
                     "Your parcel is here: Here's what you paid for.\nSorry it's late!",
                     "Your email is confirmed: Thank you! Here's your gift.",
                     "Half-hour tournament: You came 2nd. Well played.", "A word from the hall: ", "Just for you: ",
                     "Prizes from your last round: You left The Harbour Light before you got them."}));
    game.Pass(1);
    game.CheckScreen("inbox");
    // The seven gifts of coins share one row, which names three friends and counts the other 7 - 3
    // = 4.
    EXPECT_EQ(
        CompareWithScreen({{"Words/Note",
                               "From Wanda, Otto, Pim and 4 other friends|From Wanda|From Wanda|"
                               "From Wanda, no. 2 of The Keeper's Shelf|From Wanda, no. 6 of Harbour Tea|"
                               "A gift from us.|You get this back.|Part of what you paid, back to you.|"
                               "Paid for, and a little late.|You left The Harbour Light before you got them."},
            {"Picture/More/Number", "+2"}, {"Face2/Ball", "balls/ball_sailor"}, {"Face3/Ball", "balls/ball_straw_hat"},
            {"Picture/Sender/Ball", "balls/ball_top_hat"}, {"Left/Time", "6d|6d"}, {"Lock/Reason", "Opens at level 3"},
            {"MessageCollectible(Clone)/Claim", "button-white"}, {"MessageGlobalCollectible(Clone)/Claim", ""},
            {"Allowance/Gifts", "15 GIFTS"}, {"Allowance/Hours", "24 HOURS"}, {"Today/Words", "0/15"}}),
        "");
    game.Press("GiftsTab");
    game.Pass(0.5);
    game.CheckScreen("gifts");
    EXPECT_EQ(CompareWithScreen({{"Shelf/Parcel/Icon", "icons/coins|icons/credits|icons/power-ups"},
                  {"Buttons/Send", "button-white|button-white|button-white"}, {"Buttons/Ask", ""}}),
        "");
    game.Press("Send");
    game.WaitFor("SelectFriendsPopup");
    game.Pass(0.5);
    game.CheckScreen("who-gets-it");
    // One friend gets one gift, so the message must say "a Coin" and not "Coins", as it does for
    // several friends.
    game.Press("Bruno");
    game.Press("Send");
    game.WaitFor("You sent a Coin to Bruno");
}

TEST_F(InboxTest, InboxFitsWithNoneOneAndFortyLetters) {
    const auto send = [this](int count) {
        // The remainder keeps the sender between 0 and 6, so the senders repeat after seven
        // letters.
        for (; count > 0; --count) {
            pellavo::MailboxMessage letter;
            letter.set_type("collectible");
            practice::SetSender(game.server, practice::RegularId(count % 7), letter);
            *letter.mutable_package()->mutable_items() = practice::MakeItems({{"collectibles/101102", 1}});
            practice::SendMail(game.OnServer(), letter);
        }
    };
    const auto look = [this](const std::string& name) {
        game.Press("Inbox");
        game.Pass(1.5);
        game.CheckScreen("inbox-" + name);
    };
    look("empty");
    EXPECT_TRUE(game.Shows("NoLetters"));
    CloseAll();
    send(1);
    CloseAll();
    look("one");
    CloseAll();
    // Together with the letter sent before, this makes 40. The popups that come with new letters
    // are closed before the next look.
    send(39);
    CloseAll();
    look("forty");
    // Goes to the bottom, where older letters are loaded. Two seconds leave time for them to
    // arrive before the picture is taken.
    stage::Get<stage::Scene>().Find("Letters")->Find<stage::ScrollView>()->SetVerticalPosition(0);
    game.Pass(2);
    game.CheckScreen("inbox-forty-end");
}

}  // namespace
}  // namespace Engine
