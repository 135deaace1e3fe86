// The form for writing to support, and the popup that thanks the player for the message.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class ContactConfirmPopup;
class ContactUsView;

class ContactUsPopupController final : public BasePopupController<ContactUsView> {
    std::string DefaultAssetName() const override { return "ContactUsPopup"; }
    void OnViewLoaded() override;
    void Submit();
};

class ContactConfirmPopupController final : public BasePopupController<ContactConfirmPopup> {
    std::string DefaultAssetName() const override { return "ConfirmationPopup"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
