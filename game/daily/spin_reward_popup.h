// What a wheel has won: it counts up from what the slice said to what the hall makes of it, and flies to its counter.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/daily/daily_claim_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

class DailySpinRewardPopupView;

struct SpinReward {
    SpinResponse Spin;
    // As the slice shows it.
    pellavo::Items Prize;
    DailyClaimState State = DailyClaimState::DailySpin;
    // When the player has it.
    std::function<void()> OnClaim;
};

class DailySpinRewardPopupController final : public BasePopupController<DailySpinRewardPopupView, const SpinReward> {
public:
    std::string DefaultAssetName() const override { return "DailySpinRewardPopup"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void CountUp();
    void ShowBonuses();
    void Collect();
    void TellClaimed();

    bool _isClaimed = false;
};

}  // namespace Engine
