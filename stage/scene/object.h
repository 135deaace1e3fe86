// An object in the scene. It has a name, a parent, children, and components.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "stage/scene/component.h"

namespace stage {

enum class Reparent { KeepWorld, KeepLocal };

class Object final : public Entity {
public:
    enum class Shape { Plain, Rectangle };

    // Creates an object under `parent`, or at the root of the scene.
    static Object& Create(std::string name, Object* parent = nullptr, Shape shape = Shape::Rectangle);
    // Creates an object outside the scene, where no component wakes. Templates consist of such objects.
    static std::unique_ptr<Object> CreateDetached(std::string name, Shape shape = Shape::Rectangle);
    ~Object() override;

    // Makes a deep copy of a template, or of an object in its current state, and puts it under `parent` or at the root.
    // Copies only described fields. References to copied objects then refer to the copies, and all other references
    // stay the same. Adds "(Clone)" to the name.
    Object& Clone(Object* parent = nullptr) const;
    // Moves the copy to this place in the world before any component in it wakes. `rotation` is in degrees about z.
    Object& Clone(Object* parent, Vector3 position, float rotation = 0) const;
    // Makes a deep copy outside the scene, with the original's name.
    std::unique_ptr<Object> CloneDetached() const;

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    // A number that identifies the object. Never used again for another one.
    std::int32_t Id() const { return _id; }
    // The names from the topmost object down to this one: "Screen/Panel/Title".
    std::string Path(std::string_view separator = "/") const;

    Transform& GetTransform() const { return *_transform; }
    RectTransform* GetRect() const { return _rect; }

    Object* Parent() const;
    Object& Root();
    std::size_t ChildCount() const { return _children.size(); }
    Object* Child(std::size_t index) const { return index < _children.size() ? _children[index].get() : nullptr; }
    Object* Child(std::string_view name) const;
    // Finds an object anywhere below this one, by path ("Panel/Title") or by name alone. "." is this object. Null if
    // there is none.
    Object* Descendant(std::string_view pathOrName);
    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(SIZE_MAX); }
    void SetParent(Object* parent, Reparent mode = Reparent::KeepWorld);
    bool IsChildOf(const Object& ancestor) const;

    bool IsActive() const { return _isActive; }
    bool IsActiveInHierarchy() const { return _isActiveInHierarchy; }
    // How many times the object has become active or inactive in the hierarchy. Compare this with an earlier value to
    // see whether that has happened since.
    std::uint32_t ActivityChanges() const { return _activityChanges; }
    void SetActive(bool active);
    void Show() { SetActive(true); }
    void Hide() { SetActive(false); }

    // Whether the object survives when a new scene is loaded. Matters only for objects at the root.
    bool IsPersistent() const { return _isPersistent; }
    void SetPersistent(bool persistent) { _isPersistent = persistent; }

    bool IsInScene() const;
    // Destroys the object at the end of the frame.
    void Destroy();
    bool IsDoomed() const { return _isDoomed; }

    template <class T>
    T& Add() {
        return static_cast<T&>(Add(TypeInfo::Of<T>(), std::make_unique<T>()));
    }
    // Adds a component of this class. Null if the class is abstract or isn't a component.
    Component* Add(const TypeInfo& type);

    // Finds the first component that is a T. T may also be a base class or an interface.
    template <class T>
    T* Find() const {
        for (const auto& component : _components)
            if (auto* found = As<T>(*component)) return found;
        return nullptr;
    }
    Component* Find(const TypeInfo& type) const;
    template <class T>
    std::vector<T*> FindAll() const {
        std::vector<T*> result;
        for (const auto& component : _components)
            if (auto* found = As<T>(*component)) result.push_back(found);
        return result;
    }
    template <class T>
    T& FindOrAdd() {
        T* found = Find<T>();
        return found ? *found : Add<T>();
    }
    // Finds the first T on this object or on the nearest parent that has one.
    template <class T>
    T* FindInParents() const {
        for (const Object* object = this; object; object = object->Parent())
            if (T* found = object->Find<T>()) return found;
        return nullptr;
    }
    // Finds the first T on this object or below it, depth first. Also finds components of inactive objects.
    template <class T>
    T* FindInChildren() const {
        if (T* found = Find<T>()) return found;
        for (const auto& child : _children)
            if (T* found = child->FindInChildren<T>()) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> FindAllInChildren() const {
        std::vector<T*> result;
        ForEach([&](Object& object) {
            for (const auto& component : object._components)
                if (auto* found = As<T>(*component)) result.push_back(found);
        });
        return result;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    // Visits this object and everything below it, parents before children.
    void ForEach(const std::function<void(Object&)>& visit) const;

private:
    friend class Component;
    friend class Scene;
    friend class Transform;
    friend class RectTransform;

    Object(std::string name, Shape shape);
    Component& Add(const TypeInfo& type, std::unique_ptr<Component> component);
    std::unique_ptr<Object> CopyTree(class TwinMap& twins) const;
    std::unique_ptr<Object> Detach();
    // Puts the object under `parent`, or at the root of the scene.
    static Object& Place(std::unique_ptr<Object> object, Object* parent);
    void Attach(std::unique_ptr<Object> child);
    void UpdateActive(bool parentIsActive);
    void EndTree();
    // Calls a hook of all components that are awake.
    void Notify(void (Component::*hook)(), const char* name);

    std::string _name;
    std::int32_t _id;
    Object* _parent = nullptr;
    Transform* _transform = nullptr;
    RectTransform* _rect = nullptr;
    std::vector<std::unique_ptr<Component>> _components;
    std::vector<std::unique_ptr<Object>> _children;
    // Changes whenever children are added, removed or reordered.
    std::uint32_t _childrenOrder = 0;
    bool _isActive = true;
    bool _isActiveInHierarchy = false;
    std::uint32_t _activityChanges = 0;
    bool _isPersistent = false;
    bool _isDoomed = false;

    STAGE_DESCRIBE(Object, (), SetActive, Show, Hide)
};

// The path of an object, or of the object that a component belongs to. Empty for null.
std::string PathOf(const Entity* entity);

template <class T>
T* Component::Find() const {
    return _object->Find<T>();
}

extern template const ValueType& ValueTypeOf<Ref<Object>>();

}  // namespace stage
