/*
 * Declares the controller of the settings popup. SettingsView is only declared ahead, so code that
 * opens the popup doesn't depend on its controls.
 */
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class SettingsView;

class SettingsPopupController final : public BasePopupController<SettingsView> {
public:
    std::string DefaultAssetName() const override { return "SettingsMenu"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void ShowSound();
    void ShowGame();
    void ShowAccount();
    void ShowFullScreen();
};

}  // namespace Engine
