// How letters get from the server to the player, and from one player to another.
#include "practice/features/mail.h"
#include "framework/ui/popups/popup_service.h"
#include "game/collections/collectible_item_feature.h"
#include "game/friends/buddy_user.h"
#include "game/inbox/gift_center_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "game/mail/mail_kinds.h"
#include "game/player/user_state_feature.h"
#include "practice/features/friends.h"
#include "practice/features/loyalty.h"
#include "practice/features/tournaments.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataGiftAccepted.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Runs the real game against a practice server and checks that both agree about letters, gift
// limits, rewards and souvenirs. A test usually changes the server first, by sending a letter or
// editing a player's record, then waits until InboxFeature or GiftCenterFeature shows the result.
// Claims go through the feature and come back as a PendingReward, which adds to the game's balance
// only once it is released. Many tests break the connection, lose or delay an answer, or restart
// the game between these steps. The clock starts shortly before midnight, so that daily limits can
// reset within a test.
class MailTest : public testing::Test {
protected:
    // The member `game` is already built when this body runs, although it is declared further
    // down, so every MailTest begins in the lobby.
    MailTest() { game.EnterLobby(); }

    // Looks the feature up at each call instead of storing it. StartAgain replaces the feature, so
    // a stored pointer would go on showing the old inbox and would also keep it in memory.
    std::shared_ptr<InboxFeature> Inbox() { return Game::GetFeature<InboxFeature>(); }

    // Puts a letter from the Messenger straight into the player's post box on the server and
    // returns its id, which Claim accepts. The game learns of the letter later, so call
    // WaitForLetters before relying on it. Only gifts need `giftType`.
    std::string Send(const std::string& type, practice::Amounts items, const std::string& giftType = {}) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        letter.set_gifttype(giftType);
        letter.set_senderid(practice::MessengerId);
        *letter.mutable_package()->mutable_items() = practice::MakeItems(items);
        return practice::SendMail(game.OnServer(), letter);
    }
    // Waits for exactly this number, so a duplicated letter makes the wait fail just as a missing
    // one does.
    void WaitForLetters(int count) {
        game.WaitUntil([&] { return Inbox()->GetInboxMessagesCount() == count; },
            std::to_string(count) + " letters, not " + std::to_string(Inbox()->GetInboxMessagesCount()));
    }
    // Returns null if the claim was refused.
    std::shared_ptr<PendingReward> Claim(const std::vector<std::string>& ids) {
        // Empty until the callback runs, which tells "no answer yet" apart from a refusal. The
        // callback writes to this local variable, so the method must not return before the answer
        // has come. A caller that ignores the returned reward releases it at once, and the game's
        // balance rises immediately.
        std::optional<Result<ClaimedMail>> claimed;
        Inbox()->ClaimMessagesRequest(ids, "", [&](const Result<ClaimedMail>& result) { claimed = result; });
        game.WaitUntil([&] { return claimed.has_value(); }, "the server's answer");
        return claimed->Data().Reward;
    }

    // Begins a minute and a half before midnight.
    Game game{{}, "assets",
        {.start = practice::UtcTime(std::chrono::hours(24 * 365 * 55) - std::chrono::seconds(90)), .seed = 1}};
};

// Follows 300 coins through both stages of a claim. The letter leaves the inbox as soon as the
// server agrees, while the coins stay out of the game's balance for as long as `reward` is held.
TEST_F(MailTest, LetterAndItsRewardAreClaimedOnce) {
    const std::int64_t before = Game::Held(ItemType::Coins);
    const std::string id = Send("refund", {{"coins", 300}});
    WaitForLetters(1);
    auto reward = Claim({id});
    ASSERT_TRUE(reward);
    EXPECT_EQ(Game::Held(ItemType::Coins), before);
    WaitForLetters(0);
    // Releasing the last pointer to the reward is what adds the 300 coins.
    reward = nullptr;
    EXPECT_EQ(Game::Held(ItemType::Coins), before + 300);
    // Neither a letter that was already claimed nor an empty list may produce a reward. The
    // comparison with the server's balance then shows that the refused claims changed nothing on
    // either side.
    EXPECT_FALSE(Claim({id}));
    EXPECT_FALSE(Claim({}));
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(game.OnServer(), "coins"));
}

// The answer is held back for 60 seconds, so both claims are still open when the game restarts.
// Each callback owns a pointer to the inbox, so a request that outlived the restart would keep the
// old inbox alive.
TEST_F(MailTest, PendingLetterClaimDoesNotLeakAfterRestart) {
    // Must be a weak pointer, because a shared one would itself keep the inbox alive and the last
    // check could not succeed.
    const std::weak_ptr<InboxFeature> inbox = Inbox();
    game.server.DelayNext("MailboxClaim", 60);
    for (int times = 0; times < 2; ++times) Inbox()->ClaimRequest("1", "", [held = Inbox()](const auto&) {});
    game.StartAgain();
    EXPECT_TRUE(inbox.expired());
}

TEST_F(MailTest, LetterSentDuringDisconnectArrives) {
    // The connection is cut before the letter is sent, so the game has to find the letter when it
    // connects again.
    game.OnServer().Drop();
    Send("refund", {{"coins", 300}});
    WaitForLetters(1);
    game.StartAgain();
    game.WaitFor("WorldTour");
    // The same letter must be counted once after a restart, and still once a minute later, however
    // often the game has asked for its mail by then.
    WaitForLetters(1);
    game.Pass(60);
    WaitForLetters(1);
}

// The 45 letters come in pages of 20, 20 and 5. One more arrives after the first page, so the
// inbox grows from 20 to 21, then to 41 and 46. If the new letter shifted the later pages, some
// letter would come twice or not at all.
TEST_F(MailTest, PagingWorksWhileNewLettersArrive) {
    for (int i = 0; i < 45; ++i) Send("refund", {{"coins", 1}});
    game.StartAgain();
    game.WaitFor("WorldTour");
    WaitForLetters(20);
    Send("refund", {{"coins", 1}});
    WaitForLetters(21);
    for (const int count : {41, 46}) {
        Inbox()->FetchAllMailboxes({});
        WaitForLetters(count);
    }
    EXPECT_FALSE(Inbox()->IsThereNext());
    // The count alone could hide a letter that is listed twice while another is missing.
    // Collecting the ids in a set proves that all 46 letters are different.
    std::set<std::string> ids;
    for (const auto& letter : Inbox()->GetMessages("refund")) ids.insert(letter->id);
    EXPECT_EQ(ids.size(), 46);
}

TEST_F(MailTest, ExpiredLettersDisappear) {
    Send("refund", {{"coins", 300}});
    auto& letter = *game.OnServer().Change<practice::PostBox>().mutable_letters(0);
    // The expiry is set by the server's clock, 20 seconds ahead. The letter must first arrive, and
    // the 25 seconds that pass afterwards are enough to outlast it.
    letter.set_expiresat((game.server.UtcNow() + std::chrono::seconds(20)).time_since_epoch().count());
    WaitForLetters(1);
    game.Pass(25);
    EXPECT_EQ(Inbox()->GetInboxMessagesCount(), 0);
    EXPECT_FALSE(practice::HasMail(game.OnServer(), "refund"));
}

// Seven gifts of 200 coins are claimed in one request. The server accepts five of them, so 1000
// coins are paid and two letters stay in the inbox.
TEST_F(MailTest, OnlyFiveGiftsCanBeClaimedADay) {
    std::vector<std::string> ids;
    for (int i = 0; i < 7; ++i) ids.push_back(Send("gift", {{"coins", 200}}, "coin"));
    WaitForLetters(7);
    const std::int64_t before = Game::Held(ItemType::Coins);
    Claim(ids);
    EXPECT_EQ(Game::Held(ItemType::Coins), before + 5 * 200);
    EXPECT_EQ(Inbox()->GetInboxMessagesCount(), 2);
    EXPECT_EQ(Inbox()->GetReceiveLimit(ItemType::Coins).Count, 5);
    EXPECT_TRUE(Inbox()->GetReceiveLimit(ItemType::Coins).IsReached());
    // With the limit reached, a claim for a gift that is still in the inbox is refused as a whole
    // and gives no reward.
    EXPECT_FALSE(Claim({ids.back()}));
    game.WaitUntil([&] { return Inbox()->GetReceiveLimit(ItemType::Coins).Count == 0; }, "midnight");
    // The list still names the five gifts claimed yesterday. The claim succeeds all the same,
    // because two of its letters can be claimed on the new day.
    EXPECT_TRUE(Claim(ids));
}

TEST_F(MailTest, GiftLimitsResetAtMidnight) {
    const int friendId = 101;
    practice::Befriend(game.OnServer(), friendId);
    // Sends one gift and returns whether the server accepted it. It waits for the answer, so its
    // result can be used directly as a loop condition.
    const auto give = [&] {
        std::optional<bool> isSent;
        Inbox()->SendRequest({.Type = "gift", .Receivers = {friendId}, .GiftType = "coin"},
            [&](const Result<>& sent) { isSent = sent.Success(); });
        game.WaitUntil([&] { return isSent.has_value(); }, "the server's answer");
        return *isSent;
    };
    // Gives until the server refuses, so the test reaches the sending limit without having to know
    // its size.
    while (give()) {
    }
    Claim({Send("gift", {{"coins", 200}}, "coin")});
    EXPECT_EQ(Inbox()->GetReceiveLimit(ItemType::Coins).Count, 1);
    // Each check sends another gift, and the first one to be accepted shows that the sending limit
    // was reset. The receiving count, which was 1, must be back to 0 by then too.
    game.WaitUntil([&] { return give(); }, "midnight");
    EXPECT_EQ(Inbox()->GetReceiveLimit(ItemType::Coins).Count, 0);
    // Yesterday's gifts no longer count, so the total is 0 again.
    const auto& received = Game::GetFeature<UserStateFeature>()->UserStateBefore().limits().giftreceive();
    game.WaitUntil([&] { return received.totalcount() == 0; }, "the new day's limits");
}

// The limit has to rise twice without a restart: first through experience, then through points.
// Each time it is compared with the value just before, so the test does not depend on the actual
// limits of the tiers.
TEST_F(MailTest, NewTierRaisesGiftLimitImmediately) {
    const auto most = [&] { return Inbox()->GetReceiveLimit(ItemType::Coins).Limit; };
    const auto before = most();
    pellavo::GameSummaryResponse summary;
    practice::GainXp(game.OnServer(), 200'000, summary);
    game.WaitUntil([&] { return most() > before; }, "the tier's gift limit");
    const auto ofTier = most();
    practice::GainPoints(game.OnServer(), 500);
    game.Pass(1);
    EXPECT_GT(most(), ofTier);
    // An update that contains no limits must leave the current ones unchanged.
    pellavo::PlayerStateChange push;
    // Calling the mutable accessor marks the field as present although it has no items. The game
    // therefore receives an empty set of limits, which is easily mistaken for "no limits at all".
    push.mutable_limits()->mutable_giftreceive();
    game.OnServer().Push(push);
    game.Pass(1);
    EXPECT_GT(most(), before);
}

// The server's answer may leave out how many gifts a friend can receive. The previous limit must then stay.
TEST_F(MailTest, MissingSendLimitKeepsPreviousOne) {
    // Replaces the server's next answer with one that states this count and limit for the friend,
    // sends a gift to trigger it, and returns what the game then remembers. A limit of 0 stands
    // for one that was left out.
    const auto give = [&](int friendId, int count, int limit) {
        pellavo::MailboxSendResponse answer;
        auto& sent = *answer.mutable_limits()->mutable_giftsend();
        sent.set_totalcount(count);
        auto& item = *sent.add_items();
        item.set_id(std::to_string(friendId));
        item.set_count(count);
        item.set_limit(limit);
        // The entry has to expire later than now, or it could already count as outdated when the
        // test reads it.
        item.set_expiresat(game.server.UtcNow().time_since_epoch().count() + 60'000);
        game.server.AnswerNext("MailboxSend", answer);
        Inbox()->SendRequest({.Type = "gift", .Receivers = {friendId}, .GiftType = "coin"}, {});
        game.Pass(1);
        return Inbox()->TryGetUserSendLimit(friendId);
    };
    // Each friend first gets an answer with a limit of 3 and then one without. For friend 101 the
    // count must go from 1 to 2 while the limit stays 3, so the two values have to be merged
    // separately. Friend 102 shows that this works for each friend.
    for (const auto& [friendId, count, limit] : {std::tuple(101, 1, 3), {101, 2, 0}, {102, 3, 3}, {102, 4, 0}}) {
        const auto* const told = give(friendId, count, limit);
        ASSERT_TRUE(told);
        EXPECT_EQ(told->count(), count);
        EXPECT_EQ(told->limit(), 3);
    }
}

// Some servers don't say when the limits for gifts expire.
TEST_F(MailTest, GiftLimitWorksWithoutExpiry) {
    // The answer says that 5 of 5 coin gifts were received and sets no expiry. If the missing
    // expiry were read as a time in the past, the entry would be dropped and the limit would not
    // seem reached.
    pellavo::MailboxClaimResponse answer;
    auto& coins = *answer.mutable_limits()->mutable_giftreceive()->add_items();
    coins.set_id("1");
    coins.set_count(5);
    coins.set_limit(5);
    game.server.AnswerNext("MailboxClaim", answer);
    // No such letter exists. The claim only serves to make the game receive the prepared answer.
    Claim({"a present"});
    EXPECT_TRUE(Inbox()->GetReceiveLimit(ItemType::Coins).IsReached());
}

// A letter tells the player their place in the tournament, even if they have won no prize. In the inbox, this letter is
// claimed like any other.
TEST_F(MailTest, TournamentResultWithoutPrizeDisappearsWhenRead) {
    int claims = 0;
    // Counts all traffic with this name, whatever its direction, so the test below asks only
    // whether there was any and not how much.
    game.server.onTraffic = [&](const practice::Traffic& traffic) { claims += traffic.name == "MailboxClaim"; };
    pellavo::MailboxMessage letter;
    letter.set_type("tournamentReward");
    letter.mutable_tournament()->set_type(1);
    letter.mutable_tournament()->set_playerrank(48);
    // The letter is dismissed in three ways: in its own popup, with its button in the inbox, and
    // with the button that claims everything.
    for (const auto& [isInTheList, button] : {std::pair(false, "Got it"), {true, "Got it"}, {true, "Claim all"}}) {
        claims = 0;
        practice::SendMail(game.OnServer(), letter);
        game.WaitFor("TournamentRewardPopupDaily");
        game.Pass(1);
        game.CheckScreen("tournament-without-a-prize");
        EXPECT_EQ(CompareWithScreen({{"Letter/Words", "You came 48th. Well played."}, {"Medal/Place", "48th"},
                      {"Medal/First", ""}, {"Medal/Other", "badge"}}),
            "");
        if (isInTheList) {
            // Closing the popup without pressing its button leaves the letter unread, so it can
            // still be found in the inbox.
            Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
            game.Pass(1);
            Inbox()->ShowInboxPopup(0, {});
            game.WaitFor("MessageTournament");
            game.Pass(1);
            game.CheckScreen("tournament-without-a-prize-in-the-list");
            EXPECT_EQ(CompareWithScreen({{"Words/Note", "Tournament ended! Thank you for participating!"}}), "");
        }
        game.Press(button);
        WaitForLetters(0);
        EXPECT_FALSE(practice::HasMail(game.OnServer(), "tournamentReward"));
        // The popup's own button removes the letter without a MailboxClaim, while both buttons in
        // the inbox send one.
        EXPECT_EQ(claims > 0, isInTheList);
        // The inbox stays open when its last letter has gone, so it must be closed before the next
        // round waits for a popup.
        if (isInTheList) game.Press("Close");
    }
}

TEST_F(MailTest, EachTournamentHasItsPopup) {
    constexpr struct {
        const char *id, *type, *name;
        int place;
    } Tournaments[] = {{"daily", "tournamentReward", "Half-hour tournament", 1},
        {"weekly", "tournamentReward", "Weekly tournament", 2},
        {"lantern_cup", "cardTournamentReward", "Lantern cup", 3}};
    // The place also decides which medal is expected. The weekly tournament, for example, has
    // place 2, so only the silver badge may be shown and the other two must be empty. Each letter
    // must be gone before the next is sent.
    for (const auto& [id, type, name, place] : Tournaments) {
        pellavo::MailboxMessage letter;
        letter.set_type(type);
        letter.mutable_tournament()->set_id(id);
        letter.mutable_tournament()->set_cardminigame(id);
        letter.mutable_tournament()->set_playerrank(place);
        practice::SendMail(game.OnServer(), letter);
        game.WaitFor(name);
        EXPECT_EQ(
            CompareWithScreen({{"Medal/First", place == 1 ? "badge-gold" : ""},
                {"Medal/Second", place == 2 ? "badge-silver" : ""}, {"Medal/Third", place == 3 ? "badge-bronze" : ""}}),
            "");
        game.Press("Got it");
        WaitForLetters(0);
    }
}

TEST_F(MailTest, TournamentPrizesAreExplainedInTheList) {
    constexpr int Usual = 1, WithCards = 2;
    for (const auto& [type, place] : {std::pair(Usual, 2), {WithCards, 3}}) {
        pellavo::MailboxMessage letter;
        letter.set_type(type == Usual ? "tournamentReward" : "cardTournamentReward");
        // Gives the letters the orders -2 and -3, which puts the second place above the third. The
        // expected text below relies on this order.
        letter.set_displayorder(-place);
        letter.mutable_tournament()->set_type(type);
        letter.mutable_tournament()->set_playerrank(place);
        *letter.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 100}});
        practice::SendMail(game.OnServer(), letter);
    }
    WaitForLetters(2);
    game.Pass(1);
    // The letters can open popups of their own, which have to be closed before the inbox is shown.
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    game.Pass(1);
    Inbox()->ShowInboxPopup(0, {});
    game.WaitFor("MessageTournament");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Words/Note",
                  "Tournament ended! Claim the 2nd place prize!|You're a Bingo Master. Claim the 3rd place prize"}}),
        "");
}

// The lost answer was made before any gift was accepted. The push then raises the count to 1, and
// the repeated answer arrives after it with the older count, which must not replace the newer one.
TEST_F(MailTest, OutdatedAnswerKeepsAcceptedGiftCount) {
    const auto center = Game::GetFeature<GiftCenterFeature>();
    // The answer is lost. When the game repeats its request, the server sends the same answer again.
    game.server.DropNextAnswer("GiftCenterFetch");
    center->FetchGiftCenter();
    game.Pass(1);
    (*game.OnServer().Change<practice::Presents>().mutable_thanks())[1] = 1;
    pellavo::GiftAccepted push;
    push.set_giftid(1);
    game.OnServer().Push(push);
    // Long enough for the game to give up waiting and repeat its request. Without that, the
    // outdated answer would never arrive.
    game.Pass(30);
    EXPECT_EQ(center->GetGoal(ItemType::Coins).Count, 1);
}

TEST_F(MailTest, FiveAcceptedGiftsEarnAReward) {
    const auto center = Game::GetFeature<GiftCenterFeature>();
    const auto giveTo = [&](std::vector<int> friends) {
        std::optional<bool> isSent;
        Inbox()->SendRequest({.Type = "gift", .Receivers = std::move(friends), .GiftType = "coin"},
            [&](const Result<>& sent) { isSent = sent.Success(); });
        game.WaitUntil([&] { return isSent.has_value(); }, "the server's answer");
        return *isSent;
    };
    Guest ann(game.server, "Ann");
    // The server refuses gifts to the player themselves, to an unknown player and to somebody who
    // is not a friend.
    EXPECT_FALSE(giveTo({game.OnServer().Id()}));
    EXPECT_FALSE(giveTo({12345}));
    EXPECT_FALSE(giveTo({ann.Id()})) << "Ann is not a friend yet";
    for (const int id : {ann.Id(), 101, 102}) practice::Befriend(game.OnServer(), id);
    EXPECT_TRUE(giveTo({ann.Id(), practice::MessengerId}));
    EXPECT_EQ(Inbox()->TryGetUserSendLimit(ann.Id())->count(), 1);
    // Together with the line above, this makes eight gifts: three to the Messenger, two each to
    // 101 and 102, and one to Ann. Ann never accepts hers, which leaves the seven expected below.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(giveTo({101, 102, practice::MessengerId}));
    // The player has sent the Messenger three gifts, which is the limit for one friend on one day.
    EXPECT_FALSE(giveTo({practice::MessengerId}));
    game.WaitUntil([&] { return center->GetGoal(ItemType::Coins).Count == 7; }, "seven accepted gifts");

    // Another gift is accepted while the connection is lost.
    const auto setThanks = [&](int count) {
        (*game.OnServer().Change<practice::Presents>().mutable_thanks())[1] = count;
    };
    game.OnServer().Drop();
    setThanks(8);
    game.WaitUntil([&] { return center->GetGoal(ItemType::Coins).Count == 8; }, "the eighth accepted gift");

    std::shared_ptr<PendingReward> reward;
    center->Claim(ItemType::Coins, [&](auto claimed) { reward = std::move(claimed); });
    game.WaitUntil([&] { return reward != nullptr; }, "a reward");
    // A reward costs five accepted gifts, and the rest is kept: 8 - 5 = 3. The next claim is
    // refused because three are not enough.
    game.WaitUntil([&] { return center->GetGoal(ItemType::Coins).Count == 3; }, "three gifts towards the next reward");
    bool isAnswered = false;
    center->Claim(ItemType::Coins, [&](const auto& claimed) { isAnswered = !claimed; });
    game.WaitUntil([&] { return isAnswered; }, "the claim to be refused");

    // The connection breaks before the answer arrives, and friends accept two more gifts in the meantime.
    setThanks(5);
    center->FetchGiftCenter();
    game.WaitUntil([&] { return center->GetGoal(ItemType::Coins).Count == 5; }, "five accepted gifts");
    game.server.DropNextAnswer("GiftCenterClaim");
    // Clears the first reward, or the wait below would end at once without a second one.
    reward.reset();
    center->Claim(ItemType::Coins, [&](auto claimed) { reward = std::move(claimed); });
    // Gives the server time to take off the five gifts before the count is overwritten with 2. The
    // repeated claim must still bring the reward, and the final count must be 2, not what was left
    // when the claim was first handled.
    game.Pass(1);
    setThanks(2);
    game.OnServer().Drop();
    game.WaitUntil([&] { return reward != nullptr; }, "the reward");
    game.Pass(1);
    EXPECT_EQ(center->GetGoal(ItemType::Coins).Count, 2);
}

// At any time, the souvenir must belong to one of the players, or be in a letter.
TEST_F(MailTest, SentSouvenirReachesFriendOrReturns) {
    Guest ann(game.server, "Ann");
    practice::Player& annAtServer = *game.server.FindPlayer(ann.Id());
    practice::Befriend(game.OnServer(), ann.Id());
    const std::string piece = "collectibles/101101";
    // The piece is added on the server and in the game, so that both know of the copy before it is
    // sent.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(game.OnServer(), {{piece, 1}}));
    // Adds up the copies of both players on the server. A copy inside a letter belongs to neither,
    // so the sum is one lower until the letter is claimed or returned.
    const auto held = [&] { return practice::Held(game.OnServer(), piece) + practice::Held(annAtServer, piece); };
    const std::int64_t sum = held();
    const auto send = [&] {
        Game::GetFeature<CollectibleItemFeature>()->SendCollectible(101101, {{.UserId = ann.Id(), .Name = "Ann"}}, {});
        game.WaitUntil([&] { return practice::HasMail(annAtServer, "collectible"); }, "a letter to Ann");
        EXPECT_EQ(held(), sum - 1);
        return annAtServer.Recall<practice::PostBox>().letters(0).id();
    };
    pellavo::MailboxClaimRequest claim;
    claim.add_payload()->set_id(send());
    ann.Ask<pellavo::MailboxClaimResponse>("MailboxClaim", claim);
    EXPECT_EQ(held(), sum);
    // Ann repeats the same request for a letter she has already claimed. Without the refusal, the
    // souvenir would be doubled.
    EXPECT_THROW(ann.Ask<pellavo::MailboxClaimResponse>("MailboxClaim", claim), practice::Refusal);

    // Ann doesn't claim the next souvenir, so the player gets it back when its letter expires. Until then, the player
    // has only one copy left, which they can't send.
    send();
    std::optional<bool> isSent;
    Game::GetFeature<CollectibleItemFeature>()->SendCollectible(
        101101, {{.UserId = ann.Id(), .Name = "Ann"}}, [&](const Result<>& sent) { isSent = sent.Success(); });
    game.WaitUntil([&] { return isSent.has_value(); }, "the server's answer");
    EXPECT_FALSE(*isSent);
    // Two copies were sent and one is left, so the player began with three. The refused attempt
    // must not take the last copy, either on the server or in the game.
    EXPECT_EQ(practice::Held(game.OnServer(), piece), 1);
    EXPECT_EQ(Game::GetFeature<CollectibleItemFeature>()->UserCollectibles()[101101], 1);
    auto& letter = *annAtServer.Change<practice::PostBox>().mutable_letters(0);
    // A time in the distant past, so the letter has expired without any waiting. The souvenir then
    // comes back to the player in a refund letter.
    letter.set_expiresat(1);
    EXPECT_FALSE(practice::HasMail(annAtServer, "collectible"));
    WaitForLetters(1);
    Claim({Inbox()->GetMessages("refund").at(0)->id});
    EXPECT_EQ(held(), sum);
}

// Twelve souvenirs are sent one at a time and all expire unclaimed. They must come back in a
// single letter that holds all twelve, so the wait for one letter and the final count are both
// needed.
TEST_F(MailTest, ReturnedSouvenirsComeInOneLetter) {
    Guest ann(game.server, "Ann");
    practice::Player& annAtServer = *game.server.FindPlayer(ann.Id());
    practice::Befriend(game.OnServer(), ann.Id());
    practice::Grant(game.OnServer(), {{"collectibles/101101", 20}});
    const std::int64_t held = practice::Held(game.OnServer(), "collectibles/101101");
    for (int present = 0; present < 12; ++present)
        Inbox()->SendRequest({.Type = "collectible", .Receivers = {ann.Id()}, .CollectibleId = "101101"}, {});
    // A reference to the server's own list, so each check in the wait sees the letters that have
    // arrived since.
    const auto& letters = annAtServer.Recall<practice::PostBox>().letters();
    game.WaitUntil([&] { return letters.size() == 12; }, "twelve letters");
    for (auto& letter : *annAtServer.Change<practice::PostBox>().mutable_letters()) letter.set_expiresat(1);
    EXPECT_FALSE(practice::HasMail(annAtServer, "collectible"));
    WaitForLetters(1);
    Claim({Inbox()->GetMessages("refund").at(0)->id});
    EXPECT_EQ(practice::Held(game.OnServer(), "collectibles/101101"), held);
}

// Needs its own game, because the start time and level differ from MailTest. It begins at 0:24,
// one minute before the running tournament ends, and scores the rounds directly on the server to
// win within that minute.
TEST(PrizesTest, TournamentWinnerGetsPrizeByMail) {
    // A tournament begins every half hour, and lasts for 25 minutes.
    Game game{{}, "assets",
        {.start = practice::UtcTime(std::chrono::hours(24 * 365 * 55) + std::chrono::minutes(24)),
            .seed = 1,
            .level = 11}};
    game.EnterLobby();
    const auto inbox = Game::GetFeature<InboxFeature>();
    practice::Player& player = game.OnServer();
    pellavo::GameSummaryResponse summary;
    for (int round = 0; round < 30; ++round) practice::ScoreRound(player, 4, 3, summary);
    game.WaitUntil([&] { return !inbox->GetMessages("tournamentReward").empty(); }, "the tournament's prize");
    const auto& letter = *inbox->GetMessages("tournamentReward").at(0)->Record;
    EXPECT_EQ(letter.tournament().playerrank(), 1);
    // The points of all players together have reached the last tier, which raises the prize from two credits to five.
    EXPECT_EQ(letter.package().items().container().currencies().bingocredits().data(0).amount(), 5);
    // Wait: no second letter about this tournament may arrive.
    game.Pass(100);
    EXPECT_EQ(inbox->GetMessages("tournamentReward").size(), 1);
    game.WaitFor("TournamentRewardPopupDaily");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Letter/Words", "You came 1st. Well played."}, {"Medal/First", "badge-gold"},
                  {"Medal/Place", "1st"}, {"Paper/Claim", "button"}, {"Paper/GotIt", ""}}),
        "");
}

TEST_F(MailTest, PopupRequestedByServerAppearsOnce) {
    for (const char* const question : {"confirmEmail", "rateUsPopup"}) {
        practice::OpenFeaturePopup(game.OnServer(), question);
        // The server asks for the popup once, and the game then starts twice. The popup must
        // appear after the first start only, even though nobody answers it.
        for (const bool isFirst : {true, false}) {
            game.StartAgain();
            game.WaitFor("WorldTour");
            game.Pass(5);
            EXPECT_EQ(Game::GetService<IPopupService>()->IsActiveAnyPopup(), isFirst) << question;
        }
    }
}

}  // namespace
}  // namespace Engine
