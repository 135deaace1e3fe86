/*
 * Builds, copies and rearranges the tree of objects and tells components about the changes. An
 * object owns its components and children, while `_parent` points back without owning. New objects
 * and copies begin detached; Attach links them to a parent and passes the parent's activity down
 * through UpdateActive, which calls Component::Switch. Detach hands the ownership back, so that
 * SetParent can attach the object elsewhere. Hooks may change the tree in the middle of these
 * steps, so the links are updated before hooks run, and the loops that call hooks use indices
 * instead of iterators.
 */
#include "stage/scene/object.h"

#include <unordered_map>

#include "stage/assets/asset.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"

namespace stage {

STAGE_REGISTER(Object);

namespace {

std::int32_t NextId() {
    static std::int32_t last = 0;
    return ++last;
}

// A parent scaled to 0 would otherwise give an infinite or undefined scale.
float Ratio(float a, float b) { return b == 0 ? 0 : a / b; }

}  // namespace

// Maps objects and components to their copies while a tree of objects is copied.
class TwinMap final : public CopyMap {
public:
    // Anything outside the copied tree has no twin and is returned as it is, so a copy goes on
    // referring to the same outside entity as its original.
    Entity* operator()(Entity* original) const override {
        const auto twin = _twins.find(original);
        return twin == _twins.end() ? original : twin->second;
    }
    void Add(const Entity& original, Entity& twin) { _twins.emplace(&original, &twin); }

    // Originals and their copies. The fields of the copies are filled once every copy exists.
    std::vector<std::pair<const Component*, Component*>> Components;

private:
    std::unordered_map<const Entity*, Entity*> _twins;
};

Object::Object(std::string name, Shape shape) : _name(std::move(name)), _id(NextId()) {
    if (shape == Shape::Rectangle) {
        auto rect = std::make_unique<RectTransform>();
        // The pointers must be taken before the transform is moved into Add, which leaves `rect`
        // empty.
        _rect = rect.get();
        _transform = rect.get();
        Add(TypeInfo::Of<RectTransform>(), std::move(rect));
    } else {
        auto transform = std::make_unique<Transform>();
        _transform = transform.get();
        Add(TypeInfo::Of<Transform>(), std::move(transform));
    }
}

Object::~Object() = default;

std::unique_ptr<Object> Object::CreateDetached(std::string name, Shape shape) {
    return std::unique_ptr<Object>(new Object(std::move(name), shape));
}

Object& Object::Create(std::string name, Object* parent, Shape shape) {
    return Place(CreateDetached(std::move(name), shape), parent);
}

std::unique_ptr<Object> Object::CloneDetached() const {
    TwinMap twins;
    auto copy = CopyTree(twins);
    // The fields are copied in a second pass, so that a reference to a part of the tree that is
    // copied later also finds its twin. TypeInfo expects the address of the whole component, which
    // is what the cast to void gives.
    for (const auto& [original, twin] : twins.Components)
        original->_type->Copy(dynamic_cast<const void*>(original), twin->Address(), twins);
    return copy;
}

Object& Object::Clone(Object* parent) const {
    auto copy = CloneDetached();
    copy->_name += "(Clone)";
    return Place(std::move(copy), parent);
}

Object& Object::Clone(Object* parent, Vector3 position, float rotation) const {
    auto copy = CloneDetached();
    copy->_name += "(Clone)";
    // The copy stays inactive while it is placed, so that OnWake and OnEnable run only in
    // SetActive below, when the position and rotation are final.
    copy->_isActive = false;
    Object& result = Place(std::move(copy), parent);
    result._transform->SetRotation(rotation);
    result._transform->SetPosition(position);
    // Uses the original's own flag: a copy of an inactive object stays inactive.
    result.SetActive(_isActive);
    return result;
}

std::unique_ptr<Object> Object::CopyTree(TwinMap& twins) const {
    auto copy = CreateDetached(_name, _rect ? Shape::Rectangle : Shape::Plain);
    copy->_isActive = _isActive;
    // Copy the size too: it isn't a described field, but is computed from some of them.
    if (_rect) copy->_rect->_size = _rect->_size;
    twins.Add(*this, *copy);
    for (const auto& component : _components) {
        // Components and children that are waiting for their destruction are left out of the copy.
        if (component->_isDoomed) continue;
        // CreateDetached has already given the copy its transform, so that one becomes the twin
        // instead of a second one being added.
        Component* twin = component.get() == _transform ? copy->_transform : copy->Add(*component->_type);
        if (!twin) continue;
        twins.Add(*component, *twin);
        twins.Components.emplace_back(component.get(), twin);
    }
    copy->_children.reserve(_children.size());
    for (const auto& child : _children) {
        if (child->_isDoomed) continue;
        copy->_children.push_back(child->CopyTree(twins));
        // Linked by hand rather than by Attach, so copying raises no OnChildrenChanged and leaves
        // the scene's tree version alone.
        copy->_children.back()->_parent = copy.get();
    }
    return copy;
}

Component* Object::Add(const TypeInfo& type) {
    auto component = type.MakeComponent();
    if (!component) {
        LogError("[Stage][Object] " + type.FullName() + " cannot be added to " + Path() +
                 ": it is abstract, or not a component");
        return nullptr;
    }
    return &Add(type, std::move(component));
}

Component& Object::Add(const TypeInfo& type, std::unique_ptr<Component> component) {
    Component& added = *component;
    added._object = this;
    added._type = &type;
    _components.push_back(std::move(component));
    // Comes last, because the hooks that it may call need the object and the type, and expect the
    // component in the list. On an active object, OnWake runs before Add returns.
    added.Switch();
    return added;
}

std::string Object::Path(std::string_view separator) const {
    const Object* parent = Parent();
    // Parent returns null below the scene's hidden root, so the name of that root isn't part of
    // the path.
    return parent ? parent->Path(separator) + std::string(separator) + _name : _name;
}

// Returns null for objects at the root, although their parent is the scene's hidden root.
Object* Object::Parent() const { return _parent && (_parent->_parent || !_parent->IsInScene()) ? _parent : nullptr; }

Object& Object::Root() {
    Object* parent = Parent();
    return parent ? parent->Root() : *this;
}

Object* Object::Child(std::string_view name) const {
    for (const auto& child : _children)
        if (child->_name == name) return child.get();
    return nullptr;
}

Object* Object::Descendant(std::string_view pathOrName) {
    if (pathOrName == ".") return this;
    const std::size_t slash = pathOrName.find('/');
    if (slash != std::string_view::npos) {
        Object* first = Child(pathOrName.substr(0, slash));
        // The first part of a path may lie at any depth, but a direct child is preferred. For
        // "Arm/Hand", the first "Arm" found decides: if it has no "Hand" below it, the result is
        // null, even if another "Arm" has one.
        if (!first) first = Descendant(pathOrName.substr(0, slash));
        return first ? first->Descendant(pathOrName.substr(slash + 1)) : nullptr;
    }
    // Direct children come first; after that, each child's branch is searched completely before
    // the next one.
    if (Object* child = Child(pathOrName)) return child;
    for (const auto& child : _children)
        if (Object* found = child->Descendant(pathOrName)) return found;
    return nullptr;
}

std::size_t Object::SiblingIndex() const {
    if (!_parent) return 0;
    const auto& siblings = _parent->_children;
    const auto self = std::find_if(siblings.begin(), siblings.end(), [this](const auto& o) { return o.get() == this; });
    return static_cast<std::size_t>(self - siblings.begin());
}

void Object::SetSiblingIndex(std::size_t index) {
    if (!_parent) return;
    auto& siblings = _parent->_children;
    const std::size_t from = SiblingIndex();
    // Too large an index means the last place: with four siblings, 9 becomes 3. The list can't be
    // empty, since it contains this object.
    const std::size_t to = std::min(index, siblings.size() - 1);
    if (from == to) return;
    const auto at = [&](std::size_t i) { return siblings.begin() + static_cast<std::ptrdiff_t>(i); };
    // Shifts the siblings in between by one place. In A B C D, moving A from 0 to 2 gives B C A D,
    // and moving C from 2 to 0 gives C A B D.
    if (from < to) std::rotate(at(from), at(from + 1), at(to + 1));
    else std::rotate(at(to), at(from), at(from + 1));
    // UpdateActive compares this counter to notice that a hook has changed the list during its
    // loop.
    ++_parent->_childrenOrder;
    ++Scene::_treeVersion;
    _parent->Notify(&Component::OnChildrenChanged, "OnChildrenChanged");
}

bool Object::IsChildOf(const Object& ancestor) const {
    // Begins with the object itself, so an object counts as its own child. SetParent relies on
    // this to refuse the object as its own parent.
    for (const Object* object = this; object; object = object->_parent)
        if (object == &ancestor) return true;
    return false;
}

void Object::SetParent(Object* parent, Reparent mode) {
    if (!_parent) return LogError("[Stage][Object] " + _name + " is not in the scene, so it can't get another parent");
    Object& target = parent ? *parent : Get<Scene>().Root();
    if (&target == _parent) return;
    if (target.IsChildOf(*this))
        return LogError("[Stage][Object] " + Path() + " can't become a child of itself; it stays where it is");

    // These values depend on the old parent, so they must be read before Detach.
    const Vector3 position = _transform->Position(), scale = _transform->LossyScale();
    const float rotation = _transform->Rotation();
    auto self = Detach();
    // Checked a second time, because Detach calls hooks that may rearrange the tree. Attaching now
    // would make a ring that no longer hangs on the scene.
    if (target.IsChildOf(*this)) {
        // A handler of OnChildrenChanged has moved the new parent below this object.
        LogError("[Stage][Object] " + _name + " can't become a child of itself; it was moved to the root of the scene");
        return Get<Scene>().Root().Attach(std::move(self));
    }
    target.Attach(std::move(self));
    // The local values haven't been touched, so the object now takes its place relative to the new
    // parent.
    if (mode == Reparent::KeepLocal) return;
    const Vector3 around = target._transform->LossyScale();
    const Vector3 sign{_transform->_scale.x < 0 ? -1.0f : 1.0f, _transform->_scale.y < 0 ? -1.0f : 1.0f, 1};
    // Divides out the new parent's scale: an object with a scale of 2 in the scene gets a local
    // scale of 0.5 under a parent with 4.
    _transform->SetLocalScale(
        Vector3{Ratio(scale.x, around.x), Ratio(scale.y, around.y), Ratio(scale.z, around.z)} * sign);
    if (sign.x > 0) _transform->SetRotation(rotation);
    _transform->SetPosition(position);
}

// Needs a parent. The caller gets the ownership and must keep the result, or the object is
// destroyed. The activity isn't changed here, so moving from one active parent to another doesn't
// disable and enable the components.
std::unique_ptr<Object> Object::Detach() {
    Object& parent = *_parent;
    const auto place = parent._children.begin() + static_cast<std::ptrdiff_t>(SiblingIndex());
    std::unique_ptr<Object> self = std::move(*place);
    parent._children.erase(place);
    ++parent._childrenOrder;
    _parent = nullptr;
    ++Scene::_treeVersion;
    // Called once the links are complete, because the hooks may look at the tree or change it.
    parent.Notify(&Component::OnChildrenChanged, "OnChildrenChanged");
    return self;
}

Object& Object::Place(std::unique_ptr<Object> object, Object* parent) {
    // Refers to the object itself, so it stays valid after the pointer has been moved.
    Object& placed = *object;
    (parent ? *parent : Get<Scene>().Root()).Attach(std::move(object));
    return placed;
}

void Object::Attach(std::unique_ptr<Object> child) {
    // A reference to the child, not to its slot in the list: hooks below may add children and make
    // the list move.
    Object& added = *_children.emplace_back(std::move(child));
    ++_childrenOrder;
    added._parent = this;
    ++Scene::_treeVersion;
    if (added._rect) added._rect->Refresh();
    added._transform->MarkMoved();
    // The transform has been refreshed and marked before this, since OnWake and OnEnable may run
    // here.
    added.UpdateActive(_isActiveInHierarchy);
    Notify(&Component::OnChildrenChanged, "OnChildrenChanged");
}

void Object::SetActive(bool active) {
    if (_isActive == active) return;
    _isActive = active;
    // An object without a parent isn't active in the hierarchy, whatever its own flag says.
    UpdateActive(_parent && _parent->_isActiveInHierarchy);
    // Notify the parent, because layouts leave out inactive children.
    if (_parent) _parent->Notify(&Component::OnChildrenChanged, "OnChildrenChanged");
}

void Object::UpdateActive(bool parentIsActive) {
    const bool active = parentIsActive && _isActive;
    // Stops at branches whose state doesn't change. Below an object that is itself inactive,
    // nothing is switched on when its parent becomes active.
    if (active == _isActiveInHierarchy) return;
    // Set before the hooks, so that a nested call compares with the new state and the loops below
    // can tell that it has been reversed.
    _isActiveInHierarchy = active;
    ++_activityChanges;
    if (!active) Get<Scene>().OnObjectDeactivated.Raise(*this);
    // Check after each call: a hook may activate or deactivate this object again, or add components.
    for (std::size_t i = 0; i < _components.size() && _isActiveInHierarchy == active; ++i) _components[i]->Switch();
    // If a hook has reordered the children, begin again with the first child. Children that have already been updated
    // stay as they are.
    for (std::size_t i = 0; i < _children.size() && _isActiveInHierarchy == active;) {
        const auto order = _childrenOrder;
        _children[i]->UpdateActive(active);
        // If a hook of B moves C to the front of A B C, the loop starts again at C. A and B then
        // return at once, because they already have the right state.
        i = _childrenOrder == order ? i + 1 : 0;
    }
}

bool Object::IsInScene() const {
    const Object* top = this;
    while (top->_parent) top = top->_parent;
    // A detached tree has a top as well, so having parents isn't enough: the top must be the
    // scene's root.
    return Stage::Exists() && Get<Scene>()._root.get() == top;
}

void Object::Destroy() {
    if (_isDoomed) return;
    if (!_parent)
        return LogError("[Stage][Object] " + _name + " is not in the scene, so only its owner can destroy it");
    // The object stays in the tree for now, and the flag keeps a second call from dooming it
    // again.
    _isDoomed = true;
    Get<Scene>().Doom(*this);
}

void Object::EndTree() {
    // Children end before their parent, so OnDestroy of a parent runs after that of its
    // descendants.
    for (std::size_t i = 0; i < _children.size(); ++i) _children[i]->EndTree();
    for (std::size_t i = 0; i < _components.size(); ++i) {
        Component& component = *_components[i];
        // A component that has never been woken gets no OnDestroy either.
        if (component._isAwake) component.Call(&Component::OnDestroy, "OnDestroy");
    }
    // A separate loop, so that no component of this object has ended its life while OnDestroy of
    // another one runs.
    for (const auto& component : _components) component->EndLife();
    EndLife();
}

void Object::ForEach(const std::function<void(Object&)>& visit) const {
    // Visits an object before its children. `visit` must not change the lists of children that
    // lead to the object, because the loops over them are still running.
    visit(const_cast<Object&>(*this));
    for (const auto& child : _children) child->ForEach(visit);
}

Component* Object::Find(const TypeInfo& type) const {
    // Returns the first match in the order of adding, even if that component is already waiting
    // for its destruction.
    for (const auto& component : _components)
        if (type.Fits(*component)) return component.get();
    return nullptr;
}

void Object::Notify(void (Component::*hook)(), const char* name) {
    // The size is read again each time, because a hook may add components. Those not yet woken are
    // skipped.
    for (std::size_t i = 0; i < _components.size(); ++i)
        if (_components[i]->_isAwake) _components[i]->Call(hook, name);
}

std::string PathOf(const Entity* entity) {
    // A component has the path of its object. For null, both casts give null and the result is an
    // empty string.
    if (const auto* component = dynamic_cast<const Component*>(entity)) entity = &component->GetObject();
    const auto* object = dynamic_cast<const Object*>(entity);
    return object ? object->Path() : std::string();
}

std::unique_ptr<Component> TypeInfo::MakeComponent() const {
    // Null for types without a maker; Object::Add reports that as an error.
    return std::unique_ptr<Component>(_makeComponent ? _makeComponent() : nullptr);
}

namespace detail {

Component* FindComponent(Object& object, bool (*matches)(Component*)) {
    for (const auto& component : object.Components())
        if (matches(component.get())) return component.get();
    return nullptr;
}

void WriteReference(Json& json, const Entity* entity) {
    // A reference is written as a path, so a component and its object give the same text.
    if (entity) json = PathOf(entity);
    else json = nullptr;
}

std::string AssetName(const Asset* asset) { return asset->AssetName(); }

}  // namespace detail

template const ValueType& ValueTypeOf<Ref<Object>>();

}  // namespace stage
