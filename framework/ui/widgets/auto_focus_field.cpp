// Selects the only input field of a screen as soon as the screen is open, and lets Return press the button. On a device
// with an on-screen keyboard, it waits for a touch instead, so that the keyboard doesn't open by itself.
//
//     { "name": "Code", "template": "plain/InputField", "AutoFocusField": { "_button": "Verify" } }
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/system/device.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input_field.h"

namespace Foundation {

class AutoFocusField final : public stage::Component {
    void OnWake() override {
        _field = GetObject().Find<stage::InputField>();
        _submits = _field->OnSubmitted.Subscribe([this](const std::string&) {
            if (_button) _button->OnSubmit();
        });
    }
    void OnEnable() override { _isAwaited = !stage::Get<stage::Device>().HasScreenKeyboard(); }
    // Wait until the field can be used: a popup takes no input before it is open.
    void OnUpdate() override {
        if (!_isAwaited || !_field->CanBeUsed()) return;
        _isAwaited = false;
        _field->Focus();
    }

    stage::Ref<stage::InputField> _field;
    // Null if the screen itself reacts to Return.
    stage::Ref<stage::Button> _button;
    stage::Subscription _submits;
    bool _isAwaited = false;

    STAGE_DESCRIBE(AutoFocusField, (stage::Component), _button)
};
STAGE_REGISTER(AutoFocusField);

}  // namespace Foundation
