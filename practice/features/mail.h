// Letters, which also reach players who are offline:
//
//     pellavo::MailboxMessage letter;
//     letter.set_type("deposit");
//     *letter.mutable_package()->mutable_items() = AtTier(player, {{"coins", 1000}});
//     SendMail(player, letter);
//
//     const MailClaims claims{{"buddy", AnswerFriendRequest}};
//     const MailSends sends{{"buddy", AskToBeFriends}};
//     const MailChecks prizes{BringPrizes};
//     const LobbyMailChecks questions{AskForAddress};
//
// In the client, each feature says how it shows its letters: search game/ for `Kind("deposit")`, for example. Letters
// with news are rows of notices.json.
#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <utility>

#include "protocol/sharedMailboxMessage.pb.h"

namespace pellavo {
class Items;
class MailboxClaimRequest_Payload;
class MailboxClaimResponse_Result;
class MailboxSendRequest;
}  // namespace pellavo

namespace practice {

class Player;
class Server;

// The Messenger, who is everybody's first friend and has no account.
constexpr int MessengerId = 42;

// Sends a letter, and notifies the client. Sets its id, receiver and dates, but keeps an expiry date that is already
// there. Returns the id.
std::string SendMail(Player& player, pellavo::MailboxMessage letter);
// Sends a letter from another player. If the receiver has blocked the sender, the letter is returned as if it had been
// dismissed.
void Deliver(Player& receiver, pellavo::MailboxMessage letter);
// Makes the client show the popup of this feature. Technically this is a letter, but there is nothing to read.
void OpenFeaturePopup(Player& player, const char* featureType);
// Sets the sender: a player, a bot or the Messenger. Refuses the command if nobody has this id.
void SetSender(Server& server, int senderId, pellavo::MailboxMessage& letter);
bool HasMail(Player& player, const std::string& type);
// Adds items to a letter of this type that the client hasn't fetched yet. Returns false if there is none.
bool AddToUnfetchedMail(Player& player, const std::string& type, const pellavo::Items& items);
// The id of a letter of this type from this sender. Empty if there is none.
std::string FindMailFrom(Player& player, int senderId, const std::string& type);
// Removes a letter without calling MailReturns.
void ThrowAway(Player& player, const std::string& id);
// Moves the letters when two accounts are merged.
void ForwardMail(Player& from, Player& to);
// Calls MailReturns for each letter when the account is closed, so that gifts return to their senders.
void ReturnMail(Player& player);

// Call this whenever a player has paid for something. Players who can no longer pay for the cheapest cards get a letter
// with coins for a round.
void HelpIfPoor(Player& player);

// What features do with letters, by type. Each feature has such a table in its own source file.
template <class Function>
class MailTable {
public:
    MailTable(std::initializer_list<std::pair<const std::string, Function>> rows) { Rows().insert(rows); }

    // Null if no feature does anything with this type.
    static Function Find(const std::string& type) {
        const auto row = Rows().find(type);
        return row == Rows().end() ? nullptr : row->second;
    }

private:
    static std::map<std::string, Function>& Rows() {
        static std::map<std::string, Function> rows;
        return rows;
    }
};

// Called before the package of a claimed letter is granted. The function may remove the package. If it throws a
// Refusal, the letter stays in the inbox.
using MailClaims = MailTable<void (*)(Player& player, const pellavo::MailboxClaimRequest_Payload& claim,
    pellavo::MailboxMessage& letter, pellavo::MailboxClaimResponse_Result& result)>;
// Called before a letter from player to player is sent, once for all its receivers. The function may refuse the
// command, or clear the letter so that none is sent. Players can send only types of letters that are in one of these
// tables.
using MailSends =
    MailTable<void (*)(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter)>;
// Called when a letter leaves the inbox unclaimed: the player has dismissed it, it has expired, or the account is
// closed. Also called for a letter from a player whom the receiver has blocked.
using MailReturns = MailTable<void (*)(Player& player, const pellavo::MailboxMessage& letter)>;

// Functions that check whether a letter is due to the player. They are called when the player connects, and then every
// minute.
class MailChecks {
public:
    MailChecks(std::initializer_list<void (*)(Player& player)> checks);
};
// Functions like those of MailChecks, but for letters that open a popup and can wait. They are called only in the
// lobby. After one of them has sent a letter, the others wait until the next check.
class LobbyMailChecks {
public:
    LobbyMailChecks(std::initializer_list<void (*)(Player& player)> checks);
};
// Calls the functions of MailChecks and LobbyMailChecks right after the answer to the running command, because
// something may be due now.
void CheckMailAfterAnswer(Player& player);

// Call this whenever the client becomes ready for letters. From then on, MailChecks are called every minute. Letters
// that have arrived in the meantime are announced.
void StartMailChecks(Player& player);

}  // namespace practice
