// Passes for sale; and what follows a purchase: the pass, and the presents that it brings along.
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

// The pass is his when nobody holds its reward any more, whichever popup he gets to see.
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
    // One present after the other comes out.
    void Unpack();
    // There is no way out but to take them.
    void OnBackPressedInternal() override;
};

}  // namespace Engine
