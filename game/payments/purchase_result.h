// How a purchase ended.
#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/catalogue/sellable.h"

namespace pellavo {
class ShopPurchaseConsume;
}
namespace stage {
class Sprite;
}

namespace Engine {

class PendingReward;

class PurchaseResult final : public Result<pellavo::ShopPurchaseConsume> {
public:
    // A failed purchase. If the player had too little of a currency, `outOfMoneyShop` is the shop that sells it.
    explicit PurchaseResult(ShopType outOfMoneyShop = ShopType::None);
    PurchaseResult(std::shared_ptr<const pellavo::ShopPurchaseConsume> delivery, std::shared_ptr<PendingReward> reward);

    // What was bought. It is added to the player's inventory when the last pointer to it is gone, if not earlier. Null
    // if the purchase failed, or after TakeReward.
    const std::shared_ptr<PendingReward>& Reward() const { return _reward; }
    // Takes the reward, so that the calling screen can show it instead of the parcel popup.
    std::shared_ptr<PendingReward> TakeReward() { return std::exchange(_reward, nullptr); }
    // The pack that was bought, if this was done with a purchase button. The catalogue may not have it.
    std::shared_ptr<const IShopPack> Pack;
    // The shop's image of what was bought. The parcel popup shows it instead of a parcel.
    std::shared_ptr<const stage::Sprite> Picture;
    // More items for the same parcel.
    std::shared_ptr<PendingReward> Extra;
    // Set this to true if your screen shows the parcel itself, for example because the parcel isn't complete yet.
    bool IsUnpackedLater = false;
    // Called when the player has claimed the parcel, or has received the items without one. Not called after
    // TakeReward.
    std::function<void()> OnUnpacked;

    ShopType OutOfMoneyShop() const { return _outOfMoneyShop; }

private:
    std::shared_ptr<PendingReward> _reward;
    ShopType _outOfMoneyShop = ShopType::None;
};

}  // namespace Engine
