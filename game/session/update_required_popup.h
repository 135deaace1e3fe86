// Shown when a player tries to enter a room that needs a newer version of the game.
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
