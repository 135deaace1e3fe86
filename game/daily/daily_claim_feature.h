// Coins and credits of the day. So far they are what the player has collected for it.
#pragma once

#include <cstdint>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

// What the next claim gives.
struct DailyClaimVcData {
    std::int64_t FinalCoins = 0;
    std::int64_t FinalCredits = 0;
};

class DailyClaimFeature final : public BaseFeature {
public:
    DailyClaimVcData GetDailyClaimVcData() const;
};

}  // namespace Engine
