// A short form with only the name, gender and country. Nothing in the game opens it, only a showroom.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class EditProfileMainDataPopup;

class EditProfileMainDataPopupController final : public BasePopupController<EditProfileMainDataPopup> {
    void OnViewLoaded() override;
    void OnSet();

    int _countryId = 0;
    bool _isNameRefused = false;
};

}  // namespace Engine
