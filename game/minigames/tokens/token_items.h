// All minigame tokens that the player owns, including the lanterns of races.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class MinigameTokenFeature final : public BaseItemMapFeature {
public:
    MinigameTokenFeature() : BaseItemMapFeature(ItemType::MinigameToken) {}

    // Loads the image of a token. Fails if the token doesn't belong to a race.
    using LoadOwnSprite = std::function<void(const std::string& tokenId, const SpriteCallback& onLoaded)>;
    // Sets the function that loads the images of a race's tokens. All other tokens belong to minigames.
    void SetRaceImages(LoadOwnSprite load) { _loadRaceToken = std::move(load); }

    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    LoadOwnSprite _loadRaceToken;

    // Returns null: tokens don't fly from the rows of a reward.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item&) override;
};

class MinigameMegaRewardProgressFeature final : public BaseItemMapFeature {
public:
    MinigameMegaRewardProgressFeature() : BaseItemMapFeature(ItemType::MinigameMegaRewardProgressToken) {}

private:
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
