// The tokens of all minigames that the player has.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class MinigameTokenFeature final : public BaseItemMapFeature {
public:
    MinigameTokenFeature() : BaseItemMapFeature(ItemType::MinigameToken) {}

    // Asks one feature after the other, until one knows the token.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    // Tokens don't fly from rows, only at the end of a round.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item&) override;
};

class MinigameMegaRewardProgressFeature final : public BaseItemMapFeature {
public:
    MinigameMegaRewardProgressFeature() : BaseItemMapFeature(ItemType::MinigameMegaRewardProgressToken) {}

private:
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
