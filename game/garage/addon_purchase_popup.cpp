/*
 * Shows the bill for parts that have been tried on, one row for each, with a total and a purchase
 * button. Removing a row also takes the part out of _addons, which is the list that is priced and
 * finally handed to the purchase callback. The price is calculated again after each removal, and
 * the popup closes when nothing is left.
 */
#include "game/garage/addon_purchase_popup.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/short_list.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/inventory/trade_feature.h"

namespace Engine {

class CarAddonListItemView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _removeBtn;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _name;
    stage::Ref<PackageView> AddonPrice;
    STAGE_DESCRIBE(CarAddonListItemView, (BaseView<>), _removeBtn, _icon, _name, AddonPrice)
};
STAGE_REGISTER(CarAddonListItemView);

class CarAddonPurchasePopupView final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _purchaseBtn;
    stage::Ref<stage::Text> _caption;
    stage::Ref<ShortList> _addons;
    stage::Ref<PackageView> PriceSum;
    STAGE_DESCRIBE(CarAddonPurchasePopupView, (BasePopupView<>), _purchaseBtn, _caption, _addons, PriceSum)
};
REGISTER_SCREEN(CarAddonPurchasePopupView, CarAddonPurchasePopupController);

void CarAddonPurchasePopupController::OnViewLoaded() {
    Keep(View()->_purchaseBtn->OnClick.Subscribe([this] { OnPurchaseClick(); }));
    View()->_addons->Show<CarAddonListItemView>(
        _addons, [this](CarAddonListItemView& row, const GameContentCarAddon* addon) {
            row.GetObject().SetName("Bill " + addon->Hri);
            row._removeBtn->GetObject().SetName("Without " + addon->Hri);
            row._name->SetText(addon->Name);
            GetAssetBundlesService()->LoadAsset<stage::Sprite>(addon->IconAssetName(), IntoImage(row._icon));
            // Each part in the list must have a shop pack, since its price is read without a
            // check.
            GetService<InventoryBingoService>()->Display(addon->ShopPack->PriceItems(), *row.AddonPrice);
            Keep(row._removeBtn->OnClick.Subscribe([this, &row, addon] {
                std::erase(_addons, addon);
                View()->_addons->Remove(row);
                // An empty list is never priced from here, because there is no caption for zero
                // parts.
                if (_addons.empty()) View()->Close();
                else CalculateTotalPrice();
            }));
        });
    CalculateTotalPrice();
}

void CarAddonPurchasePopupController::CalculateTotalPrice() {
    constexpr const char* Captions[] = {"Buy it", "Buy both", "Buy all three", "Buy all"};
    _price = GarageFeature::CalculateAddonsPrice(_addons);
    // Without a price the old caption and sum stay on the screen, but OnPurchaseClick does nothing
    // while _price is null.
    if (!_price) return;
    // One part gives index 0, "Buy it", and three give index 2. Five are cut to 4, which gives
    // index 3, "Buy all". An empty list would make the subtraction wrap round.
    View()->_caption->SetText(Captions[std::min(_addons.size(), std::size(Captions)) - 1]);
    GetService<InventoryBingoService>()->Display(*_price, *View()->PriceSum);
}

void CarAddonPurchasePopupController::OnPurchaseClick() {
    // When the player can't pay, the popup stays open with its list unchanged.
    if (!_price || !GetFeature<TradeFeature>()->CanPayOrShop(*_price)) return;
    // The list and the callback are copied first, because closing the popup may end this
    // controller and its members with it.
    const auto addons = _addons;
    const auto onPurchaseRequest = _onPurchaseRequest;
    View()->Close();
    onPurchaseRequest(addons);
}

}  // namespace Engine
