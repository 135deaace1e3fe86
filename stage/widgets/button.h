#pragma once

#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/widgets/selectable.h"

namespace stage {

class Button : public Selectable, public PointerClickHandler {
public:
    // Raised when the button is pressed. Clearing this event doesn't remove the calls that the template has wired.
    Event<> OnClick;

    void OnPointerClick(const PointerEvent& event) override;
    double PauseBeforePress() const override;
    void OnSubmit() override;

protected:
    bool LooksUsable() const override;

private:
    void Press();

    WiredEvent<> _onClick;
    bool _needsPauseBeforePress = false;
    // Whether the button is in a list, and pressing it removes its row. The button of the next row then moves to the
    // same place. The player expects that, so PauseBeforePress is shorter than for other buttons.
    bool _isOneOfMany = false;

    STAGE_DESCRIBE(Button, (Selectable), _onClick, _needsPauseBeforePress, _isOneOfMany)
};

STAGE_COMPILED_ONCE(Button);

}  // namespace stage
