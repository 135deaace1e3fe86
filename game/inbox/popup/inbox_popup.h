// The letter box, open: mail, and presents for friends.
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

    // Until both halves of the button are there.
    stage::Subscription _kinInitialized, _invitationsInitialized;
};

}  // namespace Engine
