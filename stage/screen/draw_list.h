// All active graphics, in drawing order. To find what is under the pointer, go through the list backwards.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stage/core/geometry.h"

namespace stage {

class Canvas;
class CanvasGroup;
class Graphic;
class Mask;
class Object;
class Stage;

class DrawList {
public:
    explicit DrawList(Stage&) {}

    struct Item {
        Graphic* graphic = nullptr;
        // The combined effect of the canvas groups and masks that contain the graphic. `clip` is the part of the world
        // in which the graphic is visible. Nullopt if there is no mask.
        float alpha = 1;
        bool catchesPointer = true;
        std::optional<Rect> clip;
    };
    // Returns the graphics of the scene as it is now. Valid until the scene changes.
    std::span<const Item> Items();
    // Makes the next call of Items gather all graphics again. Call this after a change that doesn't increase
    // Scene::TreeVersion.
    void Regroup() { _isStale = true; }

private:
    struct Group {
        CanvasGroup* group;
        int outer;
    };
    struct Clip {
        Mask* mask;
        int outer;
    };
    struct Place {
        int group = -1;
        int clip = -1;
        int sortingGroup = -1;
        bool isReachable = true;
    };
    struct Entry {
        Graphic* graphic;
        Place place;
    };
    // Graphics that are sorted together: all graphics of an outermost canvas, or of an inner canvas with its own
    // sorting.
    struct SortingGroup {
        Canvas* canvas;
        std::vector<Entry> entries;
    };

    void Gather(const Object& object, Place place);

    std::uint32_t _version = 0;
    bool _isStale = true;
    std::vector<Group> _groups;
    std::vector<Clip> _clips;
    std::vector<SortingGroup> _sortingGroups;
    std::vector<Item> _items;
};

}  // namespace stage
