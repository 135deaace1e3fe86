// A popup for anything that needs only text and a button. Init chooses its template:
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
    // Sets the texts, for templates that don't contain them.
    void SetupFailedPopup(std::string title, std::string message, std::string buttonText, bool showOptionalButton);

private:
    void OnViewLoaded() override;

    std::string _title, _message, _buttonText;
    bool _showOptionalButton = false;
};

}  // namespace Engine
