/*
 * Shows a popup with the name and the model of the player's current car, as GarageFeature chooses
 * it, and closes on OK.
 */
#include "game/garage/first_car_popup.h"

#include "framework/ui/popups/popup_view.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class FirstCarPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _okButton;
    stage::Ref<stage::Text> _carName;
    stage::Ref<stage::RectTransform> _carContainer;
    STAGE_DESCRIBE(FirstCarPopupView, (BasePopupView<>), _okButton, _carName, _carContainer)
};
REGISTER_SCREEN(FirstCarPopupView, FirstCarPopupController);

void FirstCarPopupController::OnViewLoaded() {
    // Comes before the check for a car, so the popup can be closed even when the catalogue is
    // empty and there is nothing to show.
    Keep(View()->_okButton->OnClick.Subscribe([this] { View()->Close(); }));
    const auto car = GetFeature<GarageFeature>()->GetCurrentCarCosmetics();
    if (!car) return;
    View()->_carName->SetText(car->Avatar->Name);
    Create<CarAvatarController>()->Init(car, View()->_carContainer);
}

}  // namespace Engine
