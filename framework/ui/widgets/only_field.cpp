// The only field of a screen takes what is typed as soon as it is there, and Return presses its button. Where a
// keyboard would come onto the screen for it, it waits for a touch.
//
//     { "name": "Code", "template": "plain/InputField", "OnlyField": { "_button": "Verify" } }
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/system/device.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input_field.h"

namespace Foundation {

class OnlyField final : public stage::Component {
    void OnWake() override {
        _field = GetObject().Find<stage::InputField>();
        _submits = _field->OnSubmitted.Subscribe([this](const std::string&) {
            if (_button) _button->OnSubmit();
        });
    }
    void OnEnable() override { _isAwaited = !stage::Get<stage::Device>().HasScreenKeyboard(); }
    // A popup takes no input before it is open.
    void OnUpdate() override {
        if (!_isAwaited || !_field->CanBeUsed()) return;
        _isAwaited = false;
        _field->Focus();
    }

    stage::Ref<stage::InputField> _field;
    // Without one the screen itself answers Return.
    stage::Ref<stage::Button> _button;
    stage::Subscription _submits;
    bool _isAwaited = false;

    STAGE_DESCRIBE(OnlyField, (stage::Component), _button)
};
STAGE_REGISTER(OnlyField);

}  // namespace Foundation
