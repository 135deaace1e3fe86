/*
 * Checks what friends, guests and bots learn of each other through friend lists, rankings,
 * invitations, gifts and chats. Most tests prepare a player's saved state directly with Change,
 * then send requests as that player or another and compare the answers. One test also restarts the
 * server from its file.
 */
#include "practice/features/friends.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <string>

#include <gtest/gtest.h>

#include "practice/accounts.pb.h"
#include "practice/company.h"
#include "practice/features/mail.h"
#include "practice/friends.pb.h"
#include "practice/guests.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataAccomplishmentFetch.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataChatHistoryFetch.pb.h"
#include "protocol/cmdDataChatMessageRead.pb.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataGiftCenterFetch.pb.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataKinLeaderBoard.pb.h"
#include "protocol/cmdDataKinLeaderClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/game/guest.h"
#include "tests/own_folder.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(FriendsTest, DontSeeTheLastVisitOfHiddenPlayers) {
    Server server{{.seed = 1}};
    Engine::Guest ann(server, "Ann"), ben(server, "Ben");
    Player& hers = *server.FindPlayer(ann.Id());
    Befriend(hers, ben.Id());
    hers.Change<Friendships>().set_lastseenat(7);
    // Asks anew on each call, so it shows the effect of every change below.
    const auto lastVisit = [&] {
        return ben.Ask<pellavo::BuddyFetchResponse>("BuddyFetch", pellavo::BuddyFetchRequest())
            .buddies(0)
            .lastloginat();
    };
    EXPECT_EQ(lastVisit(), 7);

    // A reference into the saved state, so the later calls on it take effect without another
    // Change.
    auto& info = *hers.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
    info.set_isinvisible(true);
    EXPECT_EQ(lastVisit(), 0);

    // Makes Ann visible again, so that only the block can hide her visit in the last check.
    info.set_isinvisible(false);
    hers.Change<pellavo::UserStateGetAfterResponse>().add_blocked_users()->set_blocked_user_id(ben.Id());
    EXPECT_EQ(lastVisit(), 0);
}

TEST(FriendsTest, InvitedNewcomerAppearsInTheInvitersRanks) {
    Server server{{.seed = 1}};
    Engine::Guest ann(server, "Ann"), ben(server, "Ben");
    // Befriends only Ann with the newcomer. Ben serves as the counterexample.
    Befriend(*server.FindPlayer(ann.Id()), NewcomerId(0));
    const auto ranksNewcomer = [](Engine::Guest& one) {
        const auto board =
            one.Ask<pellavo::AccomplishmentFetchResponse>("AccomplishmentFetch", pellavo::AccomplishmentFetchRequest())
                .leaderboard();
        return std::ranges::any_of(board, [](const auto& row) { return row.userid() == NewcomerId(0); });
    };
    EXPECT_TRUE(ranksNewcomer(ann));
    EXPECT_FALSE(ranksNewcomer(ben));
}

TEST(FriendsTest, InvitationPrizesRemainAfterTheGuestLeaves) {
    Server server{{.seed = 1}};
    Engine::Guest ann(server, "Ann"), ben(server, "Ben");
    pellavo::KinAddRequest invitation;
    // The guest names the inviter: Ben sends the request, and Ann gets him on her board.
    invitation.set_leaderuserid(std::to_string(ann.Id()));
    ben.Ask<pellavo::KinAddResponse>("KinAdd", invitation);
    const auto guests = [&] {
        return ann.Ask<pellavo::KinLeaderBoardResponse>("KinLeaderBoard", pellavo::KinLeaderBoardRequest()).users();
    };
    // Sets the finished tier directly instead of playing its rounds.
    server.FindPlayer(ann.Id())->Change<Guests>().mutable_guests(0)->set_finishedtiers(1);
    server.FindPlayer(ben.Id())->Forget();
    // Ben's own data is gone by now, so the board must rely on what is saved with Ann.
    ASSERT_EQ(guests().size(), 1);
    EXPECT_EQ(guests()[0].progress(0).count(), 5) << "the rounds of the first tier";
    pellavo::KinLeaderClaimRequest claim;
    claim.set_kinuserid(std::to_string(ben.Id()));
    claim.set_tier(1);
    ann.Ask<pellavo::KinLeaderClaimResponse>("KinLeaderClaim", claim);
    // Once the prize is claimed, nothing keeps the departed guest on the board.
    EXPECT_EQ(guests().size(), 0);
}

TEST(FriendsTest, ReplyEvenIfTheGameWasClosed) {
    const OwnFolder folder;
    const std::filesystem::path file = folder / "players";
    const int regular = RegularId(0);
    std::string key;
    {
        Server server({.file = file, .seed = 1});
        Player& player = server.SignIn("", 0);
        // The key is what lets the second server recognize the player.
        key = player.GetAccount().serverkey();
        Befriend(player, regular);
        pellavo::MailboxSendRequest present;
        present.set_type("gift");
        present.set_gifttype("coin");
        present.add_receiverids(regular);
        Ask(player, "MailboxSend", present);
        pellavo::ChatMessageSendRequest line;
        line.set_sessionid(ChatSession(player.Id(), regular));
        line.set_message("How are you?");
        Ask(player, "ChatMessageSend", line);
        // Lets just one second pass, so the answers are still due when the server closes.
        server.Poll(1);
    }
    Server server({.file = file, .start = std::chrono::sys_days{std::chrono::January / 2 / 2025}, .seed = 1});
    Player& player = server.SignIn(key, 0);
    // Polls at 30, 90 and 150 seconds, with a check of the mail before each, to give the bot time
    // for both its gift and its reply.
    for (const int minute : {0, 1, 2}) {
        CheckMailAfterAnswer(player);
        server.Poll(60 * minute + 30);
    }
    // Exactly one gift, even though the mail was checked three times.
    EXPECT_EQ(Ask<pellavo::GiftCenterFetchResponse>(player, "GiftCenterFetch").giftcenter().items(0).count(), 1);
    pellavo::ChatHistoryFetchRequest request;
    request.set_sessionid(ChatSession(player.Id(), regular));
    const auto lines = Ask<pellavo::ChatHistoryFetchResponse>(player, "ChatHistoryFetch", request).messages();
    // The player's own question and a single reply, in this order.
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[1].senderuserid(), std::to_string(regular));
}

TEST(FriendsTest, LateReadReportKeepsNewerLinesRead) {
    Server server{{.seed = 1}};
    Engine::Guest ann(server, "Ann"), ben(server, "Ben");
    Player& hers = *server.FindPlayer(ann.Id());
    Befriend(hers, ben.Id());
    const std::string session = ChatSession(ann.Id(), ben.Id());
    pellavo::ChatMessageSendRequest line;
    line.set_sessionid(session);
    line.set_message("Well?");
    for (int i = 0; i < 2; ++i) Ask(*server.FindPlayer(ben.Id()), "ChatMessageSend", line);

    // Refers to the saved chat itself, so the number of unread lines below is always the current
    // one.
    const auto& chat = hers.Recall<PrivateChats>().chats().at(session);
    // Reports the newer line first and the older one afterwards. The late report must not make the
    // newer line unread again.
    for (const int last : {1, 0}) {
        pellavo::ChatMessageReadRequest read;
        read.set_sessionid(session);
        read.set_messageid(chat.lines(last).id());
        Ask(hers, "ChatMessageRead", read);
        EXPECT_EQ(chat.unread(), 0);
    }
}

}  // namespace
}  // namespace practice
