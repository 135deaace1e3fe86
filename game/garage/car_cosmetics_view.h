#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/garage/addon_lists.h"
#include "game/garage/rarity_view.h"
#include "game/inventory/rows/package_view.h"

namespace pellavo {
class Items;
}

namespace Engine {

struct GameContentCarAddon;

// Shows whether the player has any part for a slot of the car.
class MyCarAddonMarkerView final : public BaseView<> {
public:
    void SetOnOff(bool isOn);

private:
    stage::Ref<stage::Object> _onState, _offState;
    STAGE_DESCRIBE(MyCarAddonMarkerView, (BaseView<>), _onState, _offState)
};

// A part of a car that can be chosen: its icon, its state and its price. The template is "garage/screens/PartButton".
class CarAddonButtonView final : public BaseView<> {
public:
    void Show(const GameContentCarAddon& addon);
    void SetState(bool isChosen, bool isWorn, const pellavo::Items* price, bool isLocked);

    stage::Ref<ExtendedButton> _button;
    stage::Ref<MyCarAddonMarkerView> _marker;

private:
    stage::Ref<stage::Image> _icon;
    // The members from here to `_price` may be null.
    stage::Ref<stage::Text> _name;
    stage::Ref<stage::Object> _chosen, _worn, _priceTag, _lock;
    stage::Ref<PackageView> _price;
    // What the button shows at the moment.
    const pellavo::Items* _shownPrice = nullptr;
    std::string _shownIcon;

    STAGE_DESCRIBE(
        CarAddonButtonView, (BaseView<>), _button, _marker, _icon, _name, _chosen, _worn, _priceTag, _lock, _price)
};

// The parts for one slot of the car.
class CarAddonSlotView final : public BaseView<> {
public:
    stage::Ref<stage::Text> _title;
    stage::Ref<CarAddonButtonView> _part;
    // Takes off the current part. Only effects have this button: all other parts are taken off by pressing them again.
    stage::Ref<CarAddonButtonView> _remove;
    STAGE_DESCRIBE(CarAddonSlotView, (BaseView<>), _title, _part, _remove)
};

class CarCosmeticsView final : public BaseView<> {
public:
    stage::Ref<stage::RectTransform> _carContainer;
    stage::Ref<stage::Text> _title;
    stage::Ref<CarRarityView> _rarity;
    // Two buttons that are copied: the first for each paint, the second for each slot that has parts.
    stage::Ref<CarAddonButtonView> _skin, _switchButton;
    // Copied for each slot. Null in views that only offer paints.
    stage::Ref<CarAddonSlotView> _slot;
    // Visible if the player has no part for any slot of this car.
    stage::Ref<stage::Object> _noAddonsNotice;
    stage::Ref<FloatingAddonSelectorView> _selector;
    // Seconds.
    float _rollTime = 0.5f;

    STAGE_DESCRIBE(CarCosmeticsView, (BaseView<>), _carContainer, _title, _rarity, _skin, _switchButton, _slot,
        _noAddonsNotice, _selector, _rollTime)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::CarCosmeticsView);

}  // namespace stage
