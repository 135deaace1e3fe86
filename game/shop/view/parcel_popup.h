// What was bought has come: the Messenger hands it over, with the points and stamps that the purchase was worth.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace stage {
class Sprite;
}

namespace Engine {

class PendingReward;
class ShopPurchaseConfirmPopupView;

struct Parcel {
    std::shared_ptr<PendingReward> Reward;
    // Lies with it. Without a reward there is none.
    std::shared_ptr<PendingReward> Extra;
    // In place of the parcel's own picture.
    std::shared_ptr<const stage::Sprite> CenterImage;
    int Lsp = 0;
    int Stamps = 0;
    // Once, when the player has it, however the popup ended.
    std::function<void()> OnClaimed;
};

class ShopPurchaseConsumePopupController final : public BasePopupController<ShopPurchaseConfirmPopupView, Parcel> {
public:
    std::string DefaultAssetName() const override { return "ShopPurchaseConfirmPopup"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override { Finish(); }
    // Not while it is still on its way in.
    void OnBackPressedInternal() override {
        if (State() == PopupState::Shown) TryClaim();
    }

    void ShowExtras();
    void TryClaim();
    void Finish();

    bool _isClaiming = false;
};

}  // namespace Engine
