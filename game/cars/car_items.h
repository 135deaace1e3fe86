// Cars and their parts, as items that the player owns.
#pragma once

#include <optional>

#include "game/catalogue/car_avatar_cosmetics.h"
#include "game/inventory/item_feature.h"

namespace Engine {

class CarAvatarItemConfig final : public ItemConfig {
public:
    // The name of the badge icon for each rarity, beginning with common.
    std::vector<std::string> RarityBadges;

    STAGE_DESCRIBE(CarAvatarItemConfig, (ItemConfig), RarityBadges)
};

// Shows the car itself in rows of the style Big, and an icon in all others.
class CarRowFeature : public BaseItemMapFeature {
public:
    using BaseItemMapFeature::BaseItemMapFeature;

    void Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) override;
    // Shows no amount, since there is only one of each.
    std::string TextFormat(const ItemLayoutConfig&, std::int64_t) const override { return {}; }

protected:
    // Returns nullopt if the catalogue doesn't know the item.
    virtual std::optional<CarAvatarCosmetics> CarOf(const pellavo::Item& item) const = 0;

private:
    void DisplayCar(const pellavo::Item& item, const RowSlot& slot, const ResultCallback& onComplete);
};

class CarAvatarItemFeature final : public CarRowFeature {
public:
    CarAvatarItemFeature() : CarRowFeature(ItemType::CarAvatar) {}

    // Loads the badge of the car's rarity. For the style Big, loads the car's icon: the row shows the car itself, and
    // the icon is what flies out of the row.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    std::optional<CarAvatarCosmetics> CarOf(const pellavo::Item& item) const override;
};

class CarAddonFeature final : public CarRowFeature {
public:
    CarAddonFeature() : CarRowFeature(ItemType::CarAddon) {}

    // Loads the icon of the part. The icon of a paint shows its car.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    bool FliesOwnIcon() const override { return true; }
    // Returns the first car that the part is made for, with the part on it. A part for all cars is shown on the
    // player's own car.
    std::optional<CarAvatarCosmetics> CarOf(const pellavo::Item& item) const override;
};

}  // namespace Engine
