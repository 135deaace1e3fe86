// A popup that asks only for the player's birthday. It follows the popup for the e-mail address if `ShowBirthdayPopup`
// is set there.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class EditProfileBirthdayPopup;

class EditProfileBirthdayPopupController final : public BasePopupController<EditProfileBirthdayPopup> {
    void OnViewLoaded() override;
    void OnSet();
};

}  // namespace Engine
