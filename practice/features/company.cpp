// Whom players see and hear: a look at somebody's card, and no more of him once he is blocked.
#include "practice/company.h"

#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataPassportFetch.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

void TellCard(Player& asker, int userId, pellavo::PassportFetchResponse& answer) {
    answer.set_userid(userId);
    if (const Company_Person* const person = FindRegular(userId)) {
        answer.set_displayname(person->name());
        answer.set_profilepicture(person->picture());
        return;
    }
    Player* const player = asker.GetServer().FindPlayer(userId);
    if (!player) throw Refusal{};
    const auto& info = player->Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    answer.set_displayname(info.name());
    answer.set_lastname(info.lastname());
    answer.set_fbuid(info.fbuid());
    answer.set_profilepicture(info.profilepicture());
}

void Block(Player& player, const pellavo::BuddyBlockRequest& request, pellavo::BuddyBlockResponse&) {
    if (request.userid() == player.Id()) throw Refusal{};
    pellavo::PassportFetchResponse card;
    TellCard(player, request.userid(), card);
    auto& blocked = *player.Change<pellavo::UserStateGetAfterResponse>().mutable_blocked_users();
    for (const auto& other : blocked)
        if (other.blocked_user_id() == request.userid()) return;
    auto& entry = *blocked.Add();
    entry.set_blocked_user_id(request.userid());
    entry.set_name(card.displayname());
    entry.set_lastname(card.lastname());
    entry.set_fbuid(card.fbuid());
    entry.set_profilepicture(card.profilepicture());
}

// What is reported stands in the server's record of all commands.
const Handlers handlers{
    Command("chat_msg",
            [](Player& player, const pellavo::ChatMsgRequest& request, pellavo::ChatMsgResponse&) {
                player.GetServer().Part<Rooms>().Of(player).Chat(player, request.msg());
            }),
    Command("BuddyBlock", Block),
    Command("PassportFetch",
            [](Player& player, const pellavo::PassportFetchRequest& request, pellavo::PassportFetchResponse& answer) {
                TellCard(player, request.userid(), answer);
            }),
};

}  // namespace

}  // namespace practice
