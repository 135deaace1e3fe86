// Extras for one round, sold from the purchase of cards until the round begins.
#pragma once

#include "practice/rooms/hand.h"

namespace pellavo {
class PregameShopPurchaseRequest;
class PregameShopPurchaseResponse;
class PurchaseCardsResponse;
}  // namespace pellavo

namespace practice {

class Player;

// What the room has to offer, and what comes with the cards for nothing.
void OfferExtras(int roomId, Hand& hand, pellavo::PurchaseCardsResponse& answer, Chance& chance);

// Whether he may still buy some.
bool IsShopOpen(int roomId, const Hand& hand);

// Charges, and says what the extra does. Refuses what is not offered or was bought already.
void SellExtra(Player& player, int roomId, Hand& hand, const pellavo::PregameShopPurchaseRequest& request,
    pellavo::PregameShopPurchaseResponse& answer, Chance& chance);

}  // namespace practice
