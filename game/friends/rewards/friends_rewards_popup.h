// The popup about invited friends. One tab shows their progress, the other shows the front row, where each friend has a
// seat. The player can claim rewards on both tabs.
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
