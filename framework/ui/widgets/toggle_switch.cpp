#include "framework/ui/widgets/toggle_switch.h"

namespace Foundation {

STAGE_REGISTER(ToggleSwitch);

void ToggleSwitch::OnEnable() {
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
    if (_isOnGO) _isOnGO->GetObject().SetActive(_isOn);
    if (_isOffGO) _isOffGO->GetObject().SetActive(!_isOn);
}

}  // namespace Foundation
