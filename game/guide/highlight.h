// Lifts parts of the screen above the shade that a bubble lays over everything else, and puts them back in its end.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Engine {

class Highlight final {
public:
    // Those that can't be pressed leave the press to whatever lies over them.
    Highlight(const std::vector<stage::Ref<stage::RectTransform>>& elements, int sortingOrder, bool canBePressed);
    Highlight(const Highlight&) = delete;
    Highlight& operator=(const Highlight&) = delete;
    ~Highlight();

private:
    std::vector<stage::Ref<stage::Canvas>> _canvases;
    std::vector<stage::Ref<stage::PointerCatcher>> _catchers;
};

}  // namespace Engine
