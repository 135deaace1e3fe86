#pragma once

#include "game/catalogue/sellable.h"

namespace pellavo {
class ShopPack;
}  // namespace pellavo

namespace Engine {

struct GameContentPackage;

class GameContentShopPack final : public IShopPack {
public:
    GameContentShopPack(
        const pellavo::ShopPack& row, const GameContentPackage& package, const GameContentPackage* pricePackage);

    bool IsRealMoney() const override { return !PricePackage; }
    const std::string& Id() const override;
    const std::string& Hri() const override;
    const std::string& Price() const override;
    const std::string& GetPricePointForProvider(PurchaseProvider provider) const override;
    const std::string& BundleName() const override { return _bundleName; }
    const pellavo::Items& PriceItems() const override;
    int PriceInCents() const override;

    // Sets the name of the pack in reports. This is the only part of the content that changes after loading.
    void SetBundleName(std::string bundleName) const { _bundleName = std::move(bundleName); }

    // What the buyer gets.
    const GameContentPackage* const Package;
    // The price in the game's own currencies. Null if the pack costs real money.
    const GameContentPackage* const PricePackage;
    const std::string& Name;
    int MarketingCategory;
    const pellavo::ShopPack& Source;

private:
    mutable std::string _bundleName;
};

}  // namespace Engine
