// A car that the player can look at and customize, with buttons for the parts that fit it. Used in the garage, and in
// the popups that show a single car.
//
//     _cosmetics = Create<CarCosmeticsController>();
//     _cosmetics->Init(*View()->_cosmetics, car);
//     Keep(_cosmetics->OnCosmeticsChanged.Subscribe([this] { ShowPrice(_cosmetics->CarCosmetics()); }));
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/catalogue/car_avatar_cosmetics.h"

namespace Engine {

class CarAddonButtonView;
class CarAddonSlotView;
class CarAvatarController;
class CarAvatarView;
class CarCosmeticsView;
class FloatingAddonSelectorView;
struct CarAvatarSlot;

class CarCosmeticsController final : public BaseViewController<CarCosmeticsView> {
public:
    // Raised when the player has tried something on, or looks at another car.
    stage::Event<> OnCosmeticsChanged;

    // A preview only offers paints, and shows no prices. `onShown` is called once, when the car is visible.
    void Init(CarCosmeticsView& view, const CarAvatarCosmetics& car, bool isPreview = false,
        std::function<void()> onShown = {});

    // Replaces the car with another one, which rolls in. Does nothing if the same car is already there, so that the car
    // keeps the parts that the player is trying on.
    void LoadCar(const CarAvatarCosmetics& car);
    // Puts a part on the car, or takes the slot's part off if `addon` is null. The paint can't be taken off, only
    // replaced.
    void SelectAddon(const std::string& slotId, const GameContentCarAddon* addon);
    // Shows `car`, which the player has just saved, and makes it the original.
    void UpdateEquippedCosmetics(const CarAvatarCosmetics& car);
    // Updates the buttons, since the player may have got new parts.
    void Refresh();
    // Marks the empty slots of the car. Pressing a marker offers the parts that fit there.
    void EnableAddonMarkers(bool isEnabled);

    // The car with the parts that the player is trying on, and the car as it was before.
    const CarAvatarCosmetics& CarCosmetics() const { return *_cosmetics; }
    const CarAvatarCosmetics& OriginalCarCosmetics() const { return *_original; }

private:
    struct Choice {
        std::string SlotId;
        const GameContentCarAddon* Addon;
        stage::Ref<CarAddonButtonView> Button;
    };

    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void RollIn();
    void ShowChoices();
    stage::Ref<CarAddonButtonView> AddChoice(
        const std::string& slotId, const GameContentCarAddon& addon, const CarAddonButtonView& original);
    CarAddonSlotView& AddSlot(const CarAvatarSlot& slot);
    void AddSwitch(const CarAvatarSlot& slot);
    void OnClick(const std::string& slotId, const GameContentCarAddon& addon);
    // Selects the next part of the slot, or none after the last one.
    void OnSwitch(const CarAvatarSlot& slot);
    void WatchMarkers(CarAvatarView& car);
    void OfferAddons(const std::string& slotId, const stage::RectTransform& marker);
    void CloseSelector();

    std::optional<CarAvatarCosmetics> _cosmetics, _original;
    bool _isPreview = false;
    std::function<void()> _onShown;
    std::shared_ptr<CarAvatarController> _car;
    stage::Ref<stage::Object> _carPlace;
    std::vector<Choice> _choices;
    std::vector<stage::Ref<CarAddonSlotView>> _slots;
    // The button that takes the effect off.
    stage::Ref<CarAddonButtonView> _noEffect;
    // The round buttons beside the car, each with its slot.
    std::vector<std::pair<const CarAvatarSlot*, stage::Ref<CarAddonButtonView>>> _switches;
    // Subscriptions to presses of the buttons for parts. Replaced when the buttons are replaced.
    stage::Subscriptions _clicks;
    bool _hasMarkers = false;
    // Subscriptions to presses of the markers on the current car.
    stage::Subscriptions _markers;
    stage::Ref<FloatingAddonSelectorView> _selector;
};

}  // namespace Engine
