// Shows the prize of a spin. It counts up from the amount on the slice to the amount with all bonuses, and then flies
// to its counter.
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
    // The prize as the slice shows it, without bonuses.
    pellavo::Items Prize;
    DailyClaimState State = DailyClaimState::DailySpin;
    // Called when the player has the prize.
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
    void NotifyClaimed();

    bool _isClaimed = false;
};

}  // namespace Engine
