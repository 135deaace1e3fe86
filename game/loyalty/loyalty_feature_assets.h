// How the steps of the loyalty programme look.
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
    // Nothing for a level that has none.
    std::shared_ptr<const stage::Sprite> GetTierIconByLevel(int level) const {
        return level >= 0 && level < static_cast<int>(_tiers.size()) ? _tiers[level] : nullptr;
    }

private:
    std::vector<std::shared_ptr<const stage::Sprite>> _tiers;
    STAGE_DESCRIBE(LoyaltyFeatureAssets, (stage::Asset), _tiers)
};

}  // namespace Engine

namespace stage {
STAGE_COMPILED_ONCE(Engine::LoyaltyFeatureAssets);
}
