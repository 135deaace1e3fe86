// The loyalty programme. So far everybody is on its first step.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

struct LoyaltyTierData {
    // Counted from 0.
    int Level = 0;
};

class LoyaltyFeature final : public BaseFeature {
public:
    const LoyaltyTierData& CurrentStatusData() const { return _currentStatusData; }

private:
    LoyaltyTierData _currentStatusData;
};

}  // namespace Engine
