/*
 * Turns the tree of scene objects into a flat list of graphics, ordered from back to front. Gather
 * walks the tree and records its structure: the graphics, and by index the canvas, group and mask
 * that each lies in. Items repeats that walk only if the tree's version has changed or a regroup
 * was asked for. Alphas, clips and the sorting are worked out from these records in each call.
 */
#include "stage/screen/draw_list.h"

#include <unordered_map>

#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/graphic.h"

namespace stage {

namespace {

enum class Role { None, Canvas, Group, Mask, Catcher, Graphic };

// Remembers the answer by the address of the TypeInfo, as Gather may ask three times per
// component. If a type fits several roles, the first matching test wins.
Role RoleOf(const TypeInfo& type) {
    static std::unordered_map<const TypeInfo*, Role> roles;
    const auto [entry, isNew] = roles.try_emplace(&type, Role::None);
    if (isNew) {
        if (type.Is<Canvas>()) entry->second = Role::Canvas;
        else if (type.Is<CanvasGroup>()) entry->second = Role::Group;
        else if (type.Is<Mask>()) entry->second = Role::Mask;
        else if (type.Is<PointerCatcher>()) entry->second = Role::Catcher;
        else if (type.Is<Graphic>()) entry->second = Role::Graphic;
    }
    return entry->second;
}

// A layer that isn't in the list gets the index after the last one, so its canvas comes in front
// of those with listed layers.
std::size_t LayerIndex(const Canvas& canvas) {
    const auto& layers = SortingLayers();
    return static_cast<std::size_t>(std::find(layers.begin(), layers.end(), canvas.SortingLayer()) - layers.begin());
}

// The padding is in the mask's own units: 10 at a scale of 0.5 takes 5 world units off each side.
Rect ClipOf(const Mask& mask) {
    const RectTransform* rect = mask.GetRect();
    if (!rect) return {};
    const Rect whole = Rect::Around(rect->WorldCorners());
    const Vector3 scale = rect->LossyScale();
    const Vector2 padding{mask.Padding() * scale.x, mask.Padding() * scale.y};
    return Rect::FromCorners(whole.Min() + padding, whole.Max() - padding);
}

}  // namespace

// `place` is a copy, so changes to it reach the object's descendants but not its siblings.
void DrawList::Gather(const Object& object, Place place) {
    if (!object.IsActiveInHierarchy()) return;
    Canvas* canvas = nullptr;
    bool hasCatcher = false;
    for (const auto& component : object.Components()) {
        if (!component->IsEnabledAndActive()) continue;
        switch (RoleOf(component->GetType())) {
            case Role::Canvas: canvas = static_cast<Canvas*>(component.get()); break;
            case Role::Catcher: hasCatcher = true; break;
            case Role::Group:
                // Saves the outer index before `place` moves on to the new group. Outer groups
                // therefore have smaller indices than those within them, which Items relies on.
                _groups.push_back({static_cast<CanvasGroup*>(component.get()), place.group});
                place.group = static_cast<int>(_groups.size()) - 1;
                break;
            case Role::None:
            case Role::Mask:
            case Role::Graphic: break;
        }
    }
    // Any other canvas inside a canvas leaves its graphics in the outer sorting group. An inner
    // one with its own sorting is reachable only with a catcher on the same object, even if the
    // outer one is reachable.
    if (canvas && (place.sortingGroup < 0 || canvas->OverridesSorting())) {
        place.isReachable = place.sortingGroup < 0 || hasCatcher;
        place.sortingGroup = static_cast<int>(_sortingGroups.size());
        _sortingGroups.push_back({canvas, {}});
    }
    // This takes a second pass because a canvas or group may come after the graphic in the
    // component list and still applies to it. Graphics outside any canvas are left out.
    for (const auto& component : object.Components()) {
        if (!component->IsEnabledAndActive()) continue;
        const Role role = RoleOf(component->GetType());
        if (role == Role::Graphic && place.sortingGroup >= 0)
            _sortingGroups[static_cast<std::size_t>(place.sortingGroup)].entries.push_back(
                {dynamic_cast<Graphic*>(component.get()), place});
    }
    // A mask clips only the objects below its own object. Other graphics on the same object, such as a frame, may be
    // larger than the clipped area.
    for (const auto& component : object.Components())
        if (component->IsEnabledAndActive() && RoleOf(component->GetType()) == Role::Mask) {
            _clips.push_back({static_cast<Mask*>(component.get()), place.clip});
            place.clip = static_cast<int>(_clips.size()) - 1;
        }
    for (std::size_t i = 0; i < object.ChildCount(); ++i) Gather(*object.Child(i), place);
}

std::span<const DrawList::Item> DrawList::Items() {
    if (_isStale || _version != Scene::TreeVersion()) {
        _groups.clear();
        _clips.clear();
        _sortingGroups.clear();
        Gather(Get<Scene>().Root(), {});
        _version = Scene::TreeVersion();
        _isStale = false;
    }

    std::vector<GroupState> groups;
    groups.reserve(_groups.size());
    for (const auto& [group, outer] : _groups) {
        GroupState state;
        // The outer state is already complete here: an alpha of 0.5 inside a combined 0.5 gives
        // 0.25.
        if (outer >= 0) state = groups[static_cast<std::size_t>(outer)];
        state.alpha *= group->Alpha();
        state.catchesPointer &= group->CatchesPointer();
        groups.push_back(state);
    }
    std::vector<Rect> clips;
    clips.reserve(_clips.size());
    for (const auto& [mask, outer] : _clips) {
        const Rect own = ClipOf(*mask);
        clips.push_back(outer < 0 ? own : Overlap(own, clips[static_cast<std::size_t>(outer)]));
    }

    // Sorts pointers so that `_sortingGroups` stays in tree order. The stable sort falls back on
    // that order when layer and sorting order are equal, also in later calls without a new walk.
    std::vector<const SortingGroup*> sortingGroups;
    sortingGroups.reserve(_sortingGroups.size());
    for (const SortingGroup& sortingGroup : _sortingGroups) sortingGroups.push_back(&sortingGroup);
    std::stable_sort(sortingGroups.begin(), sortingGroups.end(), [](const SortingGroup* a, const SortingGroup* b) {
        return std::pair(LayerIndex(*a->canvas), a->canvas->SortingOrder()) <
               std::pair(LayerIndex(*b->canvas), b->canvas->SortingOrder());
    });

    _items.clear();
    for (const SortingGroup* sortingGroup : sortingGroups)
        for (const auto& [graphic, place] : sortingGroup->entries) {
            Item item{graphic, 1, place.isReachable, {}};
            if (place.group >= 0) {
                const GroupState& state = groups[static_cast<std::size_t>(place.group)];
                item.alpha = state.alpha;
                item.catchesPointer &= state.catchesPointer;
            }
            if (place.clip >= 0) item.clip = clips[static_cast<std::size_t>(place.clip)];
            _items.push_back(item);
        }
    return _items;
}

}  // namespace stage
