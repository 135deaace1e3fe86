// The properties that clips can animate, by name. To add one, define it in a source file:
//
//     static const AnimatedProperty alpha("alpha", &CanvasGroup::SetAlpha);
//
// "position" (from the anchors), "rotation" (in degrees, on the screen), "scale", "size" and "active" are built in.
// Several classes may have a property of the same name. The first one that the object has is animated.
#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <string>
#include <string_view>

#include "stage/core/describe.h"
#include "stage/scene/object.h"

namespace stage {

class AnimatedProperty {
public:
    // The numbers that a value consists of, so that clips can blend two values. Only floats, vectors and colours can be
    // blended. All other values change abruptly at each key.
    using Numbers = std::array<float, 4>;

    template <class Owner, class V>
    AnimatedProperty(std::string name, void (Owner::*set)(V))
        : AnimatedProperty(std::move(name), Type<Owner, V>(), set) {}
    template <class Owner, class V>
    AnimatedProperty(std::string name, void (*set)(Owner&, V))
        : AnimatedProperty(std::move(name), Type<Owner, V>(), set) {}
    AnimatedProperty(const AnimatedProperty&) = delete;

    static const AnimatedProperty* Find(std::string_view name);

    const std::string& Name() const { return _name; }
    const ValueType& Value() const { return _value(); }
    // How many numbers a value consists of. 0 if it can't be blended.
    std::size_t NumberCount() const { return _numberCount; }

    // The property on one object.
    class Place {
    public:
        // False if no component of the object has this property.
        explicit operator bool() const { return static_cast<bool>(_entity); }
        // Sets the property. `value` points at its numbers or, if it can't be blended, at a value of its type.
        void Set(const void* value) const { _property->_set(_owner, value); }

    private:
        friend class AnimatedProperty;

        const AnimatedProperty* _property = nullptr;
        Ref<Entity> _entity;
        void* _owner = nullptr;
    };
    Place On(Object& object) const;

private:
    template <class O, class V>
    struct Type {
        using Value = std::remove_cvref_t<V>;
    };
    template <class V>
    static constexpr bool IsBlended = std::is_same_v<V, float> || std::is_same_v<V, Vector2> ||
                                      std::is_same_v<V, Vector3> || std::is_same_v<V, Color>;

    template <class O, class V, class Setter>
    AnimatedProperty(std::string name, Type<O, V>, Setter set)
        : _name(std::move(name)), _value(&ValueTypeOf<std::remove_cvref_t<V>>) {
        using Value = std::remove_cvref_t<V>;
        if constexpr (IsBlended<Value>) _numberCount = sizeof(Value) / sizeof(float);
        _find = [](Object& object, Place& place) {
            O* owner;
            if constexpr (std::is_same_v<O, Object>) owner = &object;
            else owner = object.Find<O>();
            place._owner = owner;
            place._entity = dynamic_cast<Entity*>(owner);
        };
        _set = [set](void* owner, const void* value) {
            if constexpr (IsBlended<Value>) {
                Value numbers;
                std::memcpy(static_cast<void*>(&numbers), value, sizeof(Value));
                std::invoke(set, *static_cast<O*>(owner), numbers);
            } else {
                std::invoke(set, *static_cast<O*>(owner), *static_cast<const Value*>(value));
            }
        };
        Register();
    }
    void Register();

    std::string _name;
    const ValueType& (*_value)();
    std::size_t _numberCount = 0;
    void (*_find)(Object&, Place&);
    std::function<void(void*, const void*)> _set;
    // The next property of the same name.
    const AnimatedProperty* _alternative = nullptr;
};

}  // namespace stage
