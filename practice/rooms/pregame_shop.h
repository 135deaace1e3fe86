// Extras for a single round. They are for sale from the purchase of cards until the round begins.
#pragma once

#include "practice/rooms/hand.h"

namespace pellavo {
class PregameShopPurchaseRequest;
class PregameShopPurchaseResponse;
class PurchaseCardsResponse;
}  // namespace pellavo

namespace practice {

class Player;

// Lists in the answer which extras the room sells, and adds those that are free.
void OfferExtras(int roomId, Hand& hand, pellavo::PurchaseCardsResponse& answer, Chance& chance);

// Whether the player can still buy extras.
bool IsShopOpen(int roomId, const Hand& hand);

// Sells an extra, and fills in what it does. Refuses the command if the extra isn't offered, or was bought already.
void SellExtra(Player& player, int roomId, Hand& hand, const pellavo::PregameShopPurchaseRequest& request,
    pellavo::PregameShopPurchaseResponse& answer, Chance& chance);

}  // namespace practice
