/*
 * Keeps friendships, friend requests and blocks, both between accounts and with bots, which have
 * no account. A request to another account becomes a letter of type "buddy", while one to a bot
 * waits in the player's asked list until a timer or a mail check accepts it. Both ways end in
 * MakeFriends, which stores the friendship and informs Whereabouts. Each account holds its own
 * side in Friendships, so a change has to be made twice if the other user has an account too. When
 * accounts are merged, blocks move before friendships.
 */
#include "practice/features/friends.h"

#include <algorithm>
#include <chrono>

#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/guests.h"
#include "practice/features/mail.h"
#include "practice/features/passport.h"
#include "practice/friends.pb.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataBuddyAdd.pb.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataBuddyDelete.pb.h"
#include "protocol/cmdDataBuddyFavorite.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataBuddyLevelUp.pb.h"
#include "protocol/cmdDataBuddyRemove.pb.h"
#include "protocol/cmdDataBuddyReport.pb.h"
#include "protocol/cmdDataBuddyUnblock.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataPassportFetch.pb.h"
#include "protocol/cmdDataPassportUpdateHidePlaying.pb.h"
#include "protocol/cmdDataPassportUpdateIsInvisible.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// Seconds until a bot answers a friend request.
constexpr std::uint32_t SoonestAnswer = 5, LatestAnswer = 20;

// Removes all rows with this user id and keeps the others in order. The result tells whether there
// was one, which LoseFriend uses to decide whether to send a push.
template <class TList>
bool EraseUser(TList& list, int userId) {
    const auto place =
        std::remove_if(list.begin(), list.end(), [&](const auto& row) { return row.userid() == userId; });
    const bool isFound = place != list.end();
    list.erase(place, list.end());
    return isFound;
}

// FindPlayer finds no account for a bot, so bots count as users who haven't left.
bool HasLeft(Player& player, int userId) {
    const Player* const other = player.GetServer().FindPlayer(userId);
    return other && other->HasLeft();
}

// Describes the new friend to the client. The push waits until after the answer to the running
// command. IntroduceAnybody takes the id of a bot as well as that of an account, so both kinds of
// friend are described in the same way.
void SendNewFriend(Player& player, int userId) {
    const pellavo::NewPlayerJoin other = IntroduceAnybody(player.GetServer(), userId);
    pellavo::BuddyAdd push;
    push.set_buddyuserid(userId);
    push.set_buddy_name(other.name());
    push.set_buddy_lastname(other.lastname());
    push.set_buddy_fbuid(other.fbuid());
    push.set_buddy_profilepicture(other.profilepicture());
    push.set_buddy_level(other.level());
    push.set_buddy_leveltier(TierOf(other.level()));
    push.set_chatsessionid(ChatSession(player.Id(), userId));
    player.PushAfterAnswer(push);
}

// Deletes the friend requests between the player and this user from the player's account. The other user's account may
// still have some.
void DropRequests(Player& player, int userId) {
    EraseUser(*player.Change<Friendships>().mutable_asked(), userId);
    // Delete all friend requests from this user in the inbox: there may be two if accounts were merged.
    for (std::string letter; !(letter = FindMailFrom(player, userId, "buddy")).empty();) ThrowAway(player, letter);
}

// Doesn't look for an existing friendship: MakeFriends checks that first, or the user would be
// listed twice. Requests go away here because the friendship settles them.
void AddFriend(Player& player, int userId) {
    DropRequests(player, userId);
    player.Change<Friendships>().add_friends()->set_userid(userId);
}

// Makes both sides of a friendship. hasPlayerAccepted is true when the player has just accepted a
// letter: the answer to that command names the new friend, so no push goes to the player. The
// other account is told in both cases.
void MakeFriends(Player& player, int userId, bool hasPlayerAccepted) {
    if (userId == player.Id() || HasLeft(player, userId)) return;
    // Two friends can still have a request between them. It has no more use, so it is deleted
    // without a second entry or push.
    if (AreFriends(player, userId)) return DropRequests(player, userId);
    Whereabouts& places = player.GetServer().Part<Whereabouts>();
    // Somebody who has blocked the new friend gets neither the push nor the friend's place, though
    // the friendship itself is stored. TakeOverFriends relies on this when it makes friendships
    // again for a merged account.
    const auto tell = [&](Player& one, int friendId) {
        if (HasBlocked(one, friendId)) return;
        SendNewFriend(one, friendId);
        places.OnFriendAdded(one.Id(), friendId);
    };
    places.Forget(player.Id(), userId);
    AddFriend(player, userId);
    if (!hasPlayerAccepted) tell(player, userId);
    places.Moved(userId);
    // A bot has no account, so friendship with one is stored on the player's side alone.
    if (Player* const other = player.GetServer().FindPlayer(userId)) {
        AddFriend(*other, player.Id());
        tell(*other, player.Id());
        places.Moved(player.Id());
    }
}

// Removes one side of a friendship and tells that player's client. If the user wasn't a friend, no
// push is sent.
void LoseFriend(Player& player, int userId) {
    if (!EraseUser(*player.Change<Friendships>().mutable_friends(), userId)) return;
    pellavo::BuddyDelete push;
    push.set_buddyuserid(userId);
    player.PushAfterAnswer(push);
}

void FetchFriends(Player& player, const pellavo::BuddyFetchRequest&, pellavo::BuddyFetchResponse& answer) {
    for (const auto& friendship : player.Recall<Friendships>().friends()) {
        const int id = friendship.userid();
        // Friends who have left stay in the stored list but are not shown.
        if (HasLeft(player, id)) continue;
        const pellavo::NewPlayerJoin other = IntroduceAnybody(player.GetServer(), id);
        auto& buddy = *answer.add_buddies();
        buddy.set_id(id);
        buddy.set_name(other.name());
        buddy.set_lastname(other.lastname());
        buddy.set_fbuid(other.fbuid());
        buddy.set_profilepicture(other.profilepicture());
        buddy.set_level(FindRegular(id) ? LevelOfRegular(player, id) : other.level());
        buddy.set_leveltier(TierOf(other.level()));
        buddy.set_is_buddy(true);
        buddy.set_is_favorite(friendship.isfavorite());
        buddy.set_chatsessionid(ChatSession(player.Id(), id));
        // Bots take their passport permission and Facebook state from their description, accounts
        // from their stored data. In both cases, is_fb_friend needs both sides to be on Facebook.
        if (const Company_Person* const person = FindRegular(id)) {
            buddy.set_passport_view_permission_id(person->shows());
            buddy.set_is_fb_friend(IsOnFacebook(player) && person->onfacebook());
        }
        if (Player* const account = player.GetServer().FindPlayer(id)) {
            const auto& info = account->Recall<pellavo::UserStateGetBeforeResponse>().base_info();
            buddy.set_is_fb_friend(IsOnFacebook(player) && IsOnFacebook(*account));
            // Invisible players don't show when they were last online, either.
            if (!info.isinvisible() && !HasBlocked(*account, player.Id()))
                buddy.set_lastloginat(account->Recall<Friendships>().lastseenat());
            buddy.set_passport_view_permission_id(info.passport_view_permission_id());
        }
    }
    // Tell the client in separate pushes where the friends are: the answer has no field for that.
    player.GetServer().Part<Whereabouts>().SendAllPlaces(player);
}

// Bots accept friend requests after a few seconds, or later if they are offline. They have no inbox.
void AcceptFriendRequests(Player& player) {
    const auto& places = player.GetServer().Part<Whereabouts>();
    // This has to be a copy: Befriend deletes the request from the stored list, which would upset
    // a loop over that list itself.
    const Friendships asked = player.Recall<Friendships>();
    for (const auto& question : asked.asked())
        if (question.answerat() <= Now(player) && places.Of(question.userid()).isOnline)
            Befriend(player, question.userid());
}

// Stores when the bot will answer. The remainder is 0 to 14, so the wait is 5 to 19 seconds: a
// random number of 37 leaves 7 and gives 12 seconds. The timer runs 0.1 seconds later, so that the
// time has passed when AcceptFriendRequests compares it. If the bot is offline then, the request
// stays for a later check.
void AskRegular(Player& player, int userId) {
    const std::uint32_t seconds = SoonestAnswer + player.GetServer().Random() % (LatestAnswer - SoonestAnswer);
    auto& question = *player.Change<Friendships>().add_asked();
    question.set_userid(userId);
    question.set_answerat(Now(player) + std::chrono::milliseconds(std::chrono::seconds(seconds)).count());
    Later(player, seconds + 0.1, AcceptFriendRequests);
}

// Checks a request before its letter goes out. It is refused for more than one receiver, the
// Messenger, a friend, a user the player has blocked, or someone who already has a request from
// this player.
void AskToBeFriends(Player& player, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter) {
    const int userId = request.receiverids(0);
    const auto& asked = player.Recall<Friendships>().asked();
    if (request.receiverids_size() != 1 || userId == MessengerId || AreFriends(player, userId) ||
        std::any_of(asked.begin(), asked.end(), [&](const auto& question) { return question.userid() == userId; }))
        throw Refusal{};
    Player* const other = player.GetServer().FindPlayer(userId);
    if (HasBlocked(player, userId) || (other && !FindMailFrom(*other, player.Id(), "buddy").empty())) throw Refusal{};
    // If the other user has already asked, the two requests meet: they become friends at once, and
    // no second letter is needed.
    const bool isMutual = !FindMailFrom(player, userId, "buddy").empty();
    if (isMutual) Befriend(player, userId);
    else if (!other) AskRegular(player, userId);
    letter.set_chatsessionid(ChatSession(player.Id(), userId));
    // An emptied letter leaves nothing of the request. A player who is blocked by the receiver
    // gets no Refusal here, so the sender doesn't learn of the block from an error.
    if (isMutual || (other && HasBlocked(*other, player.Id()))) letter.Clear();
}

// The name and picture are copied into the entry as they are now and don't follow later changes.
// Requests are deleted in both directions, but an existing friendship stays in both lists.
// Blocking somebody twice changes nothing.
void Block(Player& player, int userId) {
    if (userId == player.Id()) throw Refusal{};
    pellavo::PassportFetchResponse card;
    DescribePassport(player, userId, card);
    if (HasBlocked(player, userId)) return;
    auto& entry = *player.Change<pellavo::UserStateGetAfterResponse>().add_blocked_users();
    entry.set_blocked_user_id(userId);
    entry.set_name(card.displayname());
    entry.set_lastname(card.lastname());
    entry.set_fbuid(card.fbuid());
    entry.set_profilepicture(card.profilepicture());
    DropRequests(player, userId);
    if (Player* const other = player.GetServer().FindPlayer(userId)) DropRequests(*other, player.Id());
    player.GetServer().Part<Whereabouts>().OnBlockChanged(player.Id(), userId);
}

// Unblocking a user who isn't blocked is no error. TakeOverFriends needs that, as it calls this
// for both accounts without checking.
void Unblock(Player& player, int userId) {
    auto& blocked = *player.Change<pellavo::UserStateGetAfterResponse>().mutable_blocked_users();
    blocked.erase(std::remove_if(blocked.begin(), blocked.end(),
                      [&](const auto& other) { return other.blocked_user_id() == userId; }),
        blocked.end());
    player.GetServer().Part<Whereabouts>().OnBlockChanged(player.Id(), userId);
}

// Stores the day, not the moment, because AskAfterRound compares it with today. Used both when a
// request is returned and when its sender is blocked.
void RememberRefusal(Player& player, const pellavo::MailboxMessage&) {
    player.Change<Friendships>().set_lastrefusedday(Today(player));
}

// Handles the player's reply to a "buddy" letter. For "accept", the result carries the new friend,
// which is why MakeFriends is told not to push to this player. Blocking also counts as a refusal
// for the day, so bots ask less. Other actions are refused.
void AnswerFriendRequest(Player& player, const pellavo::MailboxClaimRequest_Payload& claim,
    pellavo::MailboxMessage& letter, pellavo::MailboxClaimResponse_Result& result) {
    const int userId = letter.senderid();
    if (claim.action() == "accept") {
        MakeFriends(player, userId, true);
        result.mutable_buddyinfo()->set_buddyid(userId);
        result.mutable_buddyinfo()->set_buddyleveltier(TierOf(letter.senderlevel()));
    } else if (claim.action() == "block") {
        Block(player, userId);
        RememberRefusal(player, letter);
    } else {
        throw Refusal{};
    }
}

// The player's own client gets no push, because it asked for the removal. The other account does,
// through LoseFriend. For a bot there is no second side to remove.
void RemoveFriend(Player& player, const pellavo::BuddyRemoveRequest& request, pellavo::BuddyRemoveResponse&) {
    if (!AreFriends(player, request.userid())) throw Refusal{};
    EraseUser(*player.Change<Friendships>().mutable_friends(), request.userid());
    if (Player* const other = player.GetServer().FindPlayer(request.userid())) LoseFriend(*other, player.Id());
}

// A star belongs to the giver's side alone: the friend's entry for the giver doesn't change.
// Without such a friend, nothing happens, so MarkFavorite checks first.
void GiveStar(Player& player, int userId, bool isFavorite) {
    for (auto& friendship : *player.Change<Friendships>().mutable_friends())
        if (friendship.userid() == userId) friendship.set_isfavorite(isFavorite);
}

void MarkFavorite(Player& player, const pellavo::BuddyFavoriteRequest& request, pellavo::BuddyFavoriteResponse&) {
    if (!AreFriends(player, request.userid())) throw Refusal{};
    GiveStar(player, request.userid(), request.state());
}

// Both visibility settings are changed through this method, so that Whereabouts hears of each
// change. The caller sets its own flag on the result.
auto& ChangeVisibility(Player& player) {
    player.GetServer().Part<Whereabouts>().Moved(player.Id());
    return *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
}

// After a round, one of the bots in the room may send the player a friend request. Players below LowestLevel get none,
// because the Messenger introduces friends first. Players who have many friends, or have refused a request today, get
// at most one a day.
void AskAfterRound(Player& player, const std::string& deed, std::int64_t) {
    constexpr int LowestLevel = 9, ManyFriends = 5;
    const std::int32_t today = Today(player);
    const auto& friendships = player.Recall<Friendships>();
    // With 4 friends and no refusal today, a player can be asked again after the next round. With
    // 5 friends, or after a refusal, one request a day is enough.
    const bool isOneEnough = friendships.friends_size() >= ManyFriends || friendships.lastrefusedday() == today;
    // A friend request that still lies in the inbox holds back further ones, whatever the number
    // of friends.
    if (deed != "rounds" || LevelOf(player) < LowestLevel || HasMail(player, "buddy") ||
        (isOneEnough && friendships.lastaskedday() == today))
        return;
    Server& server = player.GetServer();
    const auto& places = server.Part<Whereabouts>();
    std::vector<int> company = places.RegularsIn(places.Of(player.Id()).roomId);
    // Leaves out bots that are friends, are blocked, or have yet to answer a request from this
    // player. Without the last check, requests could cross.
    std::erase_if(company, [&](int userId) {
        const auto& asked = friendships.asked();
        return AreFriends(player, userId) || HasBlocked(player, userId) ||
               std::ranges::any_of(asked, [&](const auto& question) { return question.userid() == userId; });
    });
    // The day is stored after this check, so a round without a suitable bot doesn't use up the
    // day's request.
    if (company.empty() || !places.Of(player.Id()).roomId) return;
    player.Change<Friendships>().set_lastaskedday(today);
    const int asker = company[server.Random() % company.size()];
    pellavo::MailboxMessage letter;
    letter.set_type("buddy");
    letter.set_chatsessionid(ChatSession(player.Id(), asker));
    SetSender(server, asker, letter);
    SendMail(player, letter);
}

const DeedListener friendRounds(AskAfterRound);
// The key "buddy" has to match the type that AskAfterRound gives its letters and that FindMailFrom
// and HasMail look for here. With another key, these letters would miss their handlers.
const MailSends friendSends{{"buddy", AskToBeFriends}};
const MailClaims friendClaims{{"buddy", AnswerFriendRequest}};
const MailReturns friendReturns{{"buddy", RememberRefusal}};
// Gives requests another chance besides the timer, for bots that were offline when it ran.
const MailChecks friendMailChecks{AcceptFriendRequests};
const Handlers friendHandlers{
    Command("BuddyFetch", FetchFriends),
    Command("BuddyRemove", RemoveFriend),
    Command("BuddyFavorite", MarkFavorite),
    Command("BuddyBlock",
        [](Player& player, const pellavo::BuddyBlockRequest& request, pellavo::BuddyBlockResponse&) {
            Block(player, PresentId(player.GetServer(), request.userid()));
        }),
    Command("BuddyUnblock",
        [](Player& player, const pellavo::BuddyUnblockRequest& request, pellavo::BuddyUnblockResponse&) {
            Unblock(player, PresentId(player.GetServer(), request.userid()));
        }),
    // A real server would pass the report on to its support staff.
    Command("BuddyReport", [](Player&, const pellavo::BuddyReportRequest&, pellavo::BuddyReportResponse&) {}),
    Command("PassportUpdateIsInvisible",
        [](Player& player, const pellavo::PassportUpdateIsInvisibleRequest& request,
            pellavo::PassportUpdateIsInvisibleResponse&) {
            ChangeVisibility(player).set_isinvisible(request.isinvisible());
        }),
    Command("PassportUpdateHidePlaying",
        [](Player& player, const pellavo::PassportUpdateHidePlayingRequest& request,
            pellavo::PassportUpdateHidePlayingResponse&) {
            ChangeVisibility(player).set_hideplaying(request.hideplaying());
        }),
};

}  // namespace

// Returns a copy of the ids, so callers may change friendships while they go through it. Friends
// who have left are included.
std::vector<int> FriendsOf(Player& player) {
    std::vector<int> ids;
    for (const auto& friendship : player.Recall<Friendships>().friends()) ids.push_back(friendship.userid());
    return ids;
}

bool AreFriends(Player& player, int userId) {
    const auto& friends = player.Recall<Friendships>().friends();
    return std::any_of(friends.begin(), friends.end(), [&](const auto& other) { return other.userid() == userId; });
}

// For friendships that the player hasn't just accepted from a letter: both sides get a push,
// unless they have blocked each other.
void Befriend(Player& player, int userId) { MakeFriends(player, userId, false); }

// Looks in one direction: whether the player has blocked the user. To learn whether the user has
// blocked the player, call it with that user's account.
bool HasBlocked(Player& player, int userId) {
    const auto& blocked = player.Recall<pellavo::UserStateGetAfterResponse>().blocked_users();
    return std::any_of(
        blocked.begin(), blocked.end(), [&](const auto& other) { return other.blocked_user_id() == userId; });
}

// Sends the level to friends who have an account. Bots have no client to tell.
void NotifyFriends(Player& player) {
    pellavo::BuddyLevelUp push;
    push.set_userid(player.Id());
    push.set_level(LevelOf(player));
    // Friends get the new name and picture with their next BuddyFetch.
    for (const int friendId : FriendsOf(player))
        if (Player* const other = player.GetServer().FindPlayer(friendId)) other->PushAfterAnswer(push);
    NotifyInviter(player);
}

// The smaller id comes first, so both friends get the same session: 7 and 12 give "7:12" whoever
// asks.
std::string ChatSession(int userId, int otherId) {
    return std::to_string(std::min(userId, otherId)) + ":" + std::to_string(std::max(userId, otherId));
}

// Moves friends, stars, blocks and open requests from one account to the other. Stars given by or
// to the old account are noted first, because LeaveFriends deletes the entries that hold them on
// both sides.
void TakeOverFriends(Player& from, Player& to) {
    Server& server = from.GetServer();
    std::vector<std::pair<int, int>> stars;
    for (Player* const player : server.Players())
        for (const auto& friendship : player->Recall<Friendships>().friends())
            if (friendship.isfavorite() && (player == &from || friendship.userid() == from.Id()))
                stars.emplace_back(player->Id(), friendship.userid());
    // A copy, since LeaveFriends clears the stored data. The friendships and unanswered requests
    // below are read from it.
    const Friendships before = from.Recall<Friendships>();
    LeaveFriends(from);
    const auto now = [&](int userId) { return userId == from.Id() ? to.Id() : userId; };
    // Move blocks to the new account before the friendships: players who have blocked the old account must not be told
    // of new friendships.
    for (Player* const player : server.Players())
        if (HasBlocked(*player, from.Id()))
            for (auto& entry : *player->Change<pellavo::UserStateGetAfterResponse>().mutable_blocked_users())
                entry.set_blocked_user_id(now(entry.blocked_user_id()));
    // If the two accounts were friends, MakeFriends skips that entry, because nobody can befriend
    // themselves.
    for (const auto& friendship : before.friends()) Befriend(to, friendship.userid());
    // Keep friend requests that bots haven't answered yet.
    to.Change<Friendships>().mutable_asked()->MergeFrom(before.asked());
    // Stars can be given again now that the friendships exist. If account 12 becomes 30, a star
    // from 5 for 12 becomes one from 5 for 30. A star between the two accounts finds no entry and
    // disappears.
    for (const auto& [giver, friendId] : stars) GiveStar(*server.FindPlayer(now(giver)), now(friendId), true);
    // Remove blocks and friend requests between the two accounts, which are now one.
    for (Player* const player : {&from, &to}) Unblock(*player, to.Id());
    DropRequests(to, to.Id());
}

void LeaveFriends(Player& player) {
    // Delete the player's friend requests: anybody who accepted one now would have a friend without an account.
    for (Player* const other : player.GetServer().Players()) DropRequests(*other, player.Id());
    for (const int friendId : FriendsOf(player))
        if (Player* const other = player.GetServer().FindPlayer(friendId)) LoseFriend(*other, player.Id());
    // Comes last, because the loop above still needs the list of friends. This also deletes
    // requests to bots and the stored days of the last request and refusal.
    player.Change<Friendships>().Clear();
}

}  // namespace practice
