// Asks for the player's address, or whether it still is his.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "game/offers/bulletin_popup.h"

namespace Engine {

class EditProfileEmailPopup;
class VerifyEmailController;

class EditProfileEmailPopupController final : public BulletinPopupController<EditProfileEmailPopup> {
public:
    bool EmailVerifiedBefore = false;
    // Asks for his birthday, too, once the address is his.
    bool ShowBirthdayPopup = false;

private:
    void OnViewLoaded() override;
    void OnSet();
    void CompleteEmailUpdate();

    std::shared_ptr<VerifyEmailController> _verifyEmailController;
};

}  // namespace Engine
