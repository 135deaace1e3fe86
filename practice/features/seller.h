// How a feature takes part in the shop, for example the garage, an offer or the season pass. Define a Seller in the
// feature's own file:
//
//     const Seller boatSeller{
//         .Shows = [](Player& player, pellavo::ShopGetResponse& shop) { … },
//         .Sells = [](Player& player, const std::string& pack) { return … },
//         .Sold = [](Player& player, pellavo::ShopPurchaseConsume& push) { … },
//     };
//
// Each of the functions is optional.
#pragma once

#include <optional>
#include <string>

namespace pellavo {
class Items;
class ShopGetResponse;
class ShopPurchaseConsume;
}  // namespace pellavo

namespace practice {

class Player;

struct Seller {
    // Adds to what the player sees in the shop: packs, points, the state of an offer. All packs that are shown there
    // are for sale.
    void (*Shows)(Player& player, pellavo::ShopGetResponse& shop) = nullptr;
    // Whether the feature sells this pack to the player now, outside the shop. Called before the player pays.
    bool (*Sells)(Player& player, const std::string& pack) = nullptr;
    // What the player gets for this pack outside the shop, if that differs from the catalogue. It is fixed when the
    // player agrees to pay, even if the offer ends before the payment.
    std::optional<pellavo::Items> (*Gives)(Player& player, const std::string& pack) = nullptr;
    // Called for every purchase, even of packs from other features, before its `receivedItems` are granted. It may
    // change them.
    void (*Sold)(Player& player, pellavo::ShopPurchaseConsume& push) = nullptr;

    class Listing {
    public:
        explicit Listing(const Seller& seller);
    };
    const Listing listing{*this};
};

// The contents of a pack, with the same bonus on credits as in the shop.
pellavo::Items WithShopBonus(Player& player, const std::string& pack);

// The pack's price in cents. 0 if it is paid for with the game's own currencies.
int PriceInCents(const std::string& pack);
// How much real money a purchase has cost, in cents. 0 if it was paid for with vouchers.
int MoneyPaid(const pellavo::ShopPurchaseConsume& push);

}  // namespace practice
