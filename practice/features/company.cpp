// Whom players hear, and no more of him once he is blocked.
#include "practice/company.h"

#include "practice/handlers.h"
#include "practice/passports.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataBuddyUnblock.pb.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataPassportFetch.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"

namespace practice {

namespace {

void Block(Player& player, const pellavo::BuddyBlockRequest& request, pellavo::BuddyBlockResponse&) {
    if (request.userid() == player.Id()) throw Refusal{};
    pellavo::PassportFetchResponse card;
    TellPassport(player, request.userid(), card);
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
    Command("BuddyUnblock",
            [](Player& player, const pellavo::BuddyUnblockRequest& request, pellavo::BuddyUnblockResponse&) {
                auto& blocked = *player.Change<pellavo::UserStateGetAfterResponse>().mutable_blocked_users();
                blocked.erase(
                    std::remove_if(blocked.begin(), blocked.end(),
                                   [&](const auto& other) { return other.blocked_user_id() == request.userid(); }),
                    blocked.end());
            }),
};

}  // namespace

}  // namespace practice
