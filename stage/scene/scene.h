// The scene. Owns all objects, and calls their components in each frame.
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

    // Raised before and after a scene is replaced. At the first event, the old scene's unfinished asset requests are
    // cancelled. At the second, canvases switch to the new scene's camera.
    Event<> OnLoadingStarted;
    Event<> OnLoadingCompleted;

    // OnObjectDeactivated is raised when an object becomes inactive, for example because it is destroyed.
    // OnComponentDestroyed is raised when a component is destroyed but its object stays. Routines that belong to the
    // object or component end then.
    Event<const Object&> OnObjectDeactivated;
    Event<const Component&> OnComponentDestroyed;

    // Replaces all objects except persistent ones with copies of the template's children, before the next frame.
    void Load(std::shared_ptr<const Object> contents);
    void Load(const std::shared_ptr<const Template>& scene);

    // The hidden parent of all objects that have no other one.
    Object& Root() { return *_root; }
    Object* Find(std::string_view pathOrName) { return _root->Descendant(pathOrName); }
    // Increases whenever objects are added, removed or reordered, and when components become active or inactive. A list
    // of active components stays valid for as long as this number is the same.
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
