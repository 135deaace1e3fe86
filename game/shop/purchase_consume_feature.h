// What follows a purchase: the Messenger brings a parcel, and when it is claimed, whatever else it has brought is
// shown. ShopFeature::Buy calls it.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class ShopPurchaseConsume_Loyalty;
}

namespace Engine {

class IShopPack;
class PurchaseResult;
class ShopPurchaseConsumePopupController;

class PurchaseConsumeFeature final : public BaseFeature {
public:
    // Over the screen that has sold it. What that has taken itself needs no parcel.
    void Consume(const PurchaseResult& result) const;
    // For what comes by itself, after its time: it waits until no cards are in play, unless he stands at the counter.
    void ConsumeInBreak(const PurchaseResult& result) const;

    static int CalculateLspEarned(const pellavo::ShopPurchaseConsume_Loyalty& loyalty);
    // On the stamp card. None without a pack.
    int CalculateStampsCount(const IShopPack* pack) const;

private:
    std::shared_ptr<ShopPurchaseConsumePopupController> MakeParcel(const PurchaseResult& result) const;
};

}  // namespace Engine
