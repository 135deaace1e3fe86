// What gives a scene object looks and behaviour.
#pragma once

#include "stage/core/describe.h"
#include "stage/core/ref.h"

namespace stage {

class Object;
class RectTransform;
class Scene;
class Transform;

// A component wakes once, when its object is first active; it starts once, before its first update. Updates reach only
// enabled components of active objects. Destroying takes effect at the end of the frame.
class Component : public Entity {
public:
    Component() = default;

    Object& GetObject() const { return *_object; }
    Transform& GetTransform() const;
    // The transform as a rectangle; nothing on plain objects.
    RectTransform* GetRect() const;

    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool enabled);
    bool IsEnabledAndActive() const { return _isOn; }

    // At the end of the frame.
    void Destroy();

    // Other components of the same object.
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

    const TypeInfo& GetType() const { return *_type; }
    // The address that descriptions work on.
    void* Address() { return dynamic_cast<void*>(this); }

private:
    friend class Object;
    friend class Scene;

    void Switch();
    // What a hook throws is logged and stops nobody else.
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

STAGE_COMPILED_ONCE(Component);

}  // namespace stage
