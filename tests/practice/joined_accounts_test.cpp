/*
 * Merges a guest account into another account and checks what the remaining account, its friends
 * and its inviters have afterwards. Tests fill one or both accounts, call Join, and then look at
 * the records of the merged player or send further requests. A Guest acts as a client that sends
 * requests under its id, while a Player is the server's record of an account; FindPlayer leads
 * from one to the other. Data that exists twice has to be combined by its own rule: some values
 * add up, for some the greater or later one counts, and some entries may remain only once. Other
 * players may still use the guest's former id.
 */
#include <algorithm>
#include <chrono>

#include <gtest/gtest.h>

#include "practice/accounts.pb.h"
#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/features/lost_rounds.h"
#include "practice/features/mail.h"
#include "practice/features/tournaments.h"
#include "practice/friends.pb.h"
#include "practice/guests.pb.h"
#include "practice/handlers.h"
#include "practice/island.pb.h"
#include "practice/mail.pb.h"
#include "practice/notices.pb.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/server.h"
#include "practice/tournaments.pb.h"
#include "practice/train.pb.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataBuddyFavorite.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataBuddyUnblock.pb.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataInviterBoard.pb.h"
#include "protocol/cmdDataInviterClaimSlot.pb.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataQuestFetch.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "tests/game/guest.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

using Engine::Guest;

// Blocks in one direction only. A mutual block needs a second call with the players swapped.
void Block(Guest& player, const Guest& other) {
    pellavo::BuddyBlockRequest request;
    request.set_userid(other.Id());
    player.Ask<pellavo::BuddyBlockResponse>("BuddyBlock", request);
}

// Merges a guest account into `owner`, which belongs to a player on Facebook.
void Join(Server& server, const Guest& guest, Player& owner) {
    // The request below doesn't contain the owner's id. The merge finds the owner by this social
    // id, which is a prefix followed by the fbuid of the request, so the two must match.
    owner.ChangeAccount().set_socialid("facebook:ann");
    pellavo::LoginRequest request;
    request.set_fbuid("ann");
    request.set_access_token("token");
    // The server key tells the merge which guest account is meant. It is read from the guest's
    // record, as a client would have got it earlier.
    request.set_serverkey(server.FindPlayer(guest.Id())->GetAccount().serverkey());
    (*Handlers::FindPage("/user/merge"))(server, {.method = "POST",
                                                     .url = "/user/merge",
                                                     .headers = {{"Content-Type", "application/x-protobuf"}},
                                                     .body = Encode(request)});
}

TEST(JoinedAccountsTest, KeepFriendsAndBlocks) {
    Server server{{.seed = 1}};
    Guest ann(server, "Ann"), ben(server, "Ben"), eve(server, "Eve"), dan(server, "Dan");
    Player& joined = server.SignIn("", 0);
    // One call makes the friendship mutual: the checks at the end find it in the records of both
    // players.
    Befriend(*server.FindPlayer(ann.Id()), ben.Id());
    // Each of the two marks the other as a favorite, so the mark is stored on both sides and can
    // get lost on either.
    for (const auto& [giver, other] : {std::pair(&ann, &ben), std::pair(&ben, &ann)}) {
        pellavo::BuddyFavoriteRequest star;
        star.set_userid(other->Id());
        star.set_state(true);
        giver->Ask<pellavo::BuddyFavoriteResponse>("BuddyFavorite", star);
    }
    pellavo::ChatMessageSendRequest line;
    line.set_sessionid(ChatSession(ann.Id(), ben.Id()));
    line.set_message("Is this seat taken?");
    ann.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
    // The blocks go in both directions: one is stored with the guest who is merged, the other with
    // a player who only knows the guest's id.
    Block(ann, eve);
    Block(dan, ann);
    // Give this account something of its own. Otherwise, it would simply get a copy of the guest's data.
    joined.Change<pellavo::UserStateGetAfterResponse>().add_daubers()->set_dauber_id(1);

    Join(server, ann, joined);
    // Ben's record must change too. It has to name the merged account in place of the guest,
    // without a second entry for the same person.
    for (Player* const player : {&joined, server.FindPlayer(ben.Id())}) {
        const auto& friends = player->Recall<Friendships>().friends();
        ASSERT_EQ(friends.size(), 1);
        EXPECT_TRUE(friends[0].isfavorite());
        // The key of a chat is made from the ids of both players, so the chat has to move to a new
        // key when one id changes.
        const auto& chat = player->Recall<PrivateChats>().chats().at(ChatSession(joined.Id(), ben.Id()));
        // The guest wrote this line, so its sender must become the merged account. Otherwise, the
        // player's own words would seem to come from somebody else.
        EXPECT_EQ(chat.lines(0).senderuserid(), std::to_string(joined.Id()));
    }
    EXPECT_TRUE(HasBlocked(joined, eve.Id()));
    EXPECT_TRUE(HasBlocked(*server.FindPlayer(dan.Id()), joined.Id()));
}

// Dan has blocked a former friend. The merge must neither lift the block nor bring the friendship
// back under the new id.
TEST(JoinedAccountsTest, StayBlockedByOthers) {
    Server server{{.seed = 1}};
    Guest ann(server, "Ann"), dan(server, "Dan");
    Player& joined = server.SignIn("", 0);
    Befriend(*server.FindPlayer(ann.Id()), dan.Id());
    Block(dan, ann);
    // Lets the server send what the steps above have caused before the recording starts, so that
    // the list contains the messages of the merge alone.
    server.Poll(1);
    std::vector<std::string> told;
    server.onTraffic = [&](const Traffic& traffic) {
        if (traffic.userId == dan.Id()) told.push_back(traffic.name);
    };
    Join(server, ann, joined);
    server.Poll(2);
    // The comparison is exact: Dan's client is told to remove the old friend, and any further
    // message, such as one about a new friend, would fail the test.
    EXPECT_EQ(told, std::vector<std::string>{"BuddyDelete"});
    // Dan unblocks the guest. His client doesn't know the new id of the merged account, so it sends the former one.
    pellavo::BuddyUnblockRequest peace;
    peace.set_userid(ann.Id());
    dan.Ask<pellavo::BuddyUnblockResponse>("BuddyUnblock", peace);
    // The block is stored for the new id by now, so the server has to translate the former id
    // before it can lift it.
    EXPECT_FALSE(HasBlocked(*server.FindPlayer(dan.Id()), joined.Id()));
}

TEST(JoinedAccountsTest, GetUnclaimedGiftsBack) {
    Server server{{.seed = 1}};
    Guest ann(server, "Ann"), ben(server, "Ben");
    Player& joined = server.SignIn("", 0);
    Befriend(*server.FindPlayer(ann.Id()), ben.Id());
    Grant(*server.FindPlayer(ann.Id()), {{"collectibles/101101", 2}});
    pellavo::MailboxSendRequest present;
    present.set_type("collectible");
    present.set_collectibleid("101101");
    present.add_receiverids(ben.Id());
    // The gift leaves under the guest's id, and Ben doesn't open it. It is still waiting in his
    // mailbox when the sender's account is merged.
    ann.Ask<pellavo::MailboxSendResponse>("MailboxSend", present);
    Join(server, ann, joined);
    // Ben closes his account without having opened the gift.
    const std::string his = server.FindPlayer(ben.Id())->GetAccount().jwt();
    (*Handlers::FindPage("/user/delete-account"))(
        server, {.method = "POST", .url = "/user/delete-account", .headers = {{"Authorization", "Bearer " + his}}});
    // The refund has to reach the merged account, although the gift was sent by the guest.
    EXPECT_TRUE(HasMail(joined, "refund"));
}

TEST(JoinedAccountsTest, GetExperienceFromUnseenRounds) {
    Server server{{.seed = 1}};
    const Guest ann(server, "Ann");
    Player& joined = server.SignIn("", 0);
    pellavo::GameSummaryResponse round;
    round.mutable_deltas()->set_xp(30);
    // The guest gets the summary of a round by mail. Its 30 points aren't part of her experience
    // until the letter is claimed.
    MailSummary(*server.FindPlayer(ann.Id()), 1, round);
    Join(server, ann, joined);
    pellavo::MailboxClaimRequest claim;
    // The letter is looked up in the mailbox of the merged account, so the test also fails if the
    // merge leaves it behind.
    claim.add_payload()->set_id(joined.Recall<PostBox>().letters(0).id());
    Ask(joined, "MailboxClaim", claim);
    // Neither account had any experience before, so exactly 30 shows that the round was counted
    // once.
    EXPECT_EQ(joined.Recall<pellavo::UserStateGetBeforeResponse>().base_info().xp(), 30);
}

// The two accounts have blocked each other, or one has sent the other a friend request.
TEST(JoinedAccountsTest, NeverBlockOrBefriendThemselves) {
    for (const bool isAsking : {false, true}) {
        Server server{{.seed = 1}};
        Guest ann(server, "Ann"), other(server, "Ann"), ben(server, "Ben");
        Player& joined = *server.FindPlayer(other.Id());
        pellavo::MailboxSendRequest question;
        question.set_type("buddy");
        question.add_receiverids(ann.Id());
        // Ben's request is sent in both cases. It is the one letter that must remain after the
        // merge.
        ben.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
        if (isAsking) {
            // Sends the same request to the guest from the account that she is about to be merged
            // into. After the merge, this letter would be a friend request from the player to
            // themselves, so it must disappear.
            other.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
        } else {
            Block(ann, other);
            Block(other, ann);
        }
        Join(server, ann, joined);
        EXPECT_FALSE(HasBlocked(joined, joined.Id())) << "players would not see their own chat messages";
        const auto& letters = joined.Recall<PostBox>().letters();
        ASSERT_EQ(letters.size(), 1);
        // The letter was sent to the guest, so its chat session contained her id. It must now be
        // made from the ids of the merged account and Ben.
        EXPECT_EQ(letters[0].chatsessionid(), ChatSession(joined.Id(), ben.Id())) << "the chat of the joined account";
    }
}

TEST(JoinedAccountsTest, FillMissingProfileFieldsFromTheGuest) {
    Server server{{.seed = 1}};
    const Guest ann(server, "Guest"), other(server, "Guest");
    Player& joined = *server.FindPlayer(other.Id());
    // Each account has one field that the other lacks: the owner has a picture and the guest has a
    // country. The merged profile needs both.
    joined.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_profilepicture("teapot");
    constexpr int Country = 3;
    server.FindPlayer(ann.Id())->Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_country_id(
        Country);
    Join(server, ann, joined);
    const auto& info = joined.Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    EXPECT_EQ(info.profilepicture(), "teapot");
    EXPECT_EQ(info.country_id(), Country);
}

// The player has used both accounts, so some data is in both.
TEST(JoinedAccountsTest, ContainNoDuplicates) {
    constexpr const char *Lesson = "newlobby_tutorial", *News = "news", *Link = "story-1";
    Server server{{.seed = 1, .level = 7}};
    Guest ann(server, "Ann"), other(server, "Ann");
    Player &guest = *server.FindPlayer(ann.Id()), &joined = *server.FindPlayer(other.Id());
    pellavo::QuestFetchRequest today;
    today.set_questboardtype("daily");
    // This board is fetched a day before the guest's, so it is out of date at the time of the
    // merge, and the guest's board has to win.
    other.Ask<pellavo::QuestFetchResponse>("QuestFetch", today);
    server.Poll(std::chrono::duration<double>(std::chrono::days(1)).count());
    for (Player* const player : {&guest, &joined}) {
        pellavo::MailboxMessage offer;
        offer.set_hri("offer");
        SendMail(*player, offer);
        // Both accounts have finished this lesson. It is also added to the owner's list of guides
        // below, from which the merge must remove it.
        player->Change<Tutorial>().add_guides(Lesson);
        // Both trains have the same end, so their contents can be compared. Only the guest has
        // taken anything from hers, and her 2 must not give way to the owner's 0.
        player->Change<Train>().set_endsat(1);
        // The guest has the later day, so keeping the owner's value would set the record back from
        // 2 to 1.
        player->Change<Regulars>().set_lastday(player == &guest ? 2 : 1);
        (*player->Change<NoticesHad>().mutable_days())[player == &guest ? News : "older"] = 1;
        player->Change<SharedLinks>().add_followed(player == &guest ? Link : "another");
    }
    joined.Change<pellavo::UserStateGetBeforeResponse>().add_guides(Lesson);
    guest.Change<Train>().set_taken(2);
    const auto quests = ann.Ask<pellavo::QuestFetchResponse>("QuestFetch", today);

    Join(server, ann, joined);
    // Both accounts got the same offer, and one letter must remain.
    EXPECT_EQ(joined.Recall<PostBox>().letters_size(), 1);
    EXPECT_EQ(std::ranges::count(joined.Recall<pellavo::UserStateGetBeforeResponse>().guides(), Lesson), 0)
        << "the guide has been read";
    EXPECT_EQ(joined.Recall<Train>().taken(), 2);
    EXPECT_EQ(joined.Recall<Regulars>().lastday(), 2);
    EXPECT_TRUE(joined.Recall<NoticesHad>().days().contains(News));
    // The link was followed with the guest account only. It must be carried over, and just once.
    EXPECT_EQ(std::ranges::count(joined.Recall<SharedLinks>().followed(), Link), 1);
    // Compares the whole encoded answers, so the merged account must have exactly the board that
    // the guest got today.
    EXPECT_EQ(Encode(other.Ask<pellavo::QuestFetchResponse>("QuestFetch", today)), Encode(quests));
}

TEST(JoinedAccountsTest, StayInTheHallOfFame) {
    Server server{{.seed = 1, .level = 11}};
    const Guest ann(server, "Ann"), other(server, "Ann");
    Player& joined = *server.FindPlayer(other.Id());
    // Only the guest has a score. The week ends before the merge, so the 140 points must arrive as
    // the last score, not as a score in the running tournament.
    ScoreInTournament(*server.FindPlayer(ann.Id()), "weekly", 140);
    server.Poll(std::chrono::duration<double>(std::chrono::weeks(1)).count());
    Join(server, ann, joined);
    EXPECT_EQ(joined.Recall<TournamentScores>().scores().at("weekly").lastscore(), 140);
}

// The accounts of the first guest and the inviter are merged. The guest's seat must then be free for another guest.
TEST(JoinedAccountsTest, FreeTheGuestsInvitationSeat) {
    constexpr int Seats = 5;
    Server server{{.seed = 1}};
    Guest other(server, "Ann");
    // The loop runs six times for five seats. The first guest becomes the inviter's own account
    // right away, so five others remain, and each of them needs a seat.
    for (int i = 0; i <= Seats; ++i) {
        Guest guest(server, "Guest");
        pellavo::KinAddRequest invitation;
        invitation.set_leaderuserid(std::to_string(other.Id()));
        guest.Ask<pellavo::KinAddResponse>("KinAdd", invitation);
        if (i == 0) Join(server, guest, *server.FindPlayer(other.Id()));
    }
    const auto row = other.Ask<pellavo::InviterBoardResponse>("InviterBoard", pellavo::InviterBoardRequest());
    // If the merged guest kept a seat, there would be no room for all five later guests.
    EXPECT_EQ(row.invitees_size(), Seats);
}

// Links that the guest has sent, and games that were running during the merge, still use the former id.
TEST(JoinedAccountsTest, AreFoundByTheGuestsOldId) {
    Server server{{.seed = 1}};
    Guest ann(server, "Ann"), ben(server, "Ben"), eve(server, "Eve");
    Player& joined = server.SignIn("", 0);
    const auto follow = [](Guest& guest, const Guest& inviter) {
        pellavo::KinAddRequest invitation;
        invitation.set_leaderuserid(std::to_string(inviter.Id()));
        guest.Ask<pellavo::KinAddResponse>("KinAdd", invitation);
    };
    // Ann takes a seat with Ben, so his list of guests refers to an id that the merge replaces.
    follow(ann, ben);
    Join(server, ann, joined);
    // Eve follows a link with the former id. The friendship and the seat must go to the merged
    // account.
    follow(eve, ann);
    EXPECT_TRUE(AreFriends(joined, eve.Id()));
    EXPECT_EQ(joined.Recall<Guests>().guests_size(), 1);
    pellavo::InviterClaimSlotRequest claim;
    claim.set_inviteeuserid(std::to_string(ann.Id()));
    // Ben's client still knows his guest by the former id, and the claim must find the seat all
    // the same.
    EXPECT_NO_THROW(ben.Ask<pellavo::InviterClaimSlotResponse>("InviterClaimSlot", claim));
    // The refusal of a second claim shows that the first one was really paid, and that the former
    // id can't be used to get the prize again.
    EXPECT_THROW(ben.Ask<pellavo::InviterClaimSlotResponse>("InviterClaimSlot", claim), Refusal);
}

// An inviter has five seats for guests. After a merge, seats whose prizes have been claimed must become free for new
// guests.
TEST(JoinedAccountsTest, CanStillInviteGuests) {
    Server server{{.seed = 1}};
    Guest ann(server, "Ann"), other(server, "Ann");
    // Fills a seat and claims its prize at once. The invitation must come first, because the claim
    // names a guest who already has a seat.
    const auto welcome = [&](Guest& inviter) {
        Guest guest(server, "Guest");
        pellavo::KinAddRequest invitation;
        invitation.set_leaderuserid(std::to_string(inviter.Id()));
        guest.Ask<pellavo::KinAddResponse>("KinAdd", invitation);
        pellavo::InviterClaimSlotRequest claim;
        claim.set_inviteeuserid(std::to_string(guest.Id()));
        inviter.Ask<pellavo::InviterClaimSlotResponse>("InviterClaimSlot", claim);
    };
    // Three seats of one account and two of the other make five, so the merged account has as many
    // guests as there are seats. As their prizes are claimed, a sixth guest must still be welcome.
    for (Guest* const inviter : {&ann, &ann, &ann, &other, &other}) welcome(*inviter);
    Join(server, ann, *server.FindPlayer(other.Id()));
    EXPECT_NO_THROW(welcome(other));
}

TEST(JoinedAccountsTest, KeepPendingRewards) {
    constexpr int Tiers = 3, KeysEach = 3;
    Server server{{.seed = 1, .level = 20}};
    Guest ann(server, "Ann"), other(server, "Ann");
    Player &guest = *server.FindPlayer(ann.Id()), &joined = *server.FindPlayer(other.Id());
    for (Player* const player : {&guest, &joined}) {
        // Both accounts have invited the same newcomer. The guest's account has recorded more of the newcomer's
        // progress.
        auto& newcomer = *player->Change<Guests>().add_guests();
        newcomer.set_userid(NewcomerId(0));
        newcomer.set_finishedtiers(player == &guest ? Tiers : 1);
        // An end in the far future keeps both islands open during the two weeks that pass below,
        // so their keys still count at the merge.
        player->Change<Island>().set_endsat(INT64_MAX);
        player->Change<Island>().set_usedkeys(KeysEach);
        Grant(*player, {{"highwayPassPoints", 120}});
    }
    // Wait until the season has ended. Both accounts then get a letter about it.
    server.Poll(std::chrono::duration<double>(std::chrono::weeks(2)).count());
    // Counting a round makes an account notice that the season is over, which brings the letter.
    // Without this, there would be no two letters to combine.
    for (Player* const player : {&guest, &joined}) Count(*player, "rounds");
    pellavo::MailboxSendRequest question;
    question.set_type("buddy");
    question.add_receiverids(RegularId(0));
    // The request isn't answered before the merge, so it has to move to the merged account as an
    // open one.
    ann.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);

    Join(server, ann, joined);
    // Counts another round after the merge, which must not bring a second letter about the same
    // season.
    Count(joined, "rounds");
    // The same newcomer was invited by both accounts, so the greater progress counts: 3 of 3 and
    // 1, not the sum of 4.
    EXPECT_EQ(joined.Recall<Guests>().guests(0).finishedtiers(), Tiers);
    // Keys were really used in both accounts, so they add up: 3 + 3 = 6.
    EXPECT_EQ(joined.Recall<Island>().usedkeys(), 2 * KeysEach);
    EXPECT_EQ(joined.Recall<Friendships>().asked_size(), 1) << "the friend request that is still open";
    const auto& letters = joined.Recall<PostBox>().letters();
    EXPECT_EQ(std::ranges::count(letters, "highwayPassSeasonEndWithRewards", &pellavo::MailboxMessage::type), 1);
}

TEST(JoinedAccountsTest, KeepThePurchasesOfBoth) {
    constexpr std::int64_t Hour = 3'600'000;
    Server server{{.seed = 1, .level = 20}};
    Guest ann(server, "Ann"), other(server, "Ann");
    Player& joined = *server.FindPlayer(other.Id());
    pellavo::Items hour;
    auto& booster = *hour.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id("double_xp");
    // The amount is in minutes, so each account gets one hour of the booster.
    booster.set_amount(60);
    for (Player* const player : {server.FindPlayer(ann.Id()), &joined}) {
        Grant(*player, hour);
        // Each account owns the pass for the current season, but a player can use only one of
        // them.
        Grant(*player, {{"highwayPassTokens/season26", 1}});
    }
    Join(server, ann, joined);
    const auto& boosters = joined.Recall<Wallet>().boosters();
    // The clock hasn't moved since the boosters were granted, so the two hours must follow each
    // other exactly. Keeping the later end alone would give one hour.
    EXPECT_EQ(
        std::ranges::find(boosters, "double_xp", &pellavo::ItemTimedBooster::id)->expiresat(), Now(server) + 2 * Hour);
    EXPECT_TRUE(HasMail(joined, "system")) << "the letter about the second pass";
    server.Poll(std::chrono::duration<double>(std::chrono::weeks(2)).count());
    // After two weeks the next season is running. Its pass must already count as purchased,
    // without a claim of the letter.
    const auto next =
        other.Ask<pellavo::HighwayPassIntroResponse>("HighwayPassIntro", pellavo::HighwayPassIntroRequest());
    EXPECT_EQ(next.userhighwaypass().highwaypassid(), "season27");
    EXPECT_TRUE(next.userhighwaypass().ispurchased()) << "the second pass is for the next season";
}

TEST(JoinedAccountsTest, GetNoSecondLetterForAFinishedSeason) {
    Server server{{.seed = 1, .level = 20}};
    Guest ann(server, "Ann"), other(server, "Ann");
    Player& joined = *server.FindPlayer(other.Id());
    Grant(joined, {{"highwayPassPoints", 120}});
    // The guest has opened the season pass, but has no points in this season.
    ann.Ask<pellavo::HighwayPassIntroResponse>("HighwayPassIntro", pellavo::HighwayPassIntroRequest());
    server.Poll(std::chrono::duration<double>(std::chrono::weeks(2)).count());
    const auto letterOfSeason = [&] {
        // The round has to be counted before the search, because that is what brings the letter of
        // a finished season.
        Count(joined, "rounds");
        const auto& letters = joined.Recall<PostBox>().letters();
        const auto found = std::ranges::find(letters, "season26", &pellavo::MailboxMessage::highwaypassid);
        // An empty id means that there is no such letter.
        return found == letters.end() ? "" : found->id();
    };
    pellavo::MailboxClaimRequest claim;
    claim.add_payload()->set_id(letterOfSeason());
    // Claims the letter before the merge, so any letter about this season that turns up later
    // would be a second one.
    other.Ask<pellavo::MailboxClaimResponse>("MailboxClaim", claim);
    Join(server, ann, joined);
    EXPECT_EQ(letterOfSeason(), "");
}

// Earlier versions let players make friends with people who had closed their accounts.
TEST(JoinedAccountsTest, KeepOnlyExistingFriends) {
    Server server{{.seed = 1}};
    Guest ann(server, "Ann"), other(server, "Ann"), ben(server, "Ben");
    Player &guest = *server.FindPlayer(ann.Id()), &joined = *server.FindPlayer(other.Id());
    for (Player* const player : {&guest, &joined}) {
        // Each account gets a closed friend of its own, so the test covers the entries that come
        // from the guest as well as those that the owner already had.
        const Guest gone(server, "Eve");
        server.FindPlayer(gone.Id())->Forget();
        // Writes the entry straight into the list, which gives a friend whose account no longer
        // exists.
        player->Change<Friendships>().add_friends()->set_userid(gone.Id());
    }
    Befriend(guest, ben.Id());
    Join(server, ann, joined);
    // Of the three entries in both lists, Ben is the one whose account still exists.
    EXPECT_EQ(other.Ask<pellavo::BuddyFetchResponse>("BuddyFetch", pellavo::BuddyFetchRequest()).buddies_size(), 1);
}

}  // namespace
}  // namespace practice
