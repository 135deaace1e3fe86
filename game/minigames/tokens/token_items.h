// The tokens that a player holds, of every small game.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class MinigameTokenFeature final : public BaseItemMapFeature {
public:
    MinigameTokenFeature() : BaseItemMapFeature(ItemType::MinigameToken) {}

    // Asks the games that have tokens, one after the other.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    // They fly at the end of a round only.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item&) override;
};

class MinigameMegaRewardProgressFeature final : public BaseItemMapFeature {
public:
    MinigameMegaRewardProgressFeature() : BaseItemMapFeature(ItemType::MinigameMegaRewardProgressToken) {}

private:
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
