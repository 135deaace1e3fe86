/*
 * Turns a left click or a submit into a press, which raises the template's wired calls first and
 * then OnClick. Nothing is raised while the button can't be used.
 */
#include "stage/widgets/button.h"

#include "stage/core/stage.h"
#include "stage/widgets/last_taps.h"

namespace stage {

STAGE_REGISTER(Button);

void Button::OnPointerClick(const PointerEvent& event) {
    if (event.button == MouseButton::Left) Press();
}

double Button::PauseBeforePress() const {
    if (!_needsPauseBeforePress) return 0;
    return _isOneOfMany ? LastTaps::NoticeTimeInList : LastTaps::NoticeTime;
}

void Button::OnSubmit() { Press(); }

bool Button::LooksUsable() const {
    // A refusal by LastTaps changes only the look; Press doesn't check it.
    return CanBeUsed() && !(_needsPauseBeforePress && Get<LastTaps>().HasRefused(GetObject()));
}

void Button::Press() {
    if (!CanBeUsed()) return;
    _onClick.Raise();
    OnClick.Raise();
}

STAGE_COMPILE(Button);

}  // namespace stage
