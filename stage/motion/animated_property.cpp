/*
 * Keeps a registry of animated properties by name. Each property enters itself through Register
 * when it is constructed, and Find returns the first of its name. Others of that name are chained
 * behind it, and On walks the chain until one finds its owner on the object.
 */
#include "stage/motion/animated_property.h"

#include <map>

#include "stage/core/log.h"
#include "stage/scene/transform.h"

namespace stage {

namespace {

// Created on first use, because properties in other source files may register before this file's
// own statics exist.
std::map<std::string, AnimatedProperty*, std::less<>>& All() {
    static std::map<std::string, AnimatedProperty*, std::less<>> all;
    return all;
}

const AnimatedProperty position(
    "position", +[](Transform& transform, Vector2 place) {
        if (RectTransform* rect = transform.GetRect()) rect->SetAnchoredPosition(place);
        else transform.SetLocalPosition({place, transform.LocalPosition().z});
    });
const AnimatedProperty rotation(
    "rotation", +[](Transform& transform, float degrees) {
        const Vector3 old = transform.LocalRotation();
        transform.SetLocalRotation({old.x, old.y, degrees});
    });
const AnimatedProperty scale(
    "scale", +[](Transform& transform, Vector2 factor) {
        transform.SetLocalScale({factor, transform.LocalScale().z});
    });
const AnimatedProperty size("size", &RectTransform::SetSize);
const AnimatedProperty active("active", &Object::SetActive);

}  // namespace

void AnimatedProperty::Register() {
    const auto [first, isNew] = All().emplace(_name, this);
    if (isNew) return;
    // A chain must share one type: callers see the first property's Value, but On may pick a later
    // one to receive it.
    if (&first->second->Value() != &Value())
        return LogError(
            "[Stage][Animation] \"" + _name + "\" is registered with two types of value; the second one is ignored");
    AnimatedProperty* last = first->second;
    while (last->_alternative) last = const_cast<AnimatedProperty*>(last->_alternative);
    last->_alternative = this;
}

const AnimatedProperty* AnimatedProperty::Find(std::string_view name) {
    const auto found = All().find(name);
    return found == All().end() ? nullptr : found->second;
}

AnimatedProperty::Place AnimatedProperty::On(Object& object) const {
    Place place;
    // If no property finds an owner, the returned Place tests false.
    for (const AnimatedProperty* property = this; property && !place; property = property->_alternative) {
        place._property = property;
        property->_find(object, place);
    }
    return place;
}

}  // namespace stage
