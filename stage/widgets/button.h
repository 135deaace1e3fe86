#pragma once

#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/widgets/selectable.h"

namespace stage {

class Button : public Selectable, public PointerClickHandler {
public:
    // Clear() removes all listeners; calls wired in the template stay.
    Event<> OnClick;

    void OnPointerClick(const PointerEvent& event) override;
    double WantedRest() const override;
    void OnSubmit() override;

protected:
    bool LooksUsable() const override;

private:
    void Press();

    WiredEvent<> _onClick;
    bool _wantsRestedFinger = false;
    // The next one comes to its place when it has been pressed, and he may go on with that.
    bool _isOneOfMany = false;

    STAGE_DESCRIBE(Button, (Selectable), _onClick, _wantsRestedFinger, _isOneOfMany)
};

STAGE_COMPILED_ONCE(Button);

}  // namespace stage
