#include "stage/widgets/button.h"

namespace stage {

STAGE_REGISTER(Button);

void Button::OnPointerClick(const PointerEvent& event) {
    if (event.button == MouseButton::Left) Press();
}

void Button::OnSubmit() { Press(); }

void Button::Press() {
    if (!CanBeUsed()) return;
    _onClick.Raise();
    OnClick.Raise();
}

STAGE_COMPILE(Button);

}  // namespace stage
