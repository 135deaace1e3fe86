// The looks of one kind of bonus.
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
    // Shown beside the called balls if the bonus was bought before the round, or came with the cards.
    std::shared_ptr<const stage::Template> BallsLineEffect;
    // The bonus's own animations, which replace those of the room.
    std::shared_ptr<const stage::Template> BonusAppearView, BonusDisappearView, BonusDaubView;
    // Shown on the square until it is daubed.
    std::shared_ptr<const stage::Sprite> SquareBonusSprite;
    // Shown where the bonus is sold.
    std::shared_ptr<const stage::Sprite> ProductIcon;
    std::string ProductName;
    Engine::BonusEffectType BonusEffectType = Engine::BonusEffectType::unknown;

    STAGE_DESCRIBE(BonusEffectConfig, (), BallsLineEffect, BonusAppearView, BonusDisappearView, BonusDaubView,
        SquareBonusSprite, ProductIcon, ProductName, BonusEffectType)
};

}  // namespace Engine
