/*
 * Runs the garage popup: switches to the player's cars when a card in the shop asks for it, starts
 * the tooltips that guide new players, and holds back the end of loading until the shop's images
 * are there.
 */
#include "game/garage/garage_popup.h"

#include "game/cars/garage_feature.h"
#include "game/garage/car_shop_tab.h"
#include "game/guide/tooltip_feature.h"

namespace Engine {

class GaragePopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::RectTransform> MyRidesButton;
    STAGE_DESCRIBE(GaragePopupView, (BasePopupView<>), MyRidesButton)
};
REGISTER_SCREEN(GaragePopupView, GaragePopupController);

void GaragePopupController::OnViewLoaded() {
    const auto garage = GetFeature<GarageFeature>();
    const auto guides = GetFeature<TooltipFeature>();
    // Raised by a shop card whose car the player already has.
    Keep(garage->OnShowOwnedCar.Subscribe(
        [this](const CarShopPackModel&) { Select(static_cast<int>(GarageTab::MyCars)); }));
    Keep(garage->OnShowMyCarsTutorial.Subscribe([this, guides] {
        if (!guides->CheckShowTooltip("garage_mycars")) return;
        guides->ShowTooltip({.TooltipId = "garage_mycars_tab",
            .UseArrow = true,
            .Priority = 7,
            .HighlightedElements = {View()->MyRidesButton},
            .GhostGuide = true});
    }));
    // The shop tab checks this same tooltip id before it points at a car.
    if (garage->CanShowPurchaseTutorial()) guides->ShowTooltip({.TooltipId = "garage_carshop", .Priority = 10});
    BaseTabViewController::OnViewLoaded();
}

void GaragePopupController::OnPostLoadAssets(ResultCallback onComplete) {
    const auto shop = Container().GetChild<CarShopTabController>();
    if (!shop) return onComplete(Result<>::Failure("the garage popup's template has no CarShopTabView"));
    // An image that fails to load counts as done, so it doesn't make the popup fail.
    shop->WhenImagesLoaded([onComplete] { onComplete({}); });
}

// Tooltips may still highlight the tab button or a shop card, which belong to this popup.
void GaragePopupController::OnChildrenDisposed() { GetFeature<TooltipFeature>()->ForcefullyStop(); }

}  // namespace Engine
