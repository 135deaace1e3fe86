// A place for a stamp, on the stamp card or the change jar. Its template is "offers/StampPlace".
#pragma once

#include <string>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/text.h"

namespace Engine {

class StampView final : public BaseView<> {
public:
    bool IsOn() const { return _isOn; }
    // Drops the stamp into place.
    void SwitchOn(Callback onComplete) {
        _isOn = true;
        _on->Show();
        In(std::move(onComplete));
    }
    void SetOn(bool isOn) {
        _isOn = isOn;
        _on->SetActive(isOn);
    }
    // Sets the number that is visible until the place gets its stamp.
    void SetNumber(int number) { _number->SetText(std::to_string(number)); }

private:
    stage::Ref<stage::Object> _on;
    stage::Ref<stage::Text> _number;
    bool _isOn = false;
    STAGE_DESCRIBE(StampView, (BaseView<>), _on, _number)
};

}  // namespace Engine
