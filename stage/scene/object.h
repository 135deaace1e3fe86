// A thing in the scene: a name, a place in the tree, and components.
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

    // In the scene, under `parent` or at its root.
    static Object& Create(std::string name, Object* parent = nullptr, Shape shape = Shape::Rectangle);
    // Outside the scene: nothing wakes there. Templates are made of such objects.
    static std::unique_ptr<Object> CreateDetached(std::string name, Shape shape = Shape::Rectangle);
    ~Object() override;

    // A deep copy of a template or of a live object, as it is now. References to what is copied point into the copy,
    // others stay. Only described fields travel. The copy is named after the original with "(Clone)" added.
    Object& Clone(Object* parent = nullptr) const;
    // Stands at a place in the world before anything in it wakes. Degrees about z.
    Object& Clone(Object* parent, Vector3 position, float rotation = 0) const;
    // The same copy outside the scene, under the original's name.
    std::unique_ptr<Object> CloneDetached() const;

    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    // Unique among living objects.
    std::int32_t Id() const { return _id; }
    // "Screen/Panel/Title"
    std::string Path(std::string_view separator = "/") const;

    Transform& GetTransform() const { return *_transform; }
    RectTransform* GetRect() const { return _rect; }

    Object* Parent() const;
    Object& Root();
    std::size_t ChildCount() const { return _children.size(); }
    Object* Child(std::size_t index) const { return index < _children.size() ? _children[index].get() : nullptr; }
    Object* Child(std::string_view name) const;
    // Anywhere below, by path ("Panel/Title") or by name alone; "." is this object.
    Object* Descendant(std::string_view pathOrName);
    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(SIZE_MAX); }
    void SetParent(Object* parent, Reparent mode = Reparent::KeepWorld);
    bool IsChildOf(const Object& ancestor) const;

    bool IsActive() const { return _isActive; }
    bool IsActiveInHierarchy() const { return _isActiveInHierarchy; }
    // Grows when it becomes active or inactive in the hierarchy: tells whoever looks now and then what he missed.
    std::uint32_t ActivityChanges() const { return _activityChanges; }
    void SetActive(bool active);
    void Show() { SetActive(true); }
    void Hide() { SetActive(false); }

    // Survives scene loads. Counts for objects at the root.
    bool IsPersistent() const { return _isPersistent; }
    void SetPersistent(bool persistent) { _isPersistent = persistent; }

    bool IsInScene() const;
    // Takes effect at the end of the frame.
    void Destroy();
    bool IsDoomed() const { return _isDoomed; }

    template <class T>
    T& Add() {
        return static_cast<T&>(Add(TypeInfo::Of<T>(), std::make_unique<T>()));
    }
    // By registered class; nothing when the class cannot be made.
    Component* Add(const TypeInfo& type);

    // By class, base class or interface, in component order.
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
    // This object first, then upwards.
    template <class T>
    T* FindInParents() const {
        for (const Object* object = this; object; object = object->Parent())
            if (T* found = object->Find<T>()) return found;
        return nullptr;
    }
    // This object first, then depth first, inactive ones included.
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

    // This object and all below, parents first.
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
    // Below `parent`, or at the root of the scene.
    static Object& Place(std::unique_ptr<Object> object, Object* parent);
    void Attach(std::unique_ptr<Object> child);
    void UpdateActive(bool parentIsActive);
    void EndTree();
    // Tells the components that are awake.
    void Notify(void (Component::*hook)(), const char* name);

    std::string _name;
    std::int32_t _id;
    Object* _parent = nullptr;
    Transform* _transform = nullptr;
    RectTransform* _rect = nullptr;
    std::vector<std::unique_ptr<Component>> _components;
    std::vector<std::unique_ptr<Object>> _children;
    // Changes whenever they come, go or change places.
    std::uint32_t _childrenOrder = 0;
    bool _isActive = true;
    bool _isActiveInHierarchy = false;
    std::uint32_t _activityChanges = 0;
    bool _isPersistent = false;
    bool _isDoomed = false;

    STAGE_DESCRIBE(Object, (), SetActive, Show, Hide)
};

// Where an object or a component stands, for the log. Empty for nobody.
std::string PathOf(const Entity* entity);

template <class T>
T* Component::Find() const {
    return _object->Find<T>();
}

extern template const ValueType& ValueTypeOf<Ref<Object>>();

}  // namespace stage
