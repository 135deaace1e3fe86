// Whoever has a part in the shop: garage, offers, season pass. In the feature's own file:
//
//     const Seller boatSeller{
//         .Shows = [](Player& player, pellavo::ShopGetResponse& shop) { … },
//         .Sells = [](Player& player, const std::string& pack) { return … },
//         .Sold = [](Player& player, pellavo::ShopPurchaseConsume& push) { … },
//     };
//
// Each part may be missing.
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
    // Adds to what the player sees in the shop: shelves, points, the state of an offer. All packs that are shown there
    // are sold.
    void (*Shows)(Player& player, pellavo::ShopGetResponse& shop) = nullptr;
    // Whether it sells him this pack now, somewhere else than in the shop. Asked before he pays.
    bool (*Sells)(Player& player, const std::string& pack) = nullptr;
    // What he gets there for this pack, where that is not what the catalogue says. It is his when he pays, even if the
    // offer has ended by then.
    std::optional<pellavo::Items> (*Gives)(Player& player, const std::string& pack) = nullptr;
    // Every purchase, whoever sold it, before its `receivedItems` are granted. They may still change.
    void (*Sold)(Player& player, pellavo::ShopPurchaseConsume& push) = nullptr;

    class Listing {
    public:
        explicit Listing(const Seller& seller);
    };
    const Listing listing{*this};
};

// What is in it, and on top of its credits as much as the shop would give him.
pellavo::Items WithShopBonus(Player& player, const std::string& pack);

// In cents; 0 for what is paid with the game's own money.
int PriceInCents(const std::string& pack);
// What a purchase has cost him. A voucher is no money.
int MoneyPaid(const pellavo::ShopPurchaseConsume& push);

}  // namespace practice
