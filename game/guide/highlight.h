// Lifts elements above the shade that a bubble puts over the screen, so that they can be seen and pressed. The
// destructor puts them back.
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
