/*
 * Shows the gift in a popup whose claim button collects it.
 */
#include "game/guide/tutorial_popups.h"

#include "framework/ui/popups/popup_view.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/rows/package_view.h"
#include "stage/widgets/button.h"

namespace Engine {

class TutorialCompletePopup final : public BasePopupView<PendingReward> {
public:
    stage::Ref<PackageView> items;
    stage::Ref<stage::Button> claimButton;
    STAGE_DESCRIBE(TutorialCompletePopup, (BasePopupView<PendingReward>), items, claimButton)
};

REGISTER_SCREEN(TutorialCompletePopup, TutorialCompletePopupController);

void TutorialCompletePopupController::OnViewLoaded() {
    GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    if (Data()) Data()->ShowIn(*View()->items);
    Keep(View()->claimButton->OnClick.Subscribe([this] {
        GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
        // Without a gift, there is nothing to collect, and the press just closes the popup.
        // Otherwise closing is left to the callback passed to Collect, so that the view isn't
        // closed before Collect asks for it.
        if (!Data()) return View()->Close();
        Data()->Collect(*this, [this] { View()->Close(); });
    }));
}

}  // namespace Engine
