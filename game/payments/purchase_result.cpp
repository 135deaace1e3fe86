/*
 * Builds either a failure, which may name the shop to send the player to, or a success holding the
 * delivery and reward.
 */
#include "game/payments/purchase_result.h"

#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace Engine {

PurchaseResult::PurchaseResult(ShopType outOfMoneyShop)
    : Result(Result<>::Failure("")), _outOfMoneyShop(outOfMoneyShop) {}

PurchaseResult::PurchaseResult(
    std::shared_ptr<const pellavo::ShopPurchaseConsume> delivery, std::shared_ptr<PendingReward> reward)
    : Result(std::move(delivery)), _reward(std::move(reward)) {}

}  // namespace Engine
