// Asks for the player's address, or whether it still is his.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class EditProfileEmailPopup;
class VerifyEmailController;

class EditProfileEmailPopupController final : public BasePopupController<EditProfileEmailPopup> {
public:
    bool EmailVerifiedBefore = false;

private:
    void OnViewLoaded() override;
    void OnSet();

    std::shared_ptr<VerifyEmailController> _verifyEmailController;
};

}  // namespace Engine
