#include "practice/features/mail.h"

#include <algorithm>
#include <chrono>
#include <set>
#include <vector>

#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/features/presents.h"
#include "practice/handlers.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBulletinBoardTrigger.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxDismiss.pb.h"
#include "protocol/cmdDataMailboxFetch.pb.h"
#include "protocol/cmdDataMailboxGet.pb.h"
#include "protocol/cmdDataMailboxIntro.pb.h"
#include "protocol/cmdDataMailboxMessagesAdded.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"

namespace practice {

namespace {

using Letter = pellavo::MailboxMessage;
using Claimed = pellavo::MailboxClaimResponse;

// How long letters last if they are sent without an expiry date. Prizes and purchases wait for the player, who may stay
// away for years. Letters from friends expire after a week.
constexpr std::chrono::milliseconds Lifetime = std::chrono::years{100}, LifetimeFromFriends = std::chrono::days{7};
constexpr const char* FromFriends[] = {"gift", "collectible", "globalCollectible", "buddy"};
constexpr double SecondsBetweenChecks = 60;
// How many seconds a client gets to fetch its letters after it has connected. Then the server announces letters that
// the client hasn't fetched.
constexpr double SecondsToFetch = 10;

using Checks = std::vector<void (*)(Player&)>;

Checks& AllMailChecks() {
    static Checks all;
    return all;
}

Checks& AllLobbyMailChecks() {
    static Checks all;
    return all;
}

// The players whose mail is checked every minute, until they disconnect.
struct CheckedPlayers {
    explicit CheckedPlayers(Server&) {}
    std::set<int> players;
};

void CheckMail(Player& player) {
    for (const auto check : AllMailChecks()) check(player);
    const int latest = player.Recall<PostBox>().lastnumber();
    for (const auto check : AllLobbyMailChecks())
        if (!player.IsInRoom() && player.Recall<PostBox>().lastnumber() == latest) check(player);
}

void RepeatMailChecks(Player& player) {
    if (!player.IsConnected()) {
        player.GetServer().Part<CheckedPlayers>().players.erase(player.Id());
        return;
    }
    CheckMail(player);
    Later(player, SecondsBetweenChecks, RepeatMailChecks);
}

void GiveBack(Player& player, const Letter& letter) {
    if (const auto giveBack = MailReturns::Find(letter.type())) giveBack(player, letter);
}

// Removes expired letters from the player's inbox, and returns it.
PostBox& OpenBox(Player& player) {
    const std::int64_t now = Now(player);
    auto& letters = *player.Change<PostBox>().mutable_letters();
    const auto old = std::stable_partition(
        letters.begin(), letters.end(), [&](const Letter& letter) { return letter.expiresat() > now; });
    const std::vector<Letter> expired(old, letters.end());
    letters.erase(old, letters.end());
    for (const Letter& letter : expired) GiveBack(player, letter);
    return player.Change<PostBox>();
}

// Milliseconds until the letter's offer can be bought again. The letter is hidden until then.
std::int64_t CooldownLeft(const Player& player, const Letter& letter) {
    return letter.cooldownexpiresat() - Now(player);
}

// Gives the player back their own gifts that have expired in other players' inboxes. Doesn't wait until those players
// open their inboxes: they may never come back.
void FetchUnopened(Player& sender) {
    const auto isOverdue = [&sender, now = Now(sender)](const Letter& letter) {
        return letter.senderid() == sender.Id() && letter.expiresat() <= now;
    };
    for (Player* const other : sender.GetServer().Players())
        if (std::ranges::any_of(other->Recall<PostBox>().letters(), isOverdue)) OpenBox(*other);
}

void Announce(Player& player) {
    pellavo::MailboxMessagesAdded push;
    const PostBox& box = OpenBox(player);
    for (const std::string& id : box.news())
        if (const Letter* const letter = FindRow(box.letters(), id); letter && CooldownLeft(player, *letter) <= 0)
            push.add_messageids(id);
    if (!push.messageids().empty()) player.Push(push);
}

template <class TList>
void Erase(TList& list, const std::string& id) {
    const auto isMeant = [&](const auto& entry) {
        if constexpr (requires { entry.id(); }) return entry.id() == id;
        else return entry == id;
    };
    list.erase(std::remove_if(list.begin(), list.end(), isMeant), list.end());
}

// Nullopt if the player has no such letter.
std::optional<Letter> FindLetter(Player& player, const std::string& id) {
    const Letter* const letter = FindRow(OpenBox(player).letters(), id);
    return letter ? std::optional(*letter) : std::nullopt;
}

void RemoveLetter(Player& player, const std::string& id) {
    PostBox& box = player.Change<PostBox>();
    Erase(*box.mutable_letters(), id);
    Erase(*box.mutable_news(), id);
}

// Fills a page of letters, with the latest first, so that new letters don't shift the next page. `next` is the id of
// the last letter that the client has, or empty for the first page.
template <class TPage>
void DescribePage(const PostBox& box, const std::string& type, const std::string& giftType, const std::string& next,
    int limit, TPage& page) {
    const int before = next.empty() ? box.lastnumber() + 1 : std::atoi(next.c_str());
    for (int i = box.letters_size() - 1; i >= 0; --i) {
        const Letter& letter = box.letters(i);
        if (letter.type() != type || letter.gifttype() != giftType || std::atoi(letter.id().c_str()) >= before)
            continue;
        if (page.messages_size() == limit) return page.set_next(page.messages(limit - 1).id());
        *page.add_messages() = letter;
    }
}

void FetchMailboxes(
    Player& player, const pellavo::MailboxIntroRequest& request, pellavo::MailboxIntroResponse& answer) {
    PostBox box = OpenBox(player);
    // The client is about to fetch all letters in pages, so don't announce them. Letters on cooldown are hidden until
    // it ends: announce them then.
    auto& news = *player.Change<PostBox>().mutable_news();
    news.Clear();
    auto& letters = *box.mutable_letters();
    for (const Letter& letter : letters) {
        const std::int64_t rest = CooldownLeft(player, letter);
        if (rest <= 0) continue;
        *news.Add() = letter.id();
        Later(player, static_cast<double>(rest) / 1000 + 1, Announce);
    }
    const auto rests = [&](const Letter& letter) { return CooldownLeft(player, letter) > 0; };
    letters.erase(std::remove_if(letters.begin(), letters.end(), rests), letters.end());
    std::map<std::pair<std::string, std::string>, int> counts;
    for (const Letter& letter : box.letters()) ++counts[{letter.type(), letter.gifttype()}];
    for (const auto& [kind, count] : counts) {
        auto& mailbox = *answer.add_mailbox();
        mailbox.set_type(kind.first);
        mailbox.set_gifttype(kind.second);
        mailbox.set_totalcount(count);
        mailbox.set_unreadcount(count);
        DescribePage(box, kind.first, kind.second, "", std::max({1, request.limit(), request.giftlimit()}), mailbox);
    }
    // Remove letters that only open a popup. The client doesn't claim them when it finds them in this answer, so it
    // would get them again at each start.
    for (const Letter& letter : box.letters())
        if (!letter.featuretype().empty()) RemoveLetter(player, letter.id());
}

void FetchMailPage(Player& player, const pellavo::MailboxFetchRequest& request, pellavo::MailboxFetchResponse& answer) {
    DescribePage(
        OpenBox(player), request.type(), request.gifttype(), request.next(), std::max(1, request.limit()), answer);
}

void HandOut(Player& player, const pellavo::MailboxGetRequest& request, pellavo::MailboxGetResponse& answer) {
    for (const std::string& id : request.ids()) {
        if (const auto letter = FindLetter(player, id)) *answer.add_messages() = *letter;
        Erase(*player.Change<PostBox>().mutable_news(), id);
    }
}

void Dismiss(Player& player, const pellavo::MailboxDismissRequest& request, pellavo::MailboxDismissResponse&) {
    for (const std::string& id : request.messageids()) {
        const auto letter = FindLetter(player, id);
        if (!letter) continue;
        RemoveLetter(player, id);
        GiveBack(player, *letter);
    }
}

// Claims a letter. If that isn't possible, throws a Refusal and changes nothing.
void ClaimLetter(Player& player, const pellavo::MailboxClaimRequest_Payload& claim, Claimed& answer) {
    std::optional<Letter> letter = FindLetter(player, claim.id());
    // A friend request may have been withdrawn: there is nothing left to accept.
    if (!letter && claim.action() == "accept") return answer.add_dismissed(claim.id());
    if (!letter) throw Refusal{};
    Claimed::Result result;
    result.set_id(claim.id());
    if (const auto prepare = MailClaims::Find(letter->type())) prepare(player, claim, *letter, result);
    RemoveLetter(player, claim.id());
    // Don't count letters that only open a popup: the client claims them, not the player.
    if (letter->featuretype().empty()) Count(player, "letters");
    *answer.add_results() = result;
    answer.add_dismissed(claim.id());
    if (letter->package().has_items()) answer.mutable_items()->MergeFrom(Grant(player, letter->package().items()));
}

void ClaimLetters(Player& player, const pellavo::MailboxClaimRequest& request, Claimed& answer) {
    for (const auto& claim : request.payload()) {
        try {
            ClaimLetter(player, claim, answer);
        } catch (const Refusal& refusal) {
            auto& error = *answer.add_errors();
            error.set_id(claim.id());
            error.set_errorcode(refusal.errorCode);
        }
    }
    if (answer.dismissed().empty()) throw Refusal{};
    DescribeLimits(player, *answer.mutable_limits());
}

void SendLetters(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxSendResponse& answer) {
    const auto prepare = MailSends::Find(request.type());
    const std::set<int> receivers(request.receiverids().begin(), request.receiverids().end());
    if (!prepare || receivers.empty() || receivers.contains(sender.Id()) ||
        static_cast<int>(receivers.size()) != request.receiverids_size())
        throw Refusal{};
    const auto isStranger = [&](int id) { return id != MessengerId && !AreFriends(sender, id); };
    if (request.type() != "buddy" && std::ranges::any_of(receivers, isStranger)) throw Refusal{};
    Letter letter;
    letter.set_type(request.type());
    for (const int id : receivers) SetSender(sender.GetServer(), id, letter);
    SetSender(sender.GetServer(), sender.Id(), letter);
    prepare(sender, request, letter);
    if (letter.type().empty()) return DescribeLimits(sender, *answer.mutable_limits());
    for (const int id : request.receiverids()) {
        Player* const receiver = sender.GetServer().FindPlayer(id);
        if (!receiver) continue;
        Letter copy = letter;
        if (copy.has_package()) *copy.mutable_package()->mutable_items() = AtTier(*receiver, letter.package().items());
        Deliver(*receiver, std::move(copy));
    }
    DescribeLimits(sender, *answer.mutable_limits());
}

const MailChecks returnMailChecks{FetchUnopened};
const Handlers mailHandlers{
    Post("/mailbox/v2/intro", FetchMailboxes),
    Post("/mailbox/fetch", FetchMailPage),
    Post("/mailbox/get", HandOut),
    Post("/mailbox/dismiss", Dismiss),
    Command("MailboxClaim", ClaimLetters),
    Command("MailboxSend", SendLetters),
    // The client sends this when it is ready for letters.
    Command("BulletinBoardTrigger", [](Player& player, const pellavo::BulletinBoardTriggerRequest&,
                                        pellavo::BulletinBoardTriggerResponse&) { StartMailChecks(player); }),
};

}  // namespace

std::string SendMail(Player& player, Letter letter) {
    const auto now = player.GetServer().UtcNow().time_since_epoch();
    const bool isFromFriend = std::count(std::begin(FromFriends), std::end(FromFriends), letter.type()) > 0;
    PostBox& box = player.Change<PostBox>();
    box.set_lastnumber(box.lastnumber() + 1);
    letter.set_id(std::to_string(box.lastnumber()));
    letter.set_userid(player.Id());
    letter.set_createdat(now.count());
    if (letter.expiresat() == 0) letter.set_expiresat((now + (isFromFriend ? LifetimeFromFriends : Lifetime)).count());
    box.add_news(letter.id());
    pellavo::MailboxMessagesAdded push;
    push.add_messageids(letter.id());
    *box.add_letters() = std::move(letter);
    player.PushAfterAnswer(push);
    return push.messageids(0);
}

void Deliver(Player& receiver, Letter letter) {
    if (HasBlocked(receiver, letter.senderid())) GiveBack(receiver, letter);
    else SendMail(receiver, std::move(letter));
}

void OpenFeaturePopup(Player& player, const char* featureType) {
    Letter letter;
    letter.set_type("bulletin");
    letter.set_displaytarget("featureFlag");
    letter.set_featuretype(featureType);
    SendMail(player, std::move(letter));
}

void SetSender(Server& server, int senderId, Letter& letter) {
    const pellavo::NewPlayerJoin sender = IntroduceAnybody(server, senderId);
    letter.set_senderid(senderId);
    letter.set_sendername(sender.name());
    letter.set_senderfbuid(sender.fbuid());
    letter.set_senderprofilepicture(sender.profilepicture());
    letter.set_senderlevel(sender.level());
}

bool HasMail(Player& player, const std::string& type) {
    const auto& letters = OpenBox(player).letters();
    return std::any_of(letters.begin(), letters.end(), [&](const Letter& letter) { return letter.type() == type; });
}

bool AddToUnfetchedMail(Player& player, const std::string& type, const pellavo::Items& items) {
    PostBox& box = OpenBox(player);
    const auto isUnseen = [&](const Letter& letter) {
        return letter.type() == type && std::ranges::count(box.news(), letter.id()) > 0;
    };
    const auto found = std::ranges::find_if(*box.mutable_letters(), isUnseen);
    if (found == box.mutable_letters()->end()) return false;
    found->mutable_package()->mutable_items()->MergeFrom(items);
    return true;
}

std::string FindMailFrom(Player& player, int senderId, const std::string& type) {
    for (const Letter& letter : OpenBox(player).letters())
        if (letter.senderid() == senderId && letter.type() == type) return letter.id();
    return {};
}

void ThrowAway(Player& player, const std::string& id) { RemoveLetter(player, id); }

void ForwardMail(Player& from, Player& to) {
    const auto letters = OpenBox(from).letters();
    from.Change<PostBox>().Clear();
    const auto rounds = std::exchange(*from.Change<LostRounds>().mutable_summaries(), {});
    for (Letter letter : letters) {
        const auto isSame = [&](const Letter& other) { return !letter.hri().empty() && other.hri() == letter.hri(); };
        if (std::ranges::any_of(OpenBox(to).letters(), isSame)) continue;
        // Correct the chat's id in friend requests: it contains the user id of the receiver, who now has another
        // account.
        if (letter.type() == "buddy") letter.set_chatsessionid(ChatSession(to.Id(), letter.senderid()));
        const std::string id = SendMail(to, letter);
        if (const auto round = rounds.find(letter.id()); round != rounds.end())
            (*to.Change<LostRounds>().mutable_summaries())[id] = round->second;
    }
    // Gifts from the old account that nobody accepts must return to the new account.
    for (Player* const player : from.GetServer().Players())
        for (Letter& letter : *player->Change<PostBox>().mutable_letters())
            if (letter.senderid() == from.Id() && letter.type() != "buddy") letter.set_senderid(to.Id());
}

void ReturnMail(Player& player) {
    const auto letters = OpenBox(player).letters();
    for (const Letter& letter : letters) GiveBack(player, letter);
}

void CheckMailAfterAnswer(Player& player) { Later(player, 0, CheckMail); }

MailChecks::MailChecks(std::initializer_list<void (*)(Player& player)> checks) {
    AllMailChecks().insert(AllMailChecks().end(), checks);
}

LobbyMailChecks::LobbyMailChecks(std::initializer_list<void (*)(Player& player)> checks) {
    AllLobbyMailChecks().insert(AllLobbyMailChecks().end(), checks);
}

void StartMailChecks(Player& player) {
    Later(player, SecondsToFetch, Announce);
    if (player.GetServer().Part<CheckedPlayers>().players.insert(player.Id()).second)
        Later(player, 0, RepeatMailChecks);
}

}  // namespace practice
