// The post office. Whoever has something for a player who may be away writes him a letter:
//
//     pellavo::MailboxMessage letter;
//     letter.set_type("deposit");
//     *letter.mutable_package()->mutable_items() = AtTier(player, {{"coins", 1000}});
//     SendMail(player, letter);
//
//     const MailClaims claims{{"buddy", AnswerFriendRequest}};
//     const MailSends sends{{"buddy", AskToBeFriends}};
//     const Postmen prizes{BringPrizes};
//     const LobbyPostmen questions{AskForAddress};
//
// What opens for a letter of a type is a line in game/inbox/mail_kinds.cpp. News are rows of notices.json.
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

// Everybody's first friend. He has no account.
constexpr int MessengerId = 42;

// Adds id, receiver and times, unless the letter says until when it counts, and tells him. Gives the id.
std::string SendMail(Player& player, pellavo::MailboxMessage letter);
// From another player. Whom he has blocked has it back, like all that he throws away.
void Deliver(Player& receiver, pellavo::MailboxMessage letter);
// No letter to read: the client shows what the feature has for it.
void Signal(Player& player, const char* featureType);
// From a player, a regular or the Messenger. Refuses when there is nobody of that number.
void Sign(Server& server, int senderId, pellavo::MailboxMessage& letter);
bool HasMail(Player& player, const std::string& type);
// Into a letter of this type that he has not seen yet. Whether there was one.
bool AddToNews(Player& player, const std::string& type, const pellavo::Items& items);
// The id of what this sender has written him. Empty when there is no such letter.
std::string FindMailFrom(Player& player, int senderId, const std::string& type);
void ThrowAway(Player& player, const std::string& id);
// When two accounts become one.
void ForwardMail(Player& from, Player& to);
// He will open none of his letters any more.
void ReturnMail(Player& player);

// Who can't pay for a room's fewest cards finds enough for a round in his mail. Whenever he has paid for something.
void HelpIfPoor(Player& player);

// What features do with letters of a type, each in a table of its own source.
template <class Function>
class MailTable {
public:
    MailTable(std::initializer_list<std::pair<const std::string, Function>> rows) { Rows().insert(rows); }

    // Nothing for a type that needs no more than the post office does.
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

// Before the package is granted. It may take the package out, or refuse: then the letter stays.
using MailClaims = MailTable<void (*)(Player& player, const pellavo::MailboxClaimRequest_Payload& claim,
    pellavo::MailboxMessage& letter, pellavo::MailboxClaimResponse_Result& result)>;
// Before a letter from player to player goes out, once for all its receivers. It may refuse, or clear the letter: then
// none goes out. Only what stands in such a table can be sent.
using MailSends =
    MailTable<void (*)(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter)>;
// When a letter has been thrown away, or nobody has claimed it in time.
using MailReturns = MailTable<void (*)(Player& player, const pellavo::MailboxMessage& letter)>;

// Who looks whether a letter is due to somebody: when he comes in, and then every minute while he is here.
class Postmen {
public:
    Postmen(std::initializer_list<void (*)(Player& player)> visits);
};
// The same for letters that open a popup, and can wait: between two rounds there is enough to press. One of them at a
// time.
class LobbyPostmen {
public:
    LobbyPostmen(std::initializer_list<void (*)(Player& player)> visits);
};
// Ahead of their time, after whatever he is told now: there may be more for him.
void CallPostmen(Player& player);

// He can hear of letters now, perhaps again: what came meanwhile is announced.
void MeetAtTheDoor(Player& player);

}  // namespace practice
