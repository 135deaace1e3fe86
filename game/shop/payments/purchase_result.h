// How a purchase ended.
#pragma once

#include <memory>

#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/catalogue/sellable.h"

namespace pellavo {
class ShopPurchaseConsume;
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
    ShopType OutOfMoneyShop() const { return _outOfMoneyShop; }

private:
    std::shared_ptr<PendingReward> _reward;
    ShopType _outOfMoneyShop = ShopType::None;
};

}  // namespace Engine
