// The hall thanks whoever gives: after so many presents of a kind that friends have accepted, there is a reward.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/item_type.h"
#include "game/inventory/joint_claims.h"

namespace pellavo {
class GiftCenterFetchResponse_GiftCenter;
}

namespace Engine {

// So many of so many.
struct MessageLimit {
    int Count = 0;
    int Limit = 0;
    bool IsReached() const { return Count >= Limit; }
};

class GiftCenterFeature final : public BaseFeature {
public:
    // One of these has been accepted, or its reward claimed.
    stage::Event<ItemType> OnGoalChanged;

    GiftCenterFeature();
    ~GiftCenterFeature() override;

    void FetchGiftCenter(ResultCallback onComplete = {});

    // Nothing of nothing when there is no such goal.
    MessageLimit GetGoal(ItemType gift) const;
    // Answers with the reward, or nothing when it was refused or lost.
    void Claim(ItemType gift, RewardCallback onClaimed);

private:
    void Initialize() override;
    void CountGift(int giftId);

    std::unique_ptr<pellavo::GiftCenterFetchResponse_GiftCenter> _giftCenter;
    bool _hasCome = false;
    Questions _questions;
    JointClaims<> _claims;
};

}  // namespace Engine
