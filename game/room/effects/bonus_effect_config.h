// How a kind of bonus looks.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "game/round/card_data.h"
#include "stage/assets/asset.h"
#include "stage/assets/template.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

class BonusEffectConfig final : public stage::Asset {
public:
    // Comes along the called balls when it was bought before the round.
    std::shared_ptr<const stage::Template> BallsLineEffect;
    // In place of the room's own animations.
    std::shared_ptr<const stage::Template> BonusAppearView, BonusDisappearView, BonusDaubView;
    // On its square, until it is daubed.
    std::shared_ptr<const stage::Sprite> SquareBonusSprite;
    // In the shop.
    std::shared_ptr<const stage::Sprite> ProductIcon;
    std::string ProductName;
    Engine::BonusEffectType BonusEffectType = Engine::BonusEffectType::unknown;

    STAGE_DESCRIBE(BonusEffectConfig, (), BallsLineEffect, BonusAppearView, BonusDisappearView, BonusDaubView,
        SquareBonusSprite, ProductIcon, ProductName, BonusEffectType)
};

}  // namespace Engine
