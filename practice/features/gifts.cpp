// For developers: shows what an accepted gift looks like, without a friend who accepts one.
#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataGiftAccepted.pb.h"
#include "protocol/cmdDataSimulateGiftAcceptedMock.pb.h"

namespace practice {

namespace {

void AcceptGift(Player& player, const pellavo::SimulateGiftAcceptedMockRequest& request,
    pellavo::SimulateGiftAcceptedMockResponse&) {
    pellavo::GiftAccepted push;
    push.set_giftid(request.giftid());
    player.Push(push);
}

const Handlers giftHandlers{
    Command("SimulateGiftAcceptedMock", AcceptGift),
};

}  // namespace

}  // namespace practice
