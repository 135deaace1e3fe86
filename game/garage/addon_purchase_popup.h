// Lists the prices of the parts that the player has tried on. The player can remove parts from the list before buying.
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
    // `onPurchaseRequest` is called with the remaining parts when the player wants to buy them, and can afford it.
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
