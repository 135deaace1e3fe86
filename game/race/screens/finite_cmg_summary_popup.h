// The end of the pier: what the lighthouse keeps for whoever has lit all lamps.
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
    // Shown where the answer has no bundle of its own for it.
    const pellavo::Items* Bonus = nullptr;
};

class FiniteCmgSummaryPopupController final
    : public BasePopupController<FiniteCmgSummaryPopupView, const FiniteCmgSummary> {
public:
    std::string DefaultAssetName() const override { return Data()->AssetName + "_FCMG_SummaryPopup"; }

private:
    void OnViewLoaded() override;
    // However he leaves it, the prize flies.
    void OnBackPressedInternal() override { Claim(); }
    void OnPressedBeside() override { Claim(); }
    void Claim();

    bool _isClaimed = false;
};

}  // namespace Engine
