// A popup that asks only for the player's birthday.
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
