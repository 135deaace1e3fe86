// How the things look that are found on the island while its event runs.
#pragma once

#include <memory>

#include "stage/screen/texture.h"

namespace Engine {

class TreasureIslandAssetConfig final : public stage::Asset {
public:
    std::shared_ptr<const stage::Sprite> KeySprite, KeyFragmentSprite, BonusChestBoostToken;
    STAGE_DESCRIBE(TreasureIslandAssetConfig, (), KeySprite, KeyFragmentSprite, BonusChestBoostToken)
};

}  // namespace Engine
