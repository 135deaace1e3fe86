// All living objects, and their part in the frame.
#pragma once

#include <memory>
#include <vector>

#include "stage/core/event.h"
#include "stage/core/slot_list.h"
#include "stage/scene/object.h"

namespace stage {

class Stage;
class Template;

class Scene {
public:
    explicit Scene(Stage& stage);
    ~Scene();

    // Scene loads: managed loads that still wait fail at the first, canvases take the new camera at the second.
    Event<> OnLoadingStarted;
    Event<> OnLoadingCompleted;

    // For what runs on behalf of objects and components, and ends with them.
    Event<const Object&> OnObjectDeactivated;
    Event<const Component&> OnComponentDestroyed;

    // Replaces everything but persistent objects with copies of the template's children. Carried out between frames.
    void Load(std::shared_ptr<const Object> contents);
    void Load(const std::shared_ptr<const Template>& scene);

    // The invisible parent of all objects without one.
    Object& Root() { return *_root; }
    Object* Find(std::string_view pathOrName) { return _root->Descendant(pathOrName); }
    // Grows whenever objects or components come, go, switch on or off, or change places; lets flat lists of them last.
    static std::uint32_t TreeVersion() { return _treeVersion; }

private:
    friend class Component;
    friend class Object;

    void Enter(Component& component);
    void Leave(Component& component);
    void Doom(Object& object) { _doomedObjects.emplace_back(&object); }
    void Doom(Component& component) { _doomedComponents.emplace_back(&component); }
    void End();
    void RunStarts();
    void DestroyDoomed();

    static inline std::uint32_t _treeVersion = 0;

    std::unique_ptr<Object> _root;
    std::vector<Ref<Component>> _starting;
    SlotList<Component, &Component::_updateSlot> _updating;
    SlotList<Component, &Component::_lateUpdateSlot> _lateUpdating;
    std::vector<Ref<Object>> _doomedObjects;
    std::vector<Ref<Component>> _doomedComponents;
    Subscriptions _subscriptions;
};

}  // namespace stage
