// Rewards the player for gifts to friends: when friends have accepted enough gifts of one kind, there is a reward to
// claim.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/item_type.h"
#include "game/inventory/joint_claims.h"
#include "game/mail/gift_types.h"

namespace pellavo {
class GiftCenterFetchResponse_GiftCenter;
}

namespace Engine {

class GiftCenterFeature final : public BaseFeature {
public:
    // Raised with the kind of gift when its goal may have changed: a friend has accepted a gift, the player has tried
    // to claim the reward, or the goals have been fetched.
    stage::Event<ItemType> OnGoalChanged;

    GiftCenterFeature();
    ~GiftCenterFeature() override;

    void FetchGiftCenter(ResultCallback onComplete = {});

    // Returns 0 of 0 if there is no goal for this gift.
    MessageLimit GetGoal(ItemType gift) const;
    // Calls back with the reward, or with null if the claim was refused or got no answer.
    void Claim(ItemType gift, RewardCallback onClaimed);

private:
    void Initialize() override;
    void CountGift(int giftId);

    std::unique_ptr<pellavo::GiftCenterFetchResponse_GiftCenter> _giftCenter;
    bool _isFetched = false;
    RequestTracker _requestTracker;
    JointClaims<> _claims;
};

}  // namespace Engine
