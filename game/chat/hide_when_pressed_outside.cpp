/*
 * Checks each frame's new presses and hides the object if one of them hits neither the object, its
 * children nor the extra parts. The frame number stored on enabling keeps the opening press from
 * closing the menu again.
 */
#include "game/chat/hide_when_pressed_outside.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"

namespace Engine {

STAGE_REGISTER(HideWhenPressedOutside);

void HideWhenPressedOutside::OnEnable() { _shownInFrame = stage::Get<stage::Clock>().FrameCount(); }

void HideWhenPressedOutside::OnUpdate() {
    // Ignore presses in the frame in which the menu opens: one of them may have opened it.
    if (_shownInFrame == stage::Get<stage::Clock>().FrameCount()) return;
    for (const auto& change : stage::Get<stage::Input>().PointerChanges()) {
        if (change.phase != stage::TouchPhase::Began) continue;
        // Null if the press hits nothing, which counts as outside.
        const stage::Object* const pressed = stage::Get<stage::Pointers>().ObjectAt(change.position);
        const auto isIn = [&](const stage::Object& whole) {
            return pressed && (pressed == &whole || pressed->IsChildOf(whole));
        };
        if (isIn(GetObject()) ||
            std::ranges::any_of(_alsoInside, [&](const auto& part) { return part && isIn(*part); }))
            continue;
        // One press outside is enough, so the remaining changes needn't be checked.
        return GetObject().Hide();
    }
}

}  // namespace Engine
