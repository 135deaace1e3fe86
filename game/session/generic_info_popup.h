// One popup for whatever needs only words and a button. Its template says the rest.
//
//     auto popup = Create<GenericInfoPopupController>();
//     popup->Init("GarageInfoPopup");
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class GenericInfoPopupView;

class GenericInfoPopupController final : public BasePopupController<GenericInfoPopupView> {
public:
    void Init(std::string viewAssetName) { SetConfigAssetName(std::move(viewAssetName)); }
    // For templates that leave these to their caller.
    void SetupFailedPopup(std::string title, std::string message, std::string buttonText, bool showOptionalButton);

private:
    void OnViewLoaded() override;

    std::string _title, _message, _buttonText;
    bool _showOptionalButton = false;
};

}  // namespace Engine
