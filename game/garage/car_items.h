// Cars, and what is mounted on them.
#pragma once

#include <optional>

#include "game/catalogue/car_avatar_cosmetics.h"
#include "game/inventory/item_feature.h"

namespace Engine {

class CarAvatarItemConfig final : public ItemConfig {
public:
    // The badge of each rarity, from common on, in the sheet of all icons.
    std::vector<std::string> RarityBadges;

    STAGE_DESCRIBE(CarAvatarItemConfig, (ItemConfig), RarityBadges)
};

// In large rows stands the car itself, elsewhere a picture.
class CarRowFeature : public BaseItemMapFeature {
public:
    using BaseItemMapFeature::BaseItemMapFeature;

    void Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) override;
    // There is one of each.
    std::string TextFormat(const ItemLayoutConfig&, std::int64_t) const override { return {}; }

protected:
    // Nothing when the catalogue does not know it.
    virtual std::optional<CarAvatarCosmetics> CarOf(const pellavo::Item& item) const = 0;

private:
    void DisplayCar(const pellavo::Item& item, const RowSlot& slot, const ResultCallback& onComplete);
};

class CarAvatarItemFeature final : public CarRowFeature {
public:
    CarAvatarItemFeature() : CarRowFeature(ItemType::CarAvatar) {}

    // How rare it is. In large rows the car's picture: that is what flies.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::optional<CarAvatarCosmetics> CarOf(const pellavo::Item& item) const override;
};

class CarAddonFeature final : public CarRowFeature {
public:
    CarAddonFeature() : CarRowFeature(ItemType::CarAddon) {}

    // A paint is shown on its car.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    bool FliesOwnIcon() const override { return true; }
    // The first one that it is made for, as it comes. What fits every car is shown on the player's own.
    std::optional<CarAvatarCosmetics> CarOf(const pellavo::Item& item) const override;
};

}  // namespace Engine
