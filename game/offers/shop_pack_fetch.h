// A pack that is sold outside of the shop, as the server describes it.
#pragma once

#include <utility>

#include "framework/engine.h"
#include "game/catalogue/sellable.h"
#include "protocol/cmdDataShopPackFetch.pb.h"

namespace Engine {

class ShopPackFetch final : public IShopPack {
public:
    explicit ShopPackFetch(pellavo::ShopPackFetchResponse::ShopPack pack) : _pack(std::move(pack)) {}

    bool IsRealMoney() const override { return true; }
    const std::string& Id() const override { return _pack.id(); }
    const std::string& Hri() const override { return _pack.hri(); }
    const std::string& Price() const override { return _pack.pricetag().price(); }
    int PriceInCents() const override { return _pack.pricetag().priceincents(); }
    const std::string& BundleName() const override { return _bundleName; }
    const std::string& GetPricePointForProvider(PurchaseProvider provider) const override {
        return PricePointOf(_pack.pricetag(), provider);
    }
    // Despite the name, returns what the pack contains: the popup of the parcel train shows these items. The pack
    // itself costs real money.
    const pellavo::Items& PriceItems() const override { return _pack.package().items(); }

private:
    const pellavo::ShopPackFetchResponse::ShopPack _pack;
    const std::string _bundleName = "Unforgettable Rolling Sales Bundle";
};

}  // namespace Engine
