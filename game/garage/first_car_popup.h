// Shows new players their first car.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class FirstCarPopupView;

class FirstCarPopupController final : public BasePopupController<FirstCarPopupView> {
    std::string DefaultAssetName() const override { return "TutorialFirstCarPopup"; }
    void OnViewLoaded() override;
};

}  // namespace Engine
