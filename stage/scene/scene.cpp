/*
 * Runs the life of components and objects frame by frame. Components come in through Enter, get
 * OnStart ahead of their first update, and are then called from the update lists until Leave takes
 * them out. Destruction is queued and carried out by DestroyDoomed, either in the Destroy phase or
 * while a scene is loaded. Hooks may create or doom further things, so the loops over starts and
 * doomed things use indices or take the queue out before they walk it.
 */
#include "stage/scene/scene.h"

#include "stage/assets/template.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"

namespace stage {

Scene::Scene(Stage& stage) : _root(Object::CreateDetached("", Object::Shape::Plain)) {
    // Set by hand, because the root has no parent that could make it active.
    _root->_isActiveInHierarchy = true;
    Loop& loop = stage.Get<Loop>();
    _subscriptions += loop.At(Phase::Update).Subscribe([this] {
        RunStarts();
        _updating.ForEach([](Component& component) {
            // A component that is enabled during this pass hasn't started yet, so it waits for
            // RunStarts in the next Update.
            if (component._isStarted) component.Call(&Component::OnUpdate, "OnUpdate");
        });
    });
    _subscriptions += loop.At(Phase::LateUpdate).Subscribe([this] {
        _lateUpdating.ForEach([](Component& component) {
            if (component._isStarted) component.Call(&Component::OnLateUpdate, "OnLateUpdate");
        });
    });
    _subscriptions += loop.At(Phase::Destroy).Subscribe([this] { DestroyDoomed(); });
    _subscriptions += stage.OnEnding.Subscribe([this] { End(); });
}

Scene::~Scene() { End(); }

// Runs when the stage ends and again in the destructor, which finds an empty list unless objects
// were created in between.
void Scene::End() {
    // Use indices: an object that ends may still create another one.
    for (std::size_t i = 0; i < _root->_children.size(); ++i) _root->_children[i]->UpdateActive(false);
    for (std::size_t i = 0; i < _root->_children.size(); ++i) _root->_children[i]->EndTree();
    // Empties the member before the objects are destroyed, so their destructors see a root without
    // children.
    std::exchange(_root->_children, {}).clear();
}

void Scene::Load(std::shared_ptr<const Object> contents) {
    Get<Loop>().BetweenFrames(InAnyCase([this, contents = std::move(contents)] {
        OnLoadingStarted.Raise();
        for (const auto& object : _root->_children)
            if (!object->IsPersistent()) object->Destroy();
        // Destroy only queued the old objects. They must be gone before the copies arrive.
        DestroyDoomed();
        for (std::size_t i = 0; i < contents->ChildCount(); ++i) {
            const Object& original = *contents->Child(i);
            original.Clone().SetName(original.Name());
        }
        OnLoadingCompleted.Raise();
    }));
}

void Scene::Load(const std::shared_ptr<const Template>& scene) {
    if (!scene) return LogError("[Stage][Scene] the scene to load is missing; the current one stays");
    // Shares ownership of the template but points to its root object, so the template stays alive
    // until the postponed load has run.
    Load(std::shared_ptr<const Object>(scene, &scene->Root()));
}

void Scene::Enter(Component& component) {
    ++_treeVersion;
    // A component that is switched off and on before its start is listed twice. RunStarts skips
    // the second entry, because _isStarted is set by then.
    if (!component._isStarted) _starting.emplace_back(&component);
    if (component._type->HasUpdate) _updating.Add(component);
    if (component._type->HasLateUpdate) _lateUpdating.Add(component);
}

void Scene::Leave(Component& component) {
    ++_treeVersion;
    if (component._type->HasUpdate) _updating.Remove(component);
    if (component._type->HasLateUpdate) _lateUpdating.Remove(component);
}

void Scene::RunStarts() {
    // Components that OnStart creates are started in this pass too.
    for (std::size_t i = 0; i < _starting.size(); ++i) {
        Component* component = _starting[i].Get();
        if (!component || !component->_isOn || component->_isStarted) continue;
        component->_isStarted = true;
        component->Call(&Component::OnStart, "OnStart");
    }
    _starting.clear();
}

void Scene::DestroyDoomed() {
    // Repeat: OnDestroy may destroy further objects.
    while (!_doomedComponents.empty() || !_doomedObjects.empty()) {
        // The queue is swapped out, so whatever a hook dooms lands in a new one and is handled in
        // the next round.
        for (const Ref<Component>& doomed : std::exchange(_doomedComponents, {})) {
            Component* component = doomed.Get();
            if (!component) continue;
            component->SetEnabled(false);
            if (component->_isAwake) component->Call(&Component::OnDestroy, "OnDestroy");
            // OnDisable or OnDestroy may have enabled the component again.
            if (component->_isOn) Leave(*component);
            // Listeners receive a reference, so this must come before erase_if frees the
            // component.
            OnComponentDestroyed.Raise(*component);
            component->EndLife();
            auto& siblings = component->GetObject()._components;
            std::erase_if(siblings, [&](const auto& sibling) { return sibling.get() == component; });
        }
        for (const Ref<Object>& doomed : std::exchange(_doomedObjects, {})) {
            Object* object = doomed.Get();
            if (!object) continue;
            object->UpdateActive(false);
            const std::unique_ptr<Object> last = object->Detach();
            // OnDisable may have activated the object again, so deactivate it once more. It can't become active outside
            // the scene.
            last->UpdateActive(false);
            last->EndTree();
        }
    }
}

}  // namespace stage
