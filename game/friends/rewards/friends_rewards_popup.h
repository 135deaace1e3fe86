// What invited friends bring: how far each guest is, and the front row where they sit.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"

namespace Engine {

class FriendsRewardPopupView;

class FriendsRewardPopupController final
    : public BaseTabViewController<FriendsRewardPopupView, NoModel, BasePopupController<FriendsRewardPopupView>> {
public:
    std::string DefaultAssetName() const override { return "FriendsRewardsPopup"; }
    // Before it is shown.
    void Init(int initialTabIndex);

private:
    void OnViewLoaded() override;
    void UpdateCounters();
    void ShowInviteTooltip();
    void ShowKinTooltip();
};

}  // namespace Engine
