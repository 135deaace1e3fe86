// The base of everything that gives a scene object its looks and behaviour.
#pragma once

#include "stage/core/describe.h"
#include "stage/core/late_callback.h"
#include "stage/core/ref.h"

namespace stage {

class Object;
class RectTransform;
class Scene;
class Transform;

// OnWake is called once, as soon as the component is on an active object, and OnStart once, before the first update.
// Only enabled components of active objects are updated. Destroying takes effect at the end of the frame.
class Component : public Entity {
public:
    Component() = default;

    Object& GetObject() const { return *_object; }
    Transform& GetTransform() const;
    // The transform as a rectangle. Null if the object has a plain Transform.
    RectTransform* GetRect() const;

    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool enabled);
    bool IsEnabledAndActive() const { return _isOn; }

    // Destroys the component at the end of the frame.
    void Destroy();

    // Finds the first component of the same object that is a T. Null if there is none.
    template <class T>
    T* Find() const;

    virtual void OnWake() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnChildrenChanged() {}
    virtual void OnRectResized() {}

    struct UnlessDestroyed {
        detail::LifePtr life;
        bool operator()() const { return static_cast<bool>(life); }
    };
    // Wraps a callback that will be called later. Skips the call if this component has been destroyed.
    template <class Callback>
    GuardedCallback<UnlessDestroyed, Callback> WhileAlive(Callback callback) const {
        return {{Lifetime()}, std::move(callback)};
    }

    const TypeInfo& GetType() const { return *_type; }
    // The address of the whole component, as the functions of TypeInfo expect it.
    void* Address() { return dynamic_cast<void*>(this); }

private:
    friend class Object;
    friend class Scene;

    void Switch();
    // Calls a hook. Logs what it throws, so that other components are still called.
    void Call(void (Component::*hook)(), const char* name);

    Object* _object = nullptr;
    const TypeInfo* _type = nullptr;
    std::size_t _updateSlot = 0;
    std::size_t _lateUpdateSlot = 0;
    bool _isEnabled = true;
    bool _isOn = false;
    bool _isAwake = false;
    bool _isStarted = false;
    bool _isDoomed = false;

    STAGE_DESCRIBE(Component, (), SetEnabled, _isEnabled)
};

// Returns the component as a T, or null if it isn't one. Remembers the result for each class of components, because
// this function is called a hundred thousand times per frame, and dynamic_cast is slow. Main thread only.
template <class T>
T* As(Component& component) {
    constexpr std::ptrdiff_t Nowhere = PTRDIFF_MIN, Unknown = Nowhere + 1;
    static std::vector<std::ptrdiff_t> places;
    const std::size_t number = component.GetType().Number();
    if (number >= places.size()) places.resize(number + 1, Unknown);
    std::ptrdiff_t& place = places[number];
    auto* const start = reinterpret_cast<std::byte*>(&component);
    if (place == Unknown) {
        T* const found = dynamic_cast<T*>(&component);
        place = found ? reinterpret_cast<std::byte*>(found) - start : Nowhere;
    }
    return place == Nowhere ? nullptr : reinterpret_cast<T*>(start + place);
}

STAGE_COMPILED_ONCE(Component);

}  // namespace stage
