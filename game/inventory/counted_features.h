// What is held in several kinds, each with an id of its own.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// By the number of the power-up: "1" to "11".
class PowerUpItemFeature final : public BaseItemMapFeature {
public:
    PowerUpItemFeature() : BaseItemMapFeature(ItemType::PowerUp) {}
};

class PowerUpRankFeature final : public BaseItemMapFeature {
public:
    PowerUpRankFeature() : BaseItemMapFeature(ItemType::PowerUpRank) {}
};

// Spins on the two wheels: "low" and "high".
class WheelFeature final : public BaseItemMapFeature {
public:
    WheelFeature() : BaseItemMapFeature(ItemType::Wheel) {}

    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const pellavo::Item& item) override;
};

class AvatarPictureFeature final : public BaseItemMapFeature {
public:
    AvatarPictureFeature() : BaseItemMapFeature(ItemType::ProfilePicture) {}

    bool IsPicturePresent(const std::string& pictureId) const { return Inventory().Contains(pictureId); }

private:
    bool ShowsRows() const override { return false; }
};

}  // namespace Engine
