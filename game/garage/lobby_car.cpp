// The lobby's button with the player's own car. It opens the garage. New cars and parts fly to it.
#include "framework/core/action_service.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/flights/currency_targets.h"

namespace Engine {

// Draws the player's car inside a lobby button and keeps the picture up to date. The controller
// makes the picture when the view has loaded, and makes a new one whenever GarageFeature raises
// OnCosmeticsUpdated. The same loading step connects the click to the garage popup, offers the
// button as a landing place for flying rewards, and asks for the tooltip.
class MyCarAvatarSubviewView final : public SubView<> {
public:
    stage::Ref<stage::RectTransform> _carContainer;
    stage::Ref<ExtendedButton> _button;
    STAGE_DESCRIBE(MyCarAvatarSubviewView, (SubView<>), _carContainer, _button)
};

class MyCarAvatarSubviewController final : public BaseViewController<MyCarAvatarSubviewView> {
    void OnViewLoaded() override {
        const auto garage = GetFeature<GarageFeature>();
        const auto view = View();
        Keep(garage->OnCosmeticsUpdated.Subscribe([this] { ShowCar(); }));
        // The lock is read here at loading, and not again when the tutorial moves on.
        view->_button->SetInteractable(!GetFeature<TutorialFeature>()->IsTutorialUILock());
        Keep(view->_button->OnClick.Subscribe([garage] { garage->ShowGaragePopup(); }));
        const auto flights = GetFeature<CurrencyAnimationEffectFeature>();
        // Cars and parts share one target, so both land on the picture of the car.
        for (const ItemType type : {ItemType::CarAvatar, ItemType::CarAddon})
            Keep(flights->RegisterCurrencyTarget(
                type, {.TargetTransform = view->_carContainer, .ViewTransform = view->GetRect()}));
        GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "garage_lobby",
                                                      .UseArrow = true,
                                                      .HighlightedElements = {view->GetRect()},
                                                      .DisplayOnPopup = false,
                                                      .StateRestriction = true},
            garage->CanShowGarageLobbyTooltip());
        ShowCar();
    }

    void ShowCar() {
        // The old picture has to go first, or two cars would stand in the container. On the first
        // call there is none.
        if (_car) _car->Dispose();
        _car = Create<CarAvatarController>();
        // The empty first argument names no car, whereas the list in my_cars_tab.cpp passes the
        // cosmetics to show.
        _car->Init({}, View()->_carContainer, {.Location = CarAvatarLocation::Small});
    }

    std::shared_ptr<CarAvatarController> _car;
};
REGISTER_SCREEN(MyCarAvatarSubviewView, MyCarAvatarSubviewController);

}  // namespace Engine
