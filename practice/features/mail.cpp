// Presents between players. Each friend gets a copy, and the sender has so many less.
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

namespace {

constexpr int TooFew = 3;

void SendPresent(Player& player, const pellavo::MailboxSendRequest& request, pellavo::MailboxSendResponse&) {
    if (request.type() != "collectible") return;
    const std::string item = "collectibles/" + request.collectibleid();
    if (request.receiverids().empty() || Held(player, item) < request.receiverids_size()) throw Refusal{TooFew};
    Charge(player, {{item, request.receiverids_size()}});
    for (const int id : request.receiverids())
        if (Player* const receiver = player.GetServer().FindPlayer(id)) Grant(*receiver, {{item, 1}});
}

const Handlers handlers{
    Command("MailboxSend", SendPresent),
};

}  // namespace

}  // namespace practice
