/*
 * Keeps a toggle's state, its mark and its group in step. Toggles are listed in their group while
 * they are enabled, and one that turns on makes the group turn off the rest. Clicks and submits go
 * through Flip, which respects the group's rules, whereas SetOn bypasses them.
 */
#include "stage/widgets/toggle.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/double_tap.h"

namespace stage {

STAGE_REGISTER(Toggle);
STAGE_REGISTER(ToggleGroup);

void Toggle::OnEnable() {
    Selectable::OnEnable();
    Join();
    ShowMark();
}

void Toggle::OnDisable() {
    Selectable::OnDisable();
    Leave();
}

void Toggle::SetGroup(Ref<ToggleGroup> group) {
    // Leave works on the current group, so it has to run before the group is replaced.
    Leave();
    _group = group;
    if (IsEnabledAndActive()) Join();
}

void Toggle::Join() {
    if (!_group) return;
    _group->_toggles.emplace_back(this);
    if (_isOn) _group->TurnOffOthers(*this, true);
}

void Toggle::Leave() {
    if (_group)
        std::erase_if(_group->_toggles, [this](const Ref<Toggle>& toggle) { return !toggle || toggle == this; });
}

void Toggle::OnPointerClick(const PointerEvent&) {
    // The second press of a double tap would undo the first.
    const double now = Get<Clock>().RealTime();
    if (!_group && now - _lastFlip < DoubleTap::MaxInterval) return;
    _lastFlip = now;
    Flip();
}

void Toggle::Flip() {
    if (!CanBeUsed()) return;
    const bool mustStayOn = _isOn && _group && !_group->AllowsNone();
    if (!mustStayOn) SetOn(!_isOn);
}

void Toggle::Set(bool on, bool notifies) {
    if (_isOn == on) return;
    _isOn = on;
    ShowMark();
    // This toggle is already on here. The others are set to off, which doesn't lead back to this
    // line, so the calls end.
    if (on && _group) _group->TurnOffOthers(*this, notifies);
    if (!notifies) return;
    _onValueChanged.Raise(_isOn);
    OnValueChanged.Raise(_isOn);
}

void Toggle::ShowMark() {
    if (_mark) _mark->SetEnabled(_isOn);
}

Toggle* ToggleGroup::Chosen() const {
    for (const Ref<Toggle>& toggle : _toggles)
        if (toggle && toggle->IsOn()) return toggle.Get();
    return nullptr;
}

void ToggleGroup::TurnOffOthers(Toggle& chosen, bool notifies) {
    // Loop over a copy, because listeners may enable or disable toggles, which changes the list.
    for (const Ref<Toggle>& toggle : std::vector(_toggles))
        if (toggle && toggle != &chosen) toggle->Set(false, notifies);
}

STAGE_COMPILE(Toggle);
STAGE_COMPILE(ToggleGroup);

}  // namespace stage
