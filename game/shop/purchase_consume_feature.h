// What follows a purchase for money: the Messenger brings a parcel, and when it is claimed, whatever else it has
// brought is shown.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace stage {
class Sprite;
}
namespace pellavo {
class ShopPurchaseConsume_Loyalty;
}

namespace Engine {

class IShopPack;
class PurchaseResult;
class ShopPurchaseConsumePopupController;

class PurchaseConsumeFeature final : public BaseFeature {
public:
    // `centerImage`: what was bought, as the shop showed it. `onComplete` runs when all has been seen.
    void Consume(const PurchaseResult& result, std::shared_ptr<const stage::Sprite> centerImage = {},
        std::function<void()> onComplete = {}) const;
    // For what comes by itself, after its time: it waits until no cards are in play.
    void ConsumeInBreak(const PurchaseResult& result) const;
    // For whoever shows what was bought himself: only the tiers that it has brought.
    void ConsumeLsp(const PurchaseResult& result) const;

    static int CalculateLspEarned(const pellavo::ShopPurchaseConsume_Loyalty& loyalty);
    // On the stamp card. None without a pack.
    int CalculateStampsCount(const IShopPack* pack) const;

private:
    std::shared_ptr<ShopPurchaseConsumePopupController> MakeParcel(const PurchaseResult& result,
        std::shared_ptr<const stage::Sprite> centerImage, std::function<void()> onComplete) const;
};

}  // namespace Engine
