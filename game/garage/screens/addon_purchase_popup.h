// The bill for what he has tried on: he may take things off it.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace pellavo {
class Items;
}

namespace Engine {

class CarAddonPurchasePopupView;
struct GameContentCarAddon;

class CarAddonPurchasePopupController final : public BasePopupController<CarAddonPurchasePopupView> {
public:
    using Addons = std::vector<const GameContentCarAddon*>;

    std::string DefaultAssetName() const override { return "CarAddonPurchasePopup"; }
    // The callback runs when he wants to pay, and can, with all that is left.
    void Init(Addons addons, std::function<void(const Addons&)> onPurchaseRequest) {
        _addons = std::move(addons);
        _onPurchaseRequest = std::move(onPurchaseRequest);
    }

private:
    void OnViewLoaded() override;
    void CalculateTotalPrice();
    void OnPurchaseClick();

    Addons _addons;
    std::function<void(const Addons&)> _onPurchaseRequest;
    std::shared_ptr<const pellavo::Items> _price;
};

}  // namespace Engine
