#pragma once

#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"

namespace Foundation {

// An on/off switch made of two buttons, of which one is seen.
class ToggleSwitch final : public BaseView<> {
public:
    // Whenever a state is set, also the one that was there.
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
