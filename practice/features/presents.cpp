/*
 * Moves gifts between players and bots as letters, and counts what comes of them. Sending and
 * accepting draw on daily counters that start again when the day changes, while thanks for
 * accepted gifts add up across days until the player exchanges them for credits. Gifts to bots
 * wait in a list with an opening time, since a bot has no player record that could accept a
 * letter. The tables near the end connect these functions to commands and letter types, and the
 * mail checks there bring the bots' own gifts, due thanks and new limits.
 */
#include "practice/features/presents.h"

#include <chrono>
#include <string>
#include <vector>

#include "content/gcLoyaltyProgram.pb.h"
#include "content/gcMain.pb.h"
#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/friends.h"
#include "practice/features/loyalty.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGiftAccepted.pb.h"
#include "protocol/cmdDataGiftCenterClaim.pb.h"
#include "protocol/cmdDataGiftCenterFetch.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"

namespace practice {

namespace {

using Limit = pellavo::SharedLimits_Limit;
using std::chrono::milliseconds;

// The id is the key in the counters and pushes, and the type is the name in letters. An item that
// ends with a slash is a prefix that WrapPresent completes. BringPresent goes through the rows in
// this order.
constexpr struct Kind {
    int id;
    const char* type;
    const char* item;
    int amount;
} Kinds[] = {{1, "coin", "coins", 200}, {2, "bingoCredit", "bingoCredits", 1}, {3, "powerUpRank", "powerups/", 1}};

// Limits for one day.
constexpr int AcceptedOfAKind = 5, SentInAll = 15, SentToAFriend = 3;
constexpr int ThanksForAReward = 5;

// From this level on, bots send the player one gift of each kind when a day begins, and another gift every hour. They
// do so only while the player is online.
constexpr int LevelForMail = 4;
constexpr milliseconds BetweenPresents = std::chrono::hours{1};

// Returns null for an unknown type. Give then refuses the command, while AcceptPresent returns
// without counting anything.
const Kind* FindKind(const std::string& type) {
    const auto* const kind =
        std::find_if(std::begin(Kinds), std::end(Kinds), [&](const Kind& row) { return row.type == type; });
    return kind == std::end(Kinds) ? nullptr : kind;
}

// AcceptPresent enforces this number and DescribeLimits shows it, so both must get it from here.
// With bonuses of 2 for the level and 1 for the loyalty tier, it is 5 + 2 + 1 = 8 gifts of each
// kind.
int MostAcceptedOfAKind(Player& player) {
    return AcceptedOfAKind + LevelBonuses(player).giftreceivelimitbonusamount() +
           LoyaltyTierOf(player).displaycontext().giftreceivelimitbonusamount();
}

// The first access on another day clears both counters, so read received and sent through this
// function, or yesterday's counts would still apply. Thanks and unopened gifts stay, because they
// carry over from day to day.
Presents& PresentsOfToday(Player& player) {
    Presents& presents = player.Change<Presents>();
    if (const auto today = Today(player); presents.day() != today) {
        presents.set_day(today);
        presents.clear_received();
        presents.clear_sent();
    }
    return presents;
}

template <class TCounts>
int Sum(const TCounts& counts) {
    int sum = 0;
    for (const auto& [key, count] : counts) sum += count;
    return sum;
}

// Power-ups differ from friend to friend, and from day to day.
pellavo::Items WrapPresent(const Kind& kind, int senderId, int day) {
    // The remainder plus 1 gives a number from 1 to KindsOfPowerUps. For sender 7 on day 3, it is
    // 10 % KindsOfPowerUps + 1, and the next day it moves on by one or wraps around to 1.
    std::string item = kind.item;
    if (item.ends_with('/')) item += std::to_string((senderId + day) % KindsOfPowerUps + 1);
    return MakeItems({{item, kind.amount}});
}

void ThankSender(Player& sender, int kind) {
    ++(*sender.Change<Presents>().mutable_thanks())[kind];
    Count(sender, "gifts");
    pellavo::GiftAccepted push;
    push.set_giftid(kind);
    sender.PushAfterAnswer(push);
}

// Thanks the player for gifts that bots have opened by now. The player may have closed the game in the meantime.
void SendThanks(Player& player) {
    // Gifts that are still closed move to the front in their old order, and the opened ones to the
    // back. The opened ones are copied and erased before anyone is thanked, so a second run can't
    // count them again.
    auto& unopened = *player.Change<Presents>().mutable_unopened();
    const auto opened = std::stable_partition(
        unopened.begin(), unopened.end(), [&](const auto& present) { return present.openedat() > Now(player); });
    const std::vector<Presents::Sent> thanks(opened, unopened.end());
    unopened.erase(opened, unopened.end());
    for (const auto& present : thanks) ThankSender(player, present.kind());
}

void SendToRegular(Player& sender, int kind) {
    constexpr std::uint32_t SoonestThanks = 5, LatestThanks = 55;
    // The remainder is from 0 to 49, so a bot opens the gift after 5 to 54 seconds. A random
    // number of 123, for example, gives 5 + 23 = 28.
    const std::uint32_t seconds = SoonestThanks + sender.GetServer().Random() % (LatestThanks - SoonestThanks);
    auto& present = *sender.Change<Presents>().add_unopened();
    present.set_kind(kind);
    present.set_openedat(Now(sender) + milliseconds(std::chrono::seconds(seconds)).count());
    // The extra tenth of a second lets the opening time pass first. If SendThanks ran too early,
    // it would leave the gift in the list.
    Later(sender, seconds + 0.1, SendThanks);
}

void AcceptPresent(Player& player, const pellavo::MailboxClaimRequest_Payload&, pellavo::MailboxMessage& letter,
    pellavo::MailboxClaimResponse_Result&) {
    const Kind* const kind = FindKind(letter.gifttype());
    if (!kind) return;
    // This is a reference into the counters, so the increment below is stored. The limit is
    // checked first, which means that a refused gift isn't counted.
    int& accepted = (*PresentsOfToday(player).mutable_received())[kind->id];
    if (accepted >= MostAcceptedOfAKind(player)) throw Refusal{};
    ++accepted;
    // Bots have no player record, so nobody is thanked for their gifts.
    if (Player* const sender = player.GetServer().FindPlayer(letter.senderid())) ThankSender(*sender, kind->id);
}

void Give(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter) {
    const Kind* const kind = FindKind(request.gifttype());
    // All checks come before the first change, so a refused request leaves the counters as they
    // were. Without a level bonus, a player who has sent 13 gifts can send 2 more at once, but a
    // request for 3 is refused as a whole.
    auto& sent = *PresentsOfToday(sender).mutable_sent();
    if (!kind || Sum(sent) + request.receiverids_size() > SentInAll + LevelBonuses(sender).giftsendlimitbonusamount())
        throw Refusal{};
    for (const int id : request.receiverids())
        if (const auto count = sent.find(id); count != sent.end() && count->second >= SentToAFriend) throw Refusal{};

    Server& server = sender.GetServer();
    letter.set_gifttype(kind->type);
    // The sender's loyalty tier decides how long the gift lasts, not the receiver's.
    letter.set_expiresat(Now(server) + LoyaltyTierOf(sender).bonuses().giftsendexpirationinms());
    *letter.mutable_package()->mutable_items() = WrapPresent(*kind, sender.Id(), Today(sender));
    for (const int id : request.receiverids()) {
        ++sent[id];
        // A receiver without a player record is a bot, so its thanks are scheduled here instead of
        // coming from AcceptPresent.
        if (!server.FindPlayer(id)) SendToRegular(sender, kind->id);
    }
}

// Takes the collectible from the sender immediately. The sender always keeps one.
void GiveCollectible(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter) {
    const std::string item = "collectibles/" + request.collectibleid();
    // With 3 copies, the player can send to 2 friends. A request for 3 friends is refused, because
    // no copy would be left.
    if (Held(sender, item) <= request.receiverids_size()) throw Refusal{};
    Charge(sender, {{item, request.receiverids_size()}});
    *letter.mutable_package()->mutable_items() = MakeItems({{item, 1}});
}

// Returns a gift to its sender, because it wasn't accepted. Not called for daily gifts.
void ReturnGift(Player& player, const pellavo::MailboxMessage& letter) {
    Player* const sender = player.GetServer().FindPlayer(letter.senderid());
    // If the items could be added to a refund that the sender hasn't fetched yet, no second letter
    // is needed.
    if (!sender || AddToUnfetchedMail(*sender, "refund", letter.package().items())) return;
    pellavo::MailboxMessage refund;
    refund.set_type("refund");
    refund.set_body("Your friend didn't open this gift, so it's yours again.");
    *refund.mutable_package() = letter.package();
    SendMail(*sender, refund);
}

void FetchGiftGoals(Player& player, const pellavo::GiftCenterFetchRequest&, pellavo::GiftCenterFetchResponse& answer) {
    auto& thanks = *player.Change<Presents>().mutable_thanks();
    for (const Kind& kind : Kinds) {
        auto& goal = *answer.mutable_giftcenter()->add_items();
        goal.set_id(kind.id);
        goal.set_type(kind.type);
        // The brackets add a missing kind with a count of 0, which is why the map is opened for
        // change.
        goal.set_count(thanks[kind.id]);
        goal.set_required(ThanksForAReward);
    }
}

void RewardForThanks(
    Player& player, const pellavo::GiftCenterClaimRequest& request, pellavo::GiftCenterClaimResponse& answer) {
    auto& thanks = *player.Change<Presents>().mutable_thanks();
    const auto count = thanks.find(request.gift_id());
    if (count == thanks.end() || count->second < ThanksForAReward) throw Refusal{};
    // Subtracts the price instead of clearing the count, so surplus thanks remain: 7 become 2, and
    // 12 are enough for two claims.
    count->second -= ThanksForAReward;
    *answer.mutable_items() = Grant(player, {{"bingoCredits", 2}});
}

void Bring(Player& player, int kind) {
    std::vector<int> friends = FriendsOf(player);
    std::erase_if(friends, [&](int id) { return !FindRegular(id) || HasBlocked(player, id); });
    // Players without a bot among their friends get the gift from the Messenger.
    if (friends.empty()) friends.push_back(MessengerId);
    // The running number of gifts makes the bots take turns. With 2 bots, gift number 5 comes from
    // the one at index 1.
    SendPresent(player, kind, friends[static_cast<std::size_t>(player.Recall<Regulars>().presents()) % friends.size()]);
}

void BringPresent(Player& player) {
    Regulars& regulars = player.Change<Regulars>();
    // The same running number chooses the kind: 4 % 3 = 1 is the second row.
    const Kind& kind = Kinds[static_cast<std::size_t>(regulars.presents()) % std::size(Kinds)];
    auto& ahead = *regulars.mutable_ahead();
    // A kind that BringPresentAhead has already sent is skipped once, and its mark is removed so
    // that its next turn counts again.
    const auto brought = std::find(ahead.begin(), ahead.end(), kind.id);
    if (brought != ahead.end()) ahead.erase(brought);
    else Bring(player, kind.id);
    // Raised after Bring, which still reads the old number, and also after a skipped gift, or the
    // rotation would stay on that kind.
    regulars.set_presents(regulars.presents() + 1);
}

void BringPresents(Player& player) {
    if (LevelOf(player) < LevelForMail) return;
    const std::int64_t now = Now(player);
    const int today = Today(player);
    Regulars& regulars = player.Change<Regulars>();
    const bool isNewDay = regulars.lastday() != today;
    if (!isNewDay && now < regulars.nextpresentat()) return;
    regulars.set_lastday(today);
    // Counted from now and not from the time when the gift was due, so hours that the player
    // missed don't pile up.
    regulars.set_nextpresentat(now + BetweenPresents.count());
    // Three turns in a row cover each kind once, whichever row the rotation has reached.
    for (std::size_t i = 0; i < (isNewDay ? std::size(Kinds) : 1); ++i) BringPresent(player);
}

// Tells the client the new day's limits after midnight.
void SendNewLimits(Player& player) {
    // A told day of 0 means that no day has been noted yet.
    const int today = Today(player), told = player.Recall<Presents>().toldday();
    if (told == today) return;
    player.Change<Presents>().set_toldday(today);
    // Don't send the limits to a new player, who has just received them.
    if (told == 0) return;
    pellavo::PlayerStateChange push;
    DescribeLimits(player, *push.mutable_limits());
    player.Push(push);
}

const MailClaims presentClaims{{"gift", AcceptPresent}};
const MailSends presentSends{{"gift", Give}, {"collectible", GiveCollectible}};
const MailReturns presentReturns{
    {"collectible", ReturnGift}, {"globalCollectible", ReturnGift}, {"pvBucksGift", ReturnGift}};
// SendThanks is also scheduled by SendToRegular. Here it catches up on gifts whose opening time
// has passed without thanks.
const MailChecks presentMailChecks{SendNewLimits, BringPresents, SendThanks};
const Handlers presentHandlers{
    Command("GiftCenterFetch", FetchGiftGoals),
    Command("GiftCenterClaim", RewardForThanks),
};

// When two accounts are merged, the accepted gifts of both count towards the next reward.
const Joining joinedThanks([](Player& from, Player& to) {
    // With 3 thanks in one account and 4 in the other, the player has 7 and can claim a reward.
    auto& thanks = *to.Change<Presents>().mutable_thanks();
    for (const auto& [kind, count] : from.Recall<Presents>().thanks()) thanks[kind] += count;
    to.Change<Presents>().mutable_unopened()->MergeFrom(from.Recall<Presents>().unopened());
    // Don't let bots send today's gifts to both accounts.
    auto& regulars = to.Change<Regulars>();
    regulars.set_lastday(std::max(regulars.lastday(), from.Recall<Regulars>().lastday()));
    regulars.set_nextpresentat(std::max(regulars.nextpresentat(), from.Recall<Regulars>().nextpresentat()));
});

}  // namespace

// Sends the gift without advancing the running number. The mark in ahead makes BringPresent skip
// this kind when its turn comes, so the player gets the gift earlier but not twice.
void BringPresentAhead(Player& player, int kind) {
    const auto& ahead = player.Recall<Regulars>().ahead();
    if (!std::ranges::count(Kinds, kind, &Kind::id) || std::count(ahead.begin(), ahead.end(), kind) > 0) return;
    player.Change<Regulars>().add_ahead(kind);
    Bring(player, kind);
}

void SendPresent(Player& receiver, int kind, int senderId) {
    const auto* const row = std::ranges::find(Kinds, kind, &Kind::id);
    if (row == std::end(Kinds)) return;
    pellavo::MailboxMessage letter;
    letter.set_type("gift");
    letter.set_gifttype(row->type);
    // Unlike Give, this doesn't touch the sender's daily counters.
    SetSender(receiver.GetServer(), senderId, letter);
    *letter.mutable_package()->mutable_items() = AtTier(receiver, WrapPresent(*row, senderId, Today(receiver)));
    SendMail(receiver, letter);
}

void DescribeLimits(Player& player, pellavo::SharedLimits& limits) {
    constexpr int HoursOfADay = 24;
    const Presents& today = PresentsOfToday(player);
    const std::int64_t midnight = NextMidnight(player);
    const auto add = [&](Limit& limit, int id, int count, int most) {
        auto& item = *limit.add_items();
        item.set_id(std::to_string(id));
        item.set_count(count);
        item.set_limit(most);
        item.set_expiresat(midnight);
        item.set_expirationinhours(HoursOfADay);
    };
    // Adds to the total that is already there, so the limits must be cleared before they are
    // filled in.
    const auto sumUp = [&](Limit& limit, int most) {
        for (const auto& item : limit.items()) limit.set_totalcount(limit.totalcount() + item.count());
        limit.set_limit(most);
        limit.set_expiresat(midnight);
        limit.set_expirationinhours(HoursOfADay);
    };

    limits.Clear();
    const int ofAKind = MostAcceptedOfAKind(player);
    for (const Kind& kind : Kinds) {
        // The counters are read-only here, so a kind without an entry is reported as 0 instead of
        // being added.
        const auto accepted = today.received().find(kind.id);
        add(*limits.mutable_giftreceive(), kind.id, accepted == today.received().end() ? 0 : accepted->second, ofAKind);
    }
    // Without bonuses, this is 5 * 3 = 15 for all kinds together.
    sumUp(*limits.mutable_giftreceive(), ofAKind * static_cast<int>(std::size(Kinds)));
    // Lists just the friends who have been sent something today. The total below must match the
    // limit that Give enforces.
    for (const auto& [id, count] : today.sent()) add(*limits.mutable_giftsend(), id, count, SentToAFriend);
    sumUp(*limits.mutable_giftsend(), SentInAll + LevelBonuses(player).giftsendlimitbonusamount());
}

}  // namespace practice
