// Lifts parts of the screen above the shade that a bubble lays over everything else, where they can be pressed, and
// puts them back in its end.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Engine {

class Highlight final {
public:
    Highlight(const std::vector<stage::Ref<stage::RectTransform>>& elements, int sortingOrder);
    Highlight(const Highlight&) = delete;
    Highlight& operator=(const Highlight&) = delete;
    ~Highlight();

private:
    std::vector<stage::Ref<stage::Canvas>> _canvases;
    std::vector<stage::Ref<stage::PointerCatcher>> _catchers;
};

}  // namespace Engine
