// Things that can be bought, and the ways to pay for them.
#pragma once

#include <string>

#include "stage/core/enum.h"

namespace pellavo {
class Items;
}

namespace Engine {

// Don't change the names: they are sent to the server.
enum class PurchaseProvider { facebook, google, apple, amazon, virtualCurrency, fake, bt, unknown };
BOOST_DESCRIBE_ENUM(PurchaseProvider, facebook, google, apple, amazon, virtualCurrency, fake, bt, unknown)

// The shop's tabs, in display order. If a purchase fails because the player can't pay, the result names the tab that
// sells the missing currency.
enum class ShopType { BingoCredits, Coins, Powerups, Gems, Boosters, Chests, None };
BOOST_DESCRIBE_ENUM(ShopType, BingoCredits, Coins, Powerups, Gems, Boosters, Chests, None)

// Whether a button in a letter or bulletin sells its items or gives them away.
enum class ContextAction { purchase, claim };
BOOST_DESCRIBE_ENUM(ContextAction, purchase, claim)

// The id under which the provider's store sells things with this price tag. Empty if it doesn't sell them.
template <typename PriceTag>
const std::string& PricePointOf(const PriceTag& tag, PurchaseProvider provider) {
    static const std::string NotSold;
    switch (provider) {
        case PurchaseProvider::facebook: return tag.facebook();
        case PurchaseProvider::google: return tag.playstore();
        case PurchaseProvider::apple: return tag.appstore();
        case PurchaseProvider::amazon: return tag.amazon();
        default: return NotSold;
    }
}

class IShopPack {
public:
    virtual ~IShopPack() = default;

    virtual bool IsRealMoney() const = 0;
    // The id that identifies the pack in purchases.
    virtual const std::string& Id() const = 0;
    // The id by which most other data, such as albums and letters, refers to the pack.
    virtual const std::string& Hri() const = 0;
    // The price as text, without the currency sign.
    virtual const std::string& Price() const = 0;
    // The id under which the provider's store sells this pack. Empty if it doesn't sell it.
    virtual const std::string& GetPricePointForProvider(PurchaseProvider provider) const = 0;
    // The name of the pack in reports.
    virtual const std::string& BundleName() const = 0;
    // The price in the game's own currencies. Empty if the pack costs real money.
    virtual const pellavo::Items& PriceItems() const = 0;
    virtual int PriceInCents() const = 0;
};

}  // namespace Engine
