// A popup that asks for the player's e-mail address, or whether it is still correct.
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
    // Whether to ask for the birthday once the address is verified. Only a showroom sets this, not the game.
    bool ShowBirthdayPopup = false;

private:
    void OnViewLoaded() override;
    void OnSet();
    void CompleteEmailUpdate();

    std::shared_ptr<VerifyEmailController> _verifyEmailController;
};

}  // namespace Engine
