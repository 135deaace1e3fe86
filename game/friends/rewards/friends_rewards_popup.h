// The popup about invited friends, with two tabs: their progress, and the front row, where each has a seat. Both earn
// the player rewards.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"

namespace Engine {

class FriendsRewardPopupView;

class FriendsRewardPopupController final
    : public BaseTabViewController<FriendsRewardPopupView, NoModel, BasePopupController<FriendsRewardPopupView>> {
public:
    std::string DefaultAssetName() const override { return "FriendsRewardsPopup"; }
    // Call this before the popup is shown.
    void Init(int initialTabIndex);

private:
    void OnViewLoaded() override;
    void UpdateCounters();
    void ShowInviteTooltip();
    void ShowKinTooltip();
};

}  // namespace Engine
