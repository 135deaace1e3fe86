/*
 * Connects the garage's popups to the features that need them: GarageFeature receives functions
 * that create them, and the tutorial's event opens the one for the first car.
 */
#include "game/garage/garage_screens.h"

#include "framework/ui/popups/popup_service.h"
#include "game/cars/garage_feature.h"
#include "game/garage/car_popups.h"
#include "game/garage/first_car_popup.h"
#include "game/garage/garage_popup.h"
#include "game/guide/tutorial_feature.h"

namespace Engine {

void GarageScreens::Initialize() {
    const auto garage = GetFeature<GarageFeature>();
    garage->MakeGaragePopup = [this] { return Create<GaragePopupController>(); };
    garage->MakeNewCarPopup = [this](const GameContentCarAvatar& car, std::function<void()> onCurtain) {
        auto popup = Create<CarPurchaseCompletePopupController>();
        // The popup is given its car before it is returned, so the caller only has to show it.
        popup->Init(car, std::move(onCurtain));
        return popup;
    };
    Keep(GetFeature<TutorialFeature>()->OnFirstCar.Subscribe(
        [this] { GetPopupService()->Show(Create<FirstCarPopupController>()); }));
}

}  // namespace Engine
