// Widgets that read the keyboard while they are selected.
#pragma once

#include "stage/widgets/selectable.h"

namespace stage {

class Focusable : public Selectable {
public:
    bool IsFocused() const { return _isFocused; }
    void Focus();
    void LoseFocus();

    void OnWake() override;
    void OnDisable() override;
    void OnSelect() override;
    void OnDeselect() override;
    // Tab selects the next focusable widget on the same canvas, Shift+Tab the previous one.
    bool OnStroke(const Input::Stroke& stroke) override;

protected:
    virtual void OnFocused() {}
    virtual void OnFocusLost() {}

private:
    void PassFocusOn(bool backwards);
    void SetFocused(bool focused);

    // A graphic that is shown while the widget has the focus.
    Ref<Graphic> _focusMark;
    bool _isFocused = false;

    STAGE_DESCRIBE(Focusable, (Selectable), Focus, LoseFocus, _focusMark)
};

STAGE_COMPILED_ONCE(Focusable);

}  // namespace stage
