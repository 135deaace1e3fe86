// Hands over what was bought: the Messenger brings a parcel, and once the player has claimed it, a new car, loyalty
// status or stamp is shown. Screens that sell packs don't need to call this: ShopFeature::Buy does.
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
    // Shows the purchase as a parcel on top of the current screen. If the screen has taken the reward out of `result`,
    // there is no parcel, and the player is only told about a new loyalty status.
    void Consume(const PurchaseResult& result) const;
    // Shows the parcel for a purchase that is delivered late. Usually, it waits until the player has no bingo cards in
    // play. It opens immediately if the player may be about to buy something, see ShopFeature::MayBeBuying.
    void ConsumeInBreak(const PurchaseResult& result) const;

    static int CalculateLspEarned(const pellavo::ShopPurchaseConsume_Loyalty& loyalty);
    // Returns how many stamps the pack earns on the stamp card, 0 if `pack` is null.
    int CalculateStampsCount(const IShopPack* pack) const;

private:
    std::shared_ptr<ShopPurchaseConsumePopupController> MakeParcel(const PurchaseResult& result) const;
};

}  // namespace Engine
