/*
 * Fills a simple text popup whose layout comes from a template chosen at run time.
 * SetupFailedPopup only stores the texts, and OnViewLoaded copies them to the view, so the texts
 * must be set before the view loads.
 */
#include "game/session/generic_info_popup.h"

#include "framework/ui/shown.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class GenericInfoPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _closeButton, _bgCloseButton, _optionalButton;
    stage::Ref<stage::Text> _tittle, _description, _buttonText, _optionalButtonText;
    STAGE_DESCRIBE(GenericInfoPopupView, (BasePopupView<>), _closeButton, _bgCloseButton, _optionalButton, _tittle,
        _description, _buttonText, _optionalButtonText)
};
REGISTER_SCREEN(GenericInfoPopupView, GenericInfoPopupController);

void GenericInfoPopupController::SetupFailedPopup(
    std::string title, std::string message, std::string buttonText, bool showOptionalButton) {
    _title = std::move(title);
    _message = std::move(message);
    _buttonText = std::move(buttonText);
    _showOptionalButton = showOptionalButton;
}

void GenericInfoPopupController::OnViewLoaded() {
    // A template may lack either close button, so each is tested before use.
    for (const auto& button : {View()->_closeButton, View()->_bgCloseButton})
        if (button) Keep(button->OnClick.Subscribe([this] { View()->Close(); }));
    // If SetupFailedPopup was not called, the stored texts are empty and would replace the
    // template's own words. A template with fixed words must therefore leave these references
    // unset.
    if (View()->_tittle) View()->_tittle->SetText(_title);
    if (View()->_description) View()->_description->SetText(_message);
    if (View()->_buttonText) View()->_buttonText->SetText(_buttonText);
    // Hidden unless SetupFailedPopup asked for it.
    SetShown(View()->_optionalButton, _showOptionalButton);
}

}  // namespace Engine
