// For a player who wants into a room that this version of the game does not know yet.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class UpdateRequiredPopupView;

class UpdateRequiredPopupController final : public BasePopupController<UpdateRequiredPopupView> {
public:
    std::string DefaultAssetName() const override { return "UpdateRequiredPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
