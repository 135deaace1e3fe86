// The popup that hands over a purchase: the Messenger brings it as a parcel. It also shows the loyalty points and
// stamps that the purchase has earned.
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
    // More items for the same parcel. Only shown if there is a Reward.
    std::shared_ptr<PendingReward> Extra;
    // The image that replaces the image of the parcel. Null to show the parcel.
    std::shared_ptr<const stage::Sprite> CenterImage;
    // Loyalty status points.
    int Lsp = 0;
    int Stamps = 0;
    // Called once, when the player has received the items, however the popup was closed.
    std::function<void()> OnClaimed;
};

class ShopPurchaseConsumePopupController final : public BasePopupController<ShopPurchaseConfirmPopupView, Parcel> {
public:
    std::string DefaultAssetName() const override { return "ShopPurchaseConfirmPopup"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override { Finish(); }
    // The back button claims the parcel. It does nothing while the popup is still appearing.
    void OnBackPressedInternal() override {
        if (State() == PopupState::Shown) TryClaim();
    }

    void ShowExtras();
    void TryClaim();
    void Finish();

    bool _isClaiming = false;
};

}  // namespace Engine
