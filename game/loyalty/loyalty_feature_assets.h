// The icons of the loyalty programme's tiers.
#pragma once

#include <memory>
#include <vector>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace stage {
class Sprite;
}

namespace Engine {

class LoyaltyFeatureAssets final : public stage::Asset {
public:
    // Null for a level without an icon, or if `assets` is null.
    static std::shared_ptr<const stage::Sprite> GetTierIconByLevel(
        const std::shared_ptr<const LoyaltyFeatureAssets>& assets, int level) {
        return assets && level >= 0 && level < static_cast<int>(assets->_tiers.size()) ? assets->_tiers[level]
                                                                                       : nullptr;
    }

private:
    std::vector<std::shared_ptr<const stage::Sprite>> _tiers;
    STAGE_DESCRIBE(LoyaltyFeatureAssets, (stage::Asset), _tiers)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::LoyaltyFeatureAssets);
}
