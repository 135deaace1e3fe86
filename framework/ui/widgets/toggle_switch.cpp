/*
 * Holds one on/off state and shows the button that matches it. A click on either button calls
 * SetOn with the opposite state, which updates the buttons before it raises the event.
 */
#include "framework/ui/widgets/toggle_switch.h"

#include "framework/ui/shown.h"

namespace Foundation {

STAGE_REGISTER(ToggleSwitch);

void ToggleSwitch::OnEnable() {
    // OnDisable ends these subscriptions, so enabling again doesn't double them.
    for (const auto& button : {_isOnGO, _isOffGO})
        if (button) _clicks += button->OnClick.Subscribe([this] { SetOn(!_isOn); });
    Show();
}

void ToggleSwitch::SetOn(bool isOn) {
    _isOn = isOn;
    Show();
    if (_fireEvents) OnValueChanged.Raise(isOn);
}

void ToggleSwitch::SetToggleText(const std::string& text) {
    _toggleText = text;
    for (const auto& button : {_isOnGO, _isOffGO})
        if (button) button->SetButtonText(text);
}

void ToggleSwitch::Show() {
    SetShown(_isOnGO, _isOn);
    SetShown(_isOffGO, !_isOn);
}

}  // namespace Foundation
