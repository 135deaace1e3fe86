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
    // It came to nothing. `outOfMoneyShop` sells what was missing.
    explicit PurchaseResult(ShopType outOfMoneyShop = ShopType::None);
    PurchaseResult(std::shared_ptr<const pellavo::ShopPurchaseConsume> delivery, std::shared_ptr<PendingReward> reward);

    // What was bought. The player has it as soon as nobody holds it any more. Nothing when the purchase failed.
    const std::shared_ptr<PendingReward>& Reward() const { return _reward; }
    // For the screen that has sold it, and shows it itself. All else comes in a parcel.
    std::shared_ptr<PendingReward> TakeReward() { return std::exchange(_reward, nullptr); }
    // What was bought, where the catalogue need not know it.
    std::shared_ptr<const IShopPack> Pack;
    // In the middle of the parcel: what was bought, as the shop showed it.
    std::shared_ptr<const stage::Sprite> Picture;
    // What else lies in the parcel.
    std::shared_ptr<PendingReward> Extra;
    // The screen that has sold it brings the parcel, when it knows all that lies in it.
    bool IsUnpackedLater = false;
    // When all that came with the parcel has been seen.
    std::function<void()> OnUnpacked;

    ShopType OutOfMoneyShop() const { return _outOfMoneyShop; }

private:
    std::shared_ptr<PendingReward> _reward;
    ShopType _outOfMoneyShop = ShopType::None;
};

}  // namespace Engine
