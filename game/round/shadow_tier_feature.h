// The stake that the player chooses: a higher tier costs more and pays more.
#pragma once

#include <string>

#include "framework/core/base_feature.h"

namespace Engine {

class ShadowTierFeature final : public BaseFeature {
public:
    stage::Event<bool /*isIncreased*/> OnTierChanged;

    // Of the room that the player is in.
    int GetCurrentTier() const;
    bool CanIncreaseTier() const;
    void IncreaseTier() { ChangeTier(+1, "sfx_dp_up_"); }
    void DecreaseTier() { ChangeTier(-1, "sfx_dp_down_"); }
    // Counted from 0.
    int PreMaxShadowTier() const;

    // The highest one that the player may choose there.
    int MaxShadowTier(int roomId) const;
    // The one to begin with.
    int GetLastShadowTier(int roomId) const;
    void SetLastShadowTier(int lastTier);

private:
    std::string LastTierKey() const;
    void ChangeTier(int by, const std::string& sound);
};

}  // namespace Engine
