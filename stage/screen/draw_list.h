// Every visible graphic in the order in which it is drawn. Drawing walks it forwards, the pointer backwards.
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
        // What groups above make of it, and the world rectangle that masks leave.
        float alpha = 1;
        bool catchesPointer = true;
        std::optional<Rect> clip;
    };
    // As the scene is now. Good until anything in it changes.
    std::span<const Item> Items();
    // For changes that the scene does not notice.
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
        int sheet = -1;
        bool isReachable = true;
    };
    struct Entry {
        Graphic* graphic;
        Place place;
    };
    // What is drawn in one go: an outermost canvas, or an inner one with its own sorting.
    struct Sheet {
        Canvas* canvas;
        std::vector<Entry> entries;
    };

    void Gather(const Object& object, Place place);

    std::uint32_t _version = 0;
    bool _isStale = true;
    std::vector<Group> _groups;
    std::vector<Clip> _clips;
    std::vector<Sheet> _sheets;
    std::vector<Item> _items;
};

}  // namespace stage
