// What players exchange without a shop.
#include "practice/wallet.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataAceClaim.pb.h"

namespace practice {

namespace {

// An ace becomes the collectible that the player wants.
void ClaimAce(Player& player, const pellavo::AceClaimRequest& request, pellavo::AceClaimResponse& answer) {
    *answer.mutable_removeditems() = Charge(player, {{"aces", 1}});
    *answer.mutable_receiveditems() = Grant(player, {{"collectibles/" + std::to_string(request.collectibleid()), 1}});
}

const Handlers handlers{Command("AceClaim", ClaimAce)};

}  // namespace

}  // namespace practice
