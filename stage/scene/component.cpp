/*
 * Turns components on and off as their own flag and the activity of their object change.
 * SetEnabled and the object both lead to Switch, which compares the wanted state with the last one
 * and calls the hooks only on a change.
 */
#include "stage/scene/component.h"

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"

namespace stage {

STAGE_REGISTER(Component);

Transform& Component::GetTransform() const { return _object->GetTransform(); }
RectTransform* Component::GetRect() const { return _object->GetRect(); }

void Component::SetEnabled(bool enabled) {
    _isEnabled = enabled;
    // Without an object there is nothing to switch yet; Object::Add calls Switch later.
    if (_object) Switch();
}

void Component::Destroy() {
    if (_isDoomed) return;
    _isDoomed = true;
    Get<Scene>().Doom(*this);
}

void Component::Call(void (Component::*hook)(), const char* name) {
    try {
        (this->*hook)();
    } catch (...) {
        LogCurrentException(_type->Name() + "." + name + " on " + _object->Path());
    }
}

void Component::Switch() {
    if (_object->IsActiveInHierarchy() && !_isAwake) {
        // Set before the hook, so that a nested Switch doesn't call OnWake again.
        _isAwake = true;
        Call(&Component::OnWake, "OnWake");
    }
    // Computed after OnWake, which may have disabled the component or deactivated its object.
    const bool on = _isEnabled && _object->IsActiveInHierarchy();
    if (on == _isOn) return;
    // Also stored before the hooks: if OnEnable disables the component, the nested Switch sees a
    // change and calls OnDisable.
    _isOn = on;
    if (on) {
        Get<Scene>().Enter(*this);
        Call(&Component::OnEnable, "OnEnable");
    } else {
        Get<Scene>().Leave(*this);
        Call(&Component::OnDisable, "OnDisable");
    }
}

STAGE_COMPILE(Component);

}  // namespace stage
