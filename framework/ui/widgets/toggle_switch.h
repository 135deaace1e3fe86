#pragma once

#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"

namespace Foundation {

// An on/off switch made of two buttons, only one of which is visible.
class ToggleSwitch final : public BaseView<> {
public:
    // Raised whenever a state is set, even if it hasn't changed. Not raised after SetFireEvents(false).
    stage::Event<bool> OnValueChanged;

    bool IsOn() const { return _isOn; }
    void SetOn(bool isOn);
    void SetFireEvents(bool fireEvents) { _fireEvents = fireEvents; }
    void SetToggleText(const std::string& text);

    void OnEnable() override;
    void OnDisable() override { _clicks.End(); }

private:
    void Show();

    stage::Ref<ExtendedButton> _isOnGO;
    stage::Ref<ExtendedButton> _isOffGO;
    bool _isOn = false;
    std::string _toggleText;
    bool _fireEvents = true;
    stage::Subscriptions _clicks;

    STAGE_DESCRIBE(ToggleSwitch, (BaseView<>), SetOn, _isOnGO, _isOffGO, _isOn, _toggleText, _fireEvents)
};

}  // namespace Foundation
