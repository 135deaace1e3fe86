/*
 * Rewards players for bringing others into the game. A player's Guests record holds both
 * directions, the guests the player has invited and the id of the player's own inviter, so whoever
 * changes one side must keep the other in step. Guests are real players who follow an invitation,
 * or newcomers whom the Messenger fetches, and WelcomeGuest enters both kinds. From then on each
 * round leads to Report, which tells the inviter about progress and marks finished tiers;
 * ClaimTier pays for these one after the other. Separately, guests fill the seats of a front row,
 * whose prizes ClaimSeat pays until the row is cleared and rests.
 */
#include "practice/features/guests.h"

#include <algorithm>
#include <chrono>
#include <set>
#include <string>
#include <utility>

#include "practice/accounts.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/features/presents.h"
#include "practice/guests.pb.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBuddyLevelUp.pb.h"
#include "protocol/cmdDataInviteeAdded.pb.h"
#include "protocol/cmdDataInviteeUpdateNickname.pb.h"
#include "protocol/cmdDataInviteeUpdateProfilePicture.pb.h"
#include "protocol/cmdDataInviteeUpdateProvider.pb.h"
#include "protocol/cmdDataInviterBoard.pb.h"
#include "protocol/cmdDataInviterClaimSlot.pb.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataKinAdded.pb.h"
#include "protocol/cmdDataKinLeaderBoard.pb.h"
#include "protocol/cmdDataKinLeaderClaim.pb.h"
#include "protocol/cmdDataKinProgress.pb.h"
#include "protocol/cmdDataKinTierComplete.pb.h"
#include "protocol/cmdDataKinUpdateLevel.pb.h"
#include "protocol/cmdDataKinUpdateNickname.pb.h"
#include "protocol/cmdDataKinUpdateProfilePicture.pb.h"
#include "protocol/cmdDataKinUpdateProvider.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "stage/system/numbers.h"
#include "stage/wire/address.h"

namespace practice {

namespace {

using Guest = Guests::Guest;
using std::chrono::days;
using std::chrono::milliseconds;

constexpr int Seats = 5;
// How long the front row rests after its last prize, and how old an account may be when it follows
// an invitation.
constexpr milliseconds RowRests = days{28}, FirstDay = days{1};
constexpr const char* SeatPackage = "front_row_seat";

// Guests' progress

constexpr int Tiers = 3;
// Tiers count from 1, so the package of a tier is at index tier - 1. The amounts of GuestQuests
// are read in the same way.
constexpr const char* TierPackages[Tiers] = {"guest_tier_1", "guest_tier_2", "guest_tier_3"};

// A guest with an account is judged by the player's own deeds. The rounds in the guest entry are
// used for newcomers, who have no account and whose rounds PlayAlong counts.
int RoundsOf(Player& inviter, const Guest& guest) {
    Player* const player = inviter.GetServer().FindPlayer(guest.userid());
    return player ? static_cast<int>(TimesDone(*player, "rounds")) : guest.rounds();
}
int BingosOf(Player& inviter, const Guest& guest) {
    Player* const player = inviter.GetServer().FindPlayer(guest.userid());
    return player ? static_cast<int>(TimesDone(*player, "bingos")) : guest.bingos();
}
// A newcomer's level is worked out from the stored rounds, at 25 XP each: 20 rounds make 500 XP,
// which LevelOf turns into a level.
int GuestLevel(Player& inviter, const Guest& guest) {
    constexpr int XpOfARound = 25;
    Player* const player = inviter.GetServer().FindPlayer(guest.userid());
    return player ? LevelOf(*player) : LevelOf(guest.rounds() * XpOfARound);
}

// What a guest must achieve, with one amount per tier. Amounts are totals, not additions: the
// second tier needs 20 rounds, 10 bingos and level 6, counted from the beginning.
constexpr struct {
    const char* id;
    // The text before and after the amount.
    const char* before;
    const char* after;
    int amounts[Tiers];
    // Gives the guest's current count, whichever kind of guest it is, so that HasFinished and
    // AddProgress needn't tell them apart.
    int (*count)(Player& inviter, const Guest& guest);
} GuestQuests[] = {
    {"rounds", "Plays ", " rounds", {5, 20, 60}, RoundsOf},
    {"bingos", "Calls ", " bingos", {3, 10, 30}, BingosOf},
    {"level", "Reaches level ", "", {3, 6, 10}, GuestLevel},
};

// A tier is finished when all its quests are. The tier must be between 1 and Tiers, as it picks
// the amount.
bool HasFinished(Player& inviter, const Guest& guest, int tier) {
    return std::ranges::all_of(
        GuestQuests, [&](const auto& quest) { return quest.count(inviter, guest) >= quest.amounts[tier - 1]; });
}

// Adds an entry for each quest in each tier, nine in all. It is a template because both the pushed
// progress and the rows of the guest board carry such entries.
template <class TMessage>
void AddProgress(Player& inviter, const Guest& guest, TMessage& message) {
    for (int tier = 1; tier <= Tiers; ++tier)
        for (const auto& quest : GuestQuests) {
            auto& progress = *message.add_progress();
            // Compiled only for messages whose entries have a user id; the others would not build
            // with this call.
            if constexpr (requires { progress.set_userid(""); }) progress.set_userid(std::to_string(guest.userid()));
            progress.set_kinquestid(quest.id);
            progress.set_tier(tier);
            // Show a finished tier as finished even if the guest has closed the account, which deletes the guest's
            // deeds.
            const int finished = tier <= guest.finishedtiers() ? quest.amounts[tier - 1] : 0;
            // For example, with one finished tier and a count of 0 rounds, the guest shows 5
            // rounds in the first tier, but 0 in the second.
            progress.set_count(std::max(finished, quest.count(inviter, guest)));
        }
}

// Tells the inviter's client what the guest has achieved.
void Report(Player& inviter, Guest& guest) {
    const std::string userId = std::to_string(guest.userid());
    pellavo::KinUpdateLevel level;
    level.set_userid(userId);
    level.set_level(GuestLevel(inviter, guest));
    inviter.PushAfterAnswer(level);
    pellavo::KinProgress progress;
    AddProgress(inviter, guest, progress);
    inviter.PushAfterAnswer(progress);
    // One report can finish several tiers, for instance when a guest's numbers jump, and each gets
    // a message of its own. The bound is checked first, so that HasFinished isn't asked about a
    // fourth tier.
    while (guest.finishedtiers() < Tiers && HasFinished(inviter, guest, guest.finishedtiers() + 1)) {
        guest.set_finishedtiers(guest.finishedtiers() + 1);
        pellavo::KinTierCompleted completed;
        completed.set_userid(userId);
        completed.set_tier(guest.finishedtiers());
        inviter.PushAfterAnswer(completed);
    }
}

// Opens a popup when a guest has earned the first gift for the player. Later gifts are not announced.
void ShowPresent(Player& inviter) {
    const Guests& guests = inviter.Recall<Guests>();
    const auto hasPresent = [](const Guest& guest) { return guest.finishedtiers() > 0; };
    if (guests.hasheard() || std::ranges::none_of(guests.guests(), hasPresent)) return;
    // This mark keeps the popup from opening again at the next check.
    inviter.Change<Guests>().set_hasheard(true);
    OpenFeaturePopup(inviter, "kinSystem");
}

// Describing guests

// Nullopt if the guest has closed the account.
std::optional<pellavo::NewPlayerJoin> IntroduceGuest(Server& server, int userId) {
    // Bots are looked up first, because they have no account and FindPlayer is meant for those who
    // do.
    if (FindRegular(userId)) return IntroduceRegular(userId);
    Player* const player = server.FindPlayer(userId);
    if (!player || player->HasLeft()) return std::nullopt;
    return IntroducePlayer(*player);
}

// The social network with which a player signs in, and the player's id there. Both are empty for bots, and for players
// who have signed in without a network.
std::pair<std::string, std::string> NetworkOf(Server& server, int userId) {
    const Player* const player = server.FindPlayer(userId);
    const std::string id = player ? player->GetAccount().socialid() : std::string();
    // The id is split at its first colon, so "abc:12:3" gives "abc" and "12:3". An id without a
    // colon names no network.
    const std::size_t colon = id.find(':');
    if (colon == std::string::npos) return {};
    return {id.substr(0, colon), id.substr(colon + 1)};
}

// Null if the user isn't a guest of this inviter. The result points into the inviter's stored
// record, so whatever is written through it changes the record.
Guest* FindGuest(Player& inviter, int userId) {
    auto& guests = *inviter.Change<Guests>().mutable_guests();
    const auto found = std::ranges::find(guests, userId, &Guest::userid);
    return found == guests.end() ? nullptr : &*found;
}

// Refuses if there is no such guest. If the id isn't found, the one from PresentId is tried,
// because TakeOverGuests enters a guest under a new id when accounts are merged, while the client
// may still send the old one.
Guest& RequireGuest(Player& inviter, const std::string& userId) {
    const int id = stage::ReadNumber(userId).value_or(0);
    Guest* guest = FindGuest(inviter, id);
    if (!guest) guest = FindGuest(inviter, PresentId(inviter.GetServer(), id));
    if (!guest) throw Refusal{};
    return *guest;
}

pellavo::SharedKin DescribeKin(Player& inviter, const Guest& guest, const pellavo::NewPlayerJoin& person) {
    pellavo::SharedKin kin;
    kin.set_userid(std::to_string(guest.userid()));
    kin.set_nickname(person.name());
    kin.set_profilepictureid(person.profilepicture());
    kin.set_level(GuestLevel(inviter, guest));
    // The tier the guest is working on. With one finished tier this is 2; after the third it stays
    // at 3, and the completed flag tells the difference.
    kin.set_currenttier(std::min(guest.finishedtiers() + 1, Tiers));
    kin.set_iscompleted(guest.finishedtiers() == Tiers);
    kin.set_lastclaimedtier(guest.claimedtiers());
    if (const auto [network, name] = NetworkOf(inviter.GetServer(), guest.userid()); !network.empty()) {
        kin.mutable_provider()->set_name(network);
        kin.mutable_provider()->set_puid(name);
    }
    return kin;
}

// Callers leave out guests without a seat, so the slot is from 1 to Seats here.
pellavo::SharedInvitee DescribeInvitee(Player& inviter, const Guest& guest, const pellavo::NewPlayerJoin& person) {
    pellavo::SharedInvitee invitee;
    invitee.set_userid(std::to_string(guest.userid()));
    invitee.set_nickname(person.name());
    invitee.set_profilepictureid(person.profilepicture());
    invitee.set_slot(guest.seat());
    invitee.set_ispackageclaimed(guest.isseatclaimed());
    if (const auto [network, name] = NetworkOf(inviter.GetServer(), guest.userid()); !network.empty()) {
        invitee.mutable_provider()->set_name(network);
        invitee.mutable_provider()->set_puid(name);
    }
    return invitee;
}

// Arriving guests

// When the cooldown of the front row ends. 0 if there is none.
std::int64_t RowCooldownEndsAt(Player& player) {
    // Both values are in milliseconds. A row that has never rested has 0 here, which lies in the
    // past and thus means no cooldown.
    const std::int64_t until = player.Recall<Guests>().rowrestsuntil(), left = until - Now(player);
    // Ignore a cooldown that is longer than usual: it was set while the clock was ahead.
    return left > 0 && left <= RowRests.count() ? until : 0;
}

// The first free seat. 0 if all are taken, or the row is on cooldown. Guests who have closed their account free their
// seat, unless its prize was claimed.
int FreeSeat(Player& inviter) {
    if (RowCooldownEndsAt(inviter) > 0) return 0;
    // May also contain 0, from guests without a seat. That does no harm, as the search below
    // begins at 1: with 0, 1, 2 and 4 taken, it returns 3.
    std::set<int> taken;
    for (const Guest& guest : inviter.Recall<Guests>().guests())
        if (guest.isseatclaimed() || IntroduceGuest(inviter.GetServer(), guest.userid())) taken.insert(guest.seat());
    for (int seat = 1; seat <= Seats; ++seat)
        if (!taken.contains(seat)) return seat;
    return 0;
}

// The user must be a bot or a player who hasn't left, because the introduction is dereferenced
// without a check. The same user must not be welcomed twice, as an entry is added each time.
void WelcomeGuest(Player& inviter, int userId) {
    Befriend(inviter, userId);
    const int seat = FreeSeat(inviter);
    Guest& guest = *inviter.Change<Guests>().add_guests();
    guest.set_userid(userId);
    guest.set_seat(seat);
    const auto person = *IntroduceGuest(inviter.GetServer(), userId);
    pellavo::KinAdded kin;
    *kin.mutable_kin() = DescribeKin(inviter, guest, person);
    inviter.PushAfterAnswer(kin);
    // Without a seat, the guest still counts for the tiers, but isn't announced for the front row.
    // FetchFrontRow hands out a seat later, when one is free.
    if (seat == 0) return;
    pellavo::InviteeAdded invitee;
    *invitee.mutable_invitee() = DescribeInvitee(inviter, guest, person);
    inviter.PushAfterAnswer(invitee);
}

// Makes the player a guest of the inviter. Only new players can be guests, and nobody can invite themselves.
void FollowInvitation(Player& player, const pellavo::KinAddRequest& request, pellavo::KinAddResponse&) {
    Server& server = player.GetServer();
    // The invitation may be older than a merger of accounts, so its id is translated to the
    // present one. An id that isn't a number becomes 0.
    const int inviterId = PresentId(server, stage::ReadNumber(request.leaderuserid()).value_or(0));
    // A bot has no guests: players who follow its invitation just become its friends.
    if (FindRegular(inviterId)) return Befriend(player, inviterId);
    Player* const inviter = server.FindPlayer(inviterId);
    // An account created 23 hours ago may still become a guest; after exactly 24 hours it may not.
    const auto age = server.UtcNow().time_since_epoch() - milliseconds(player.GetAccount().createdat());
    // A player has one inviter at most, so a second invitation is refused. All these cases get the
    // same refusal, so a player who is blocked doesn't learn why.
    if (!inviter || inviter == &player || inviter->HasLeft() || age >= FirstDay ||
        player.Recall<Guests>().inviterid() != 0 || HasBlocked(*inviter, player.Id()))
        throw Refusal{};
    // Both sides are needed: PlayAlong and NotifyInviter find the inviter by this id, and then
    // look for the player among the inviter's guests.
    player.Change<Guests>().set_inviterid(inviter->Id());
    WelcomeGuest(*inviter, player.Id());
}

// The Messenger's newcomers

// The next newcomer, or nullopt if all are the player's guests already.
std::optional<int> NextNewcomer(Player& player) {
    // Newcomers come in the order of the company's list, each once per player.
    for (int i = 0; i < TheCompany().newcomers_size(); ++i)
        if (!FindGuest(player, NewcomerId(i))) return NewcomerId(i);
    return std::nullopt;
}

// Runs from the timer that SendForNewcomer sets, and from the mail checks. Whichever comes first
// after the due time does the work.
void BringNewcomer(Player& player) {
    const std::int64_t due = player.Recall<Guests>().newcomerat();
    if (due == 0 || Now(player) < due) return;
    // Cleared before the newcomer is welcomed, so that the other caller finds 0 and one errand
    // doesn't bring two guests.
    player.Change<Guests>().clear_newcomerat();
    // The newcomer is chosen on arrival. If none is left by then, the errand just ends.
    if (const auto newcomer = NextNewcomer(player)) WelcomeGuest(player, *newcomer);
}

void SendForNewcomer(Player& player) {
    constexpr int ShortestWay = 15, LongestWay = 45;
    Server& server = player.GetServer();
    const auto now = server.UtcNow().time_since_epoch();
    const std::int32_t today = Today(player);
    // One errand a day. The day is noted when the Messenger sets out, not when the newcomer
    // arrives.
    if (player.Recall<Guests>().lastnewcomerday() == today) return;
    // Gives 15 to 44 seconds: a random number of 47 leaves 17 when divided by 30, which makes 32.
    const int seconds = ShortestWay + static_cast<int>(server.Random() % (LongestWay - ShortestWay));
    Guests& guests = player.Change<Guests>();
    guests.set_lastnewcomerday(today);
    guests.set_newcomerat((now + std::chrono::seconds(seconds)).count());
    Later(player, seconds + 1, BringNewcomer);
}

// Reports a round to the player's inviter. Also counts it as a round of the player's own newcomers, who are bots.
void PlayAlong(Player& player, const std::string& deed, std::int64_t times) {
    // Bingos and levels don't cause a report themselves. They are read anew when the next round is
    // reported.
    if (deed != "rounds") return;
    if (Player* const inviter = player.GetServer().FindPlayer(player.Recall<Guests>().inviterid()))
        if (Guest* const guest = FindGuest(*inviter, player.Id())) Report(*inviter, *guest);
    // Spares players without guests a change to their record at every round.
    if (player.Recall<Guests>().guests().empty()) return;
    for (Guest& guest : *player.Change<Guests>().mutable_guests()) {
        // Guests with an account are skipped, because their own rounds reach this player through
        // the lines above.
        if (!FindRegular(guest.userid())) continue;
        // Bingos are then worked out from the total instead of being added up, so that rounding
        // losses don't pile up: 5 rounds give 3 bingos, and 20 give 13.
        guest.set_rounds(guest.rounds() + static_cast<int>(times));
        // Newcomers have a bingo in two of three rounds.
        guest.set_bingos(guest.rounds() * 2 / 3);
        Report(player, guest);
        pellavo::BuddyLevelUp friendNews;
        friendNews.set_userid(guest.userid());
        friendNews.set_level(GuestLevel(player, guest));
        player.PushAfterAnswer(friendNews);
    }
}

// Rewards for inviting guests

void FetchGuests(Player& player, const pellavo::KinLeaderBoardRequest&, pellavo::KinLeaderBoardResponse& answer) {
    for (int tier = 1; tier <= Tiers; ++tier) {
        auto& row = *answer.mutable_board()->add_tiers();
        row.set_tier(tier);
        row.mutable_package()->set_id(TierPackages[tier - 1]);
        for (const auto& quest : GuestQuests) {
            auto& entry = *row.add_kinquests();
            const int amount = quest.amounts[tier - 1];
            entry.set_id(quest.id);
            entry.set_tier(tier);
            entry.set_amount(amount);
            // Becomes "Plays 5 rounds" or, as nothing follows the amount, "Reaches level 3".
            entry.set_description(quest.before + std::to_string(amount) + quest.after);
        }
    }
    for (const Guest& guest : player.Recall<Guests>().guests()) {
        const auto person = IntroduceGuest(player.GetServer(), guest.userid());
        // Guests who have closed their account stay on the board, without a name, until all rewards for them are
        // claimed.
        if (!person && guest.claimedtiers() == guest.finishedtiers()) continue;
        // Stands in for guests who can no longer be introduced, so that the player can still find
        // and claim what they earned.
        pellavo::NewPlayerJoin gone;
        gone.set_name("A friend");
        auto& user = *answer.add_users();
        *user.mutable_kin() = DescribeKin(player, guest, person.value_or(gone));
        AddProgress(player, guest, user);
    }
}

void ClaimTier(Player& player, const pellavo::KinLeaderClaimRequest& request, pellavo::KinLeaderClaimResponse& answer) {
    Guest& guest = RequireGuest(player, request.kinuserid());
    // Tiers are claimed in order and once each. With two finished tiers and none claimed, 1 is
    // accepted, then 2, while 3 is refused. This also keeps the index into TierPackages in range.
    if (request.tier() != guest.claimedtiers() + 1 || request.tier() > guest.finishedtiers()) throw Refusal{};
    guest.set_claimedtiers(request.tier());
    *answer.mutable_items() = Grant(player, PackageItems(TierPackages[request.tier() - 1]));
}

void FetchFrontRow(Player& player, const pellavo::InviterBoardRequest&, pellavo::InviterBoardResponse& answer) {
    // Give seats to guests who found none free when they arrived. Take back seats that an earlier version of this
    // server gave away during the cooldown.
    const bool isResting = RowCooldownEndsAt(player) > 0;
    // FreeSeat returns 0 during the cooldown, so the same assignment takes seats back then.
    // Otherwise each call sees the seats given out before it in this loop. Guests whose prize was
    // claimed are left out, or they would occupy a seat again after the row was cleared.
    for (Guest& guest : *player.Change<Guests>().mutable_guests())
        if (!guest.isseatclaimed() && (guest.seat() == 0 || isResting)) guest.set_seat(FreeSeat(player));
    const Guests& guests = player.Recall<Guests>();
    answer.set_cooldownexpiresat(RowCooldownEndsAt(player));
    // All seats are listed, taken or not, so the client can show the empty ones and their prize.
    for (int seat = 1; seat <= Seats; ++seat) {
        auto& slot = *answer.mutable_board()->add_slots();
        slot.set_slot(seat);
        slot.mutable_basepackage()->set_id(SeatPackage);
    }
    for (const Guest& guest : guests.guests())
        if (const auto person = IntroduceGuest(player.GetServer(), guest.userid()); person && guest.seat() > 0)
            *answer.add_invitees() = DescribeInvitee(player, guest, *person);
}

// Claims the prize of a seat. After the fifth one, the row is cleared, and its cooldown begins.
void ClaimSeat(
    Player& player, const pellavo::InviterClaimSlotRequest& request, pellavo::InviterClaimSlotResponse& answer) {
    Guest& guest = RequireGuest(player, request.inviteeuserid());
    // The claimed mark outlives the clearing of the row, so a guest brings this prize once, not
    // once per row.
    if (guest.seat() == 0 || guest.isseatclaimed()) throw Refusal{};
    guest.set_isseatclaimed(true);
    Guests& guests = player.Change<Guests>();
    // Guests from earlier rows are still marked as claimed but have no seat, so they don't count
    // towards the present row.
    const auto isDone = [](const Guest& other) { return other.seat() > 0 && other.isseatclaimed(); };
    if (std::ranges::count_if(guests.guests(), isDone) == Seats) {
        guests.set_rowrestsuntil(Now(player) + RowRests.count());
        // Clears the seats but keeps the marks. Guests without a claimed prize can be seated again
        // after the cooldown.
        for (Guest& other : *guests.mutable_guests()) other.clear_seat();
    }
    answer.set_cooldownexpiresat(guests.rowrestsuntil());
    *answer.mutable_items() = Grant(player, PackageItems(SeatPackage));
}

const DeedListener guestRounds(PlayAlong);
// The second way to BringNewcomer, besides the timer.
const MailChecks guestMailChecks{BringNewcomer};
const LobbyMailChecks presents{ShowPresent};
const Handlers guestHandlers{
    Command("KinAdd", FollowInvitation),
    Command("KinLeaderBoard", FetchGuests),
    Command("KinLeaderClaim", ClaimTier),
    Command("InviterBoard", FetchFrontRow),
    Command("InviterClaimSlot", ClaimSeat),
};

}  // namespace

// Tells the inviter's client the guest's current name, picture and network, without checking which
// of them changed. Does nothing if the player has no inviter, or isn't on the inviter's list.
void NotifyInviter(Player& guest) {
    Player* const inviter = guest.GetServer().FindPlayer(guest.Recall<Guests>().inviterid());
    Guest* const entry = inviter ? FindGuest(*inviter, guest.Id()) : nullptr;
    if (!entry) return;
    const auto person = IntroducePlayer(guest);
    // The message is taken by value, so each call fills a fresh one of the type it is given. Every
    // change goes out twice, as kin and as invitee, because the client is told about guests in
    // both roles.
    const auto push = [&](auto message, const auto& fill) {
        message.set_userid(std::to_string(guest.Id()));
        fill(message);
        inviter->PushAfterAnswer(message);
    };
    const auto name = [&](auto& message) { message.set_nickname(person.name()); };
    push(pellavo::KinUpdateNickname(), name);
    push(pellavo::InviteeUpdateNickname(), name);
    const auto picture = [&](auto& message) { message.set_profilepictureid(person.profilepicture()); };
    push(pellavo::KinUpdateProfilePicture(), picture);
    push(pellavo::InviteeUpdateProfilePicture(), picture);
    // Players without a network cause no provider messages.
    if (const auto network = NetworkOf(guest.GetServer(), guest.Id()); !network.first.empty()) {
        const auto provider = [&](auto& message) {
            message.set_provider(network.first);
            message.set_puid(network.second);
        };
        push(pellavo::KinUpdateProvider(), provider);
        push(pellavo::InviteeUpdateProvider(), provider);
    }
    // Sends level and progress as well, and may finish tiers, for instance after a level has been
    // gained.
    Report(*inviter, *entry);
}

void TakeOverGuests(Player& from, Player& to) {
    const Guests before = from.Recall<Guests>();
    for (const Guest& guest : before.guests()) {
        // If the old account had invited the remaining one, that entry is dropped: nobody can be
        // their own guest.
        if (guest.userid() == to.Id()) continue;
        // If both accounts have invited the same newcomer, add up the newcomer's progress.
        if (Guest* const known = FindGuest(to, guest.userid())) {
            // The added rounds may be enough for another tier, which the next Report finds. It
            // matters for newcomers, whose progress is stored here.
            known->set_rounds(known->rounds() + guest.rounds());
            known->set_bingos(known->bingos() + guest.bingos());
            known->set_finishedtiers(std::max(known->finishedtiers(), guest.finishedtiers()));
            // The higher number wins, so a tier that was claimed in either account isn't paid
            // again.
            known->set_claimedtiers(std::max(known->claimedtiers(), guest.claimedtiers()));
            continue;
        }
        // Don't give a seat to a guest whose prize was claimed: a row of five such guests would never be cleared.
        const int seat = guest.seat() > 0 && !guest.isseatclaimed() ? FreeSeat(to) : 0;
        Guest& moved = *to.Change<Guests>().add_guests();
        // Copies the claimed mark and the old seat. The seat is then replaced, because it may be
        // taken in the remaining account's row.
        moved = guest;
        moved.set_seat(seat);
        // Guests with an account must point back to the new inviter, or their rounds would still
        // be reported to the old one. Newcomers have no account to update.
        if (Player* const player = to.GetServer().FindPlayer(guest.userid()))
            player->Change<Guests>().set_inviterid(to.Id());
    }
    // If another player had invited the old account, the new account becomes that player's guest instead.
    Player* const inviter = from.GetServer().FindPlayer(before.inviterid());
    Guest* const entry = inviter ? FindGuest(*inviter, from.Id()) : nullptr;
    // An inviter whom the remaining account already has stays. The inviter may also be the
    // remaining account itself, which must not become its own guest.
    if (!entry || inviter == &to || to.Recall<Guests>().inviterid() != 0) return;
    entry->set_userid(to.Id());
    to.Change<Guests>().set_inviterid(inviter->Id());
}

// The level of a bot as this player sees it. A newcomer grows with the player's rounds, so two
// players can see different levels. The id must belong to a bot unless it is one of the player's
// guests, because the result of FindRegular isn't checked.
int LevelOfRegular(Player& player, int userId) {
    const auto& guests = player.Recall<Guests>().guests();
    const auto guest = std::ranges::find(guests, userId, &Guest::userid);
    return guest == guests.end() ? FindRegular(userId)->level() : GuestLevel(player, *guest);
}

// Reads a link that the player has sent to the Messenger and carries out what it asks for. Returns
// the lines to answer with, or null if there is no link in the text.
const Lines* GiveToMessenger(Player& player, const std::string& line) {
    const std::size_t link = line.find("pellavo://");
    if (link == std::string::npos) return nullptr;
    // Some links have no parameters: they only open the game.
    const std::size_t parameters = std::min(line.find('?', link), line.size());
    std::map<std::string, std::string> values;
    for (const auto& [name, value] :
        stage::wire::ParseQuery(std::string_view(line).substr(parameters, line.find(' ', parameters) - parameters)))
        values[name] = value;
    // Only the player's own invitation sends the Messenger out. A parameter that is missing reads
    // as an empty string and simply doesn't match.
    if (values["deep_link_sub1"] == "invite" && values["deep_link_value"] == std::to_string(player.Id())) {
        if (!NextNewcomer(player)) return &TheCompany().vainerrands();
        // On a second request the same day this does nothing, yet the player gets the usual
        // answer.
        SendForNewcomer(player);
    }
    // A request for a present. An id that can't be read is passed on as 0.
    if (values["object_type_name"] == "currency" && values["share_type_name"] == "request")
        BringPresentAhead(player, stage::ReadNumber(values["object_id"]).value_or(0));
    return &TheCompany().errands();
}

}  // namespace practice
