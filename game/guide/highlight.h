// Lifts parts of the screen above the shade that a bubble lays over everything else, and puts them back in its end.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

class Highlight final {
public:
    // Those that can't be pressed leave the press to whatever lies over them.
    Highlight(const std::vector<stage::Ref<stage::RectTransform>>& elements, int sortingOrder, bool canBePressed);
    Highlight(const Highlight&) = delete;
    Highlight& operator=(const Highlight&) = delete;
    ~Highlight();

private:
    // What it had before.
    struct Lifted {
        stage::Ref<stage::RectTransform> Element;
        bool HadCanvas = false;
        bool HadCatcher = false;
        bool OverrodeSorting = false;
        std::string SortingLayer;
        int SortingOrder = 0;
    };
    std::vector<Lifted> _lifted;
};

}  // namespace Engine
