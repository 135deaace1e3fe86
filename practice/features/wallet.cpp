// What players exchange without a shop.
#include "practice/wallet.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataAceClaim.pb.h"

namespace practice {

namespace {

// An ace becomes the collectible that the player wants.
void ClaimAce(Player& player, const pellavo::AceClaimRequest& request, pellavo::AceClaimResponse& answer) {
    *answer.mutable_removeditems() = Charge(player, MakeItems({{"aces", 1}}));
    *answer.mutable_receiveditems() = MakeItems({{"collectibles/" + std::to_string(request.collectibleid()), 1}});
    Grant(player, answer.receiveditems());
}

const Handlers handlers{Command("AceClaim", ClaimAce)};

}  // namespace

}  // namespace practice
