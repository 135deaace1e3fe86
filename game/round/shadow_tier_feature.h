// The stake that the player chooses: a higher tier costs more and pays more.
#pragma once

#include <string>

#include "framework/core/base_feature.h"

namespace Engine {

class ShadowTierFeature final : public BaseFeature {
public:
    stage::Event<bool /*isIncreased*/> OnTierChanged;

    // The functions from here to PreMaxShadowTier are about the room that the player is in.
    int GetCurrentTier() const;
    bool CanIncreaseTier() const;
    void IncreaseTier() { ChangeTier(+1, "sfx_dp_up_"); }
    void DecreaseTier() { ChangeTier(-1, "sfx_dp_down_"); }
    // The index of the highest stake in this room, counted from 0.
    int PreMaxShadowTier() const;

    // The highest stake that the player may choose in this room.
    int MaxShadowTier(int roomId) const;
    // The stake that is selected at first: the player's last choice, or this room's highest stake if that is lower.
    int GetLastShadowTier(int roomId) const;
    void SetLastShadowTier(int lastTier);

private:
    std::string LastTierKey() const;
    void ChangeTier(int by, const std::string& sound);
};

}  // namespace Engine
