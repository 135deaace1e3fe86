/*
 * Focus and LoseFocus ask Pointers to change the selection; the flag, the mark and the hooks
 * follow in SetFocused, when OnSelect or OnDeselect is called. Tab passes the selection on through
 * the canvas's widgets, in a circle.
 */
#include "stage/widgets/focusable.h"

#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/scroll_view.h"

namespace stage {

void Focusable::Focus() {
    if (CanBeUsed()) Get<Pointers>().Select(&GetObject());
}

void Focusable::LoseFocus() {
    if (_isFocused) Get<Pointers>().Select(nullptr);
}

void Focusable::OnWake() {
    Selectable::OnWake();
    if (_focusMark) _focusMark->SetEnabled(false);
}

void Focusable::OnDisable() {
    Selectable::OnDisable();
    if (!_isFocused) return;
    // End the focus here: a disabled widget isn't notified that it is no longer selected.
    SetFocused(false);
    // The flag is already cleared, so a late OnDeselect would return early in SetFocused and not
    // run OnFocusLost twice.
    Get<Pointers>().Select(nullptr);
}

void Focusable::OnSelect() { SetFocused(true); }
void Focusable::OnDeselect() { SetFocused(false); }

void Focusable::SetFocused(bool focused) {
    if (_isFocused == focused) return;
    _isFocused = focused;
    if (_focusMark) _focusMark->SetEnabled(focused);
    focused ? OnFocused() : OnFocusLost();
}

bool Focusable::OnStroke(const Input::Stroke& stroke) {
    if (stroke.key != Key::Tab) return false;
    PassFocusOn(stroke.hasShift);
    return true;
}

void Focusable::PassFocusOn(bool backwards) {
    const Canvas* screen = GetObject().FindInParents<Canvas>();
    if (!screen) return;
    std::vector<Focusable*> all = screen->GetObject().FindAllInChildren<Focusable>();
    // This widget stays in the list even if it can't be used, because the search for the next one
    // starts from it.
    std::erase_if(all, [this](const Focusable* widget) { return widget != this && !widget->CanBeUsed(); });
    const auto own = static_cast<std::size_t>(std::find(all.begin(), all.end(), this) - all.begin());
    // Adding size - 1 steps back without going below zero: from 0 of 4, (0 + 3) % 4 is 3.
    Focusable& next = *all[(own + (backwards ? all.size() - 1 : 1)) % all.size()];
    next.Focus();
    if (ScrollView* list = next.GetObject().FindInParents<ScrollView>()) list->ShowRect(*next.GetRect());
}

STAGE_COMPILE(Focusable);

}  // namespace stage
