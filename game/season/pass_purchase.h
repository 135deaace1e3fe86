// The popups that sell passes, and those that show a purchased pass and the gifts that come with it.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class HighwayPassPurchasePopupView;
class HighwayPassSeasonConfig;
class HwpPurchaseConfirmationPopupView;
class HwpPurchaseGiftPopupView;
class PendingReward;
class PurchaseResult;
enum class HWPDLRewardLayer;

class HighwayPassPurchasePopupController final : public BasePopupController<HighwayPassPurchasePopupView> {
public:
    std::string DefaultAssetName() const override { return "HighwayPassPurchasePopup"; }

private:
    void OnViewLoaded() override;
    void ShowOffers();
    void OnPurchased(PurchaseResult& result, HWPDLRewardLayer lane);
};

// A pass that the player has just bought. Several popups show it one after the other. The player gets it when the last
// of them closes, at the latest.
struct PurchasedPass {
    std::shared_ptr<PendingReward> Reward;
    std::shared_ptr<const HighwayPassSeasonConfig> Configuration;
    HWPDLRewardLayer Lane{};
};

class HwpPurchaseConfirmationPopupController final
    : public BasePopupController<HwpPurchaseConfirmationPopupView, const PurchasedPass> {
public:
    std::string DefaultAssetName() const override { return "HwpPurchaseConfirmationPopup"; }

private:
    void OnViewLoaded() override;
    void Confirm();
};

class HwpPurchaseGiftPopupController final : public BasePopupController<HwpPurchaseGiftPopupView, const PurchasedPass> {
public:
    std::string DefaultAssetName() const override { return "HwpPurchaseGiftPopup"; }

private:
    void OnViewLoaded() override;
    // Shows the gifts one after the other.
    void Unpack();
    // The back button claims the gifts, since the popup can't be closed without that.
    void OnBackPressedInternal() override;
};

}  // namespace Engine
