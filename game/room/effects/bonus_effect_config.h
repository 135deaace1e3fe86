// How a kind of bonus looks.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

class BonusEffectConfig final : public stage::Asset {
public:
    // On its square, until it is daubed.
    std::shared_ptr<const stage::Sprite> SquareBonusSprite;
    BOOST_DESCRIBE_CLASS(BonusEffectConfig, (), (SquareBonusSprite), (), ())
};

}  // namespace Engine
