#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/garage/screens/addon_lists.h"
#include "game/garage/screens/rarity_view.h"
#include "game/inventory/rows/package_view.h"

namespace pellavo {
class Items;
}

namespace Engine {

struct GameContentCarAddon;

// Whether he could put something there now.
class MyCarAddonMarkerView final : public BaseView<> {
public:
    void SetOnOff(bool isOn);

private:
    stage::Ref<stage::Object> _onState, _offState;
    STAGE_DESCRIBE(MyCarAddonMarkerView, (BaseView<>), _onState, _offState)
};

// Something that a car can wear: what it looks like, and what it takes to have it. "garage/PartButton"
class CarAddonButtonView final : public BaseView<> {
public:
    void Show(const GameContentCarAddon& addon);
    void SetState(bool isChosen, bool isWorn, const pellavo::Items* price, bool isLocked);

    stage::Ref<ExtendedButton> _button;
    stage::Ref<MyCarAddonMarkerView> _marker;

private:
    stage::Ref<stage::Image> _icon;
    // Each may be missing.
    stage::Ref<stage::Text> _name;
    stage::Ref<stage::Object> _chosen, _worn, _priceTag, _lock;
    stage::Ref<PackageView> _price;
    // What the tag says already.
    const pellavo::Items* _shownPrice = nullptr;
    std::string _shownIcon;

    STAGE_DESCRIBE(
        CarAddonButtonView, (BaseView<>), _button, _marker, _icon, _name, _chosen, _worn, _priceTag, _lock, _price)
};

// All that goes to one place of the car.
class CarAddonSlotView final : public BaseView<> {
public:
    stage::Ref<stage::Text> _title;
    stage::Ref<CarAddonButtonView> _part;
    // Takes off what is there. Only effects have it: all else comes off with the press that would put it on.
    stage::Ref<CarAddonButtonView> _remove;
    STAGE_DESCRIBE(CarAddonSlotView, (BaseView<>), _title, _part, _remove)
};

class CarCosmeticsView final : public BaseView<> {
public:
    stage::Ref<stage::RectTransform> _carContainer;
    stage::Ref<stage::Text> _title;
    stage::Ref<CarRarityView> _rarity;
    // Copied for each.
    stage::Ref<CarAddonButtonView> _skin, _switchButton;
    // Missing where there are only paints.
    stage::Ref<CarAddonSlotView> _slot;
    // No place of this car has anything for him.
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
