// The inbox: the player's letters, and gifts for friends.
#pragma once

#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"

namespace Engine {

class InboxPopupView;

class InboxPopupController final
    : public BaseTabViewController<InboxPopupView, NoModel, BasePopupController<InboxPopupView>> {
public:
    std::string DefaultAssetName() const override { return "InboxPopup"; }

private:
    void OnViewLoaded() override;
    void ShowKinTooltips();

    // Subscriptions that wait for the data of KinFeature and InviteFeature. After that, a tooltip points at the button
    // for invited friends.
    stage::Subscription _kinInitialized, _invitationsInitialized;
};

}  // namespace Engine
