// A car that can be looked at and dressed: on its turntable, and beside it whatever it may wear. Part of the garage,
// and of the popups that show a single car.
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
    // He has tried something on, or looks at another car.
    stage::Event<> OnCosmeticsChanged;

    // In a preview there are only paints, and nothing has a price. `onShown` runs once, when the car stands there.
    void Init(CarCosmeticsView& view, const CarAvatarCosmetics& car, bool isPreview = false,
        std::function<void()> onShown = {});

    // Another car rolls in. The one that stands there already keeps what is tried on.
    void LoadCar(const CarAvatarCosmetics& car);
    // Nothing takes off what the slot has. The car always has some paint.
    void SelectAddon(const std::string& slotId, const GameContentCarAddon* addon);
    // He drives it like this now.
    void UpdateEquippedCosmetics(const CarAvatarCosmetics& car);
    // What he has may have changed.
    void Refresh();
    // Places of the car that are empty are marked, and offer what fits there.
    void EnableAddonMarkers(bool isEnabled);

    // As it is tried on, and as it was before.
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
    // The next part of the slot, and after the last one none.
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
    // Takes the effect off.
    stage::Ref<CarAddonButtonView> _noEffect;
    // The round buttons beside the car, each with its slot.
    std::vector<std::pair<const CarAvatarSlot*, stage::Ref<CarAddonButtonView>>> _switches;
    // End with the buttons.
    stage::Subscriptions _clicks;
    bool _hasMarkers = false;
    // Of the car that stands here.
    stage::Subscriptions _markers;
    stage::Ref<FloatingAddonSelectorView> _selector;
};

}  // namespace Engine
