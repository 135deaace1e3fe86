// Cars, and what is mounted on them.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

class CarAvatarItemConfig final : public ItemConfig {
public:
    // Places where cars have no effects.
    bool IsEffectsDisabledInLocation(const std::string&) const { return false; }
    BOOST_DESCRIBE_CLASS(CarAvatarItemConfig, (ItemConfig), (), (), ())
};

class CarAvatarItemFeature final : public BaseItemMapFeature {
public:
    CarAvatarItemFeature() : BaseItemMapFeature(ItemType::CarAvatar) {}
};

class CarAddonFeature final : public BaseItemMapFeature {
public:
    CarAddonFeature() : BaseItemMapFeature(ItemType::CarAddon) {}
};

}  // namespace Engine
