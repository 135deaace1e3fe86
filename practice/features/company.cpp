// What players say in their room.
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "protocol/cmdDataChatMsg.pb.h"

namespace practice {

namespace {

// What is reported stands in the server's record of all commands.
const Handlers companyHandlers{
    Command("chat_msg",
        [](Player& player, const pellavo::ChatMsgRequest& request, pellavo::ChatMsgResponse&) {
            player.GetServer().Part<Rooms>().Of(player).Chat(player, request.msg());
        }),
};

}  // namespace

}  // namespace practice
