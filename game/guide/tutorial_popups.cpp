#include "game/guide/tutorial_popups.h"

#include "framework/ui/popups/popup_view.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/car.h"
#include "game/garage/car_avatar.h"
#include "game/garage/garage_feature.h"
#include "game/inventory/rows/package_view.h"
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

class TutorialCompletePopup final : public BasePopupView<PendingReward> {
public:
    stage::Ref<PackageView> items;
    stage::Ref<stage::Button> claimButton;
    STAGE_DESCRIBE(TutorialCompletePopup, (BasePopupView<PendingReward>), items, claimButton)
};

REGISTER_SCREEN(FirstCarPopupView, FirstCarPopupController);
REGISTER_SCREEN(TutorialCompletePopup, TutorialCompletePopupController);

void FirstCarPopupController::OnViewLoaded() {
    Keep(View()->_okButton->OnClick.Subscribe([this] { View()->Close(); }));
    const auto car = GetFeature<GarageFeature>()->GetCurrentCarCosmetics();
    if (!car) return;
    View()->_carName->SetText(car->Avatar->Name);
    Create<CarAvatarController>()->Init(car, View()->_carContainer);
}

void TutorialCompletePopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    if (Data()) Data()->ShowIn(*View()->items);
    Keep(View()->claimButton->OnClick.Subscribe([this] {
        GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
        if (!Data()) return View()->Close();
        Data()->Collect(*this, [this] { View()->Close(); });
    }));
}

}  // namespace Engine
