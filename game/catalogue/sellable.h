// Whatever can be bought, and the ways to pay for it.
#pragma once

#include <string>

#include "stage/core/enum.h"

namespace pellavo {
class Items;
}

namespace Engine {

// The server is told the name.
enum class PurchaseProvider { facebook, google, apple, amazon, virtualCurrency, fake, bt, unknown };
BOOST_DESCRIBE_ENUM(PurchaseProvider, facebook, google, apple, amazon, virtualCurrency, fake, bt, unknown)

// The shop's tabs, in their order. Also names what somebody has too little of.
enum class ShopType { BingoCredits, Coins, Powerups, Gems, Boosters, Chests, None };
BOOST_DESCRIBE_ENUM(ShopType, BingoCredits, Coins, Powerups, Gems, Boosters, Chests, None)

// What a popup's field does with the goods that it names.
enum class ContextAction { purchase, claim };
BOOST_DESCRIBE_ENUM(ContextAction, purchase, claim)

// What the provider's store calls whatever has this price tag; empty when it is not sold there.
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
    // The server's key.
    virtual const std::string& Id() const = 0;
    // The key that screens use.
    virtual const std::string& Hri() const = 0;
    // To be shown, without a currency's sign.
    virtual const std::string& Price() const = 0;
    // What the provider's store calls it; empty when it is not sold there.
    virtual const std::string& GetPricePointForProvider(PurchaseProvider provider) const = 0;
    // For reports.
    virtual const std::string& BundleName() const = 0;
    // The price, when it is not money.
    virtual const pellavo::Items& PriceItems() const = 0;
    virtual int PriceInCents() const = 0;
};

}  // namespace Engine
