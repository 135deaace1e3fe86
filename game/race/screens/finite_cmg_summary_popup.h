// Shows the bonus for lighting all lamps of the pier.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace pellavo {
class Items;
}

namespace Engine {

class FiniteCmgSummaryPopupView;
class PendingReward;

struct FiniteCmgSummary {
    std::string AssetName = "LanternPier";
    std::shared_ptr<PendingReward> Reward;
    // The bonus in the catalogue. The popup shows it if the server's answer has no separate reward for the bonus.
    const pellavo::Items* Bonus = nullptr;
};

class FiniteCmgSummaryPopupController final
    : public BasePopupController<FiniteCmgSummaryPopupView, const FiniteCmgSummary> {
public:
    std::string DefaultAssetName() const override { return Data()->AssetName + "_FCMG_SummaryPopup"; }

private:
    void OnViewLoaded() override;
    // The back button and a press beside the popup also claim the bonus.
    void OnBackPressedInternal() override { Claim(); }
    void OnPressedBeside() override { Claim(); }
    void Claim();

    bool _isClaimed = false;
};

}  // namespace Engine
