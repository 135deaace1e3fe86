// Cars, and what is mounted on them.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class CarAvatarItemConfig final : public ItemConfig {
public:
    // The badge of each rarity, from common on, in the sheet of all icons.
    std::vector<std::string> RarityBadges;

    STAGE_DESCRIBE(CarAvatarItemConfig, (ItemConfig), RarityBadges)
};

class CarAvatarItemFeature final : public BaseItemMapFeature {
public:
    CarAvatarItemFeature() : BaseItemMapFeature(ItemType::CarAvatar) {}

    // The car itself where rows are large, and elsewhere how rare it is.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;
    // There is one of each.
    std::string TextFormat(const ItemLayoutConfig&, std::int64_t) const override { return {}; }
};

class CarAddonFeature final : public BaseItemMapFeature {
public:
    CarAddonFeature() : BaseItemMapFeature(ItemType::CarAddon) {}

    // A paint is shown on its car.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;
    std::string TextFormat(const ItemLayoutConfig&, std::int64_t) const override { return {}; }
};

}  // namespace Engine
