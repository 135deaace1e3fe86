#include "game/guide/highlight.h"

#include "stage/scene/object.h"
#include "stage/screen/canvas.h"

namespace Engine {

Highlight::Highlight(const std::vector<stage::Ref<stage::RectTransform>>& elements, int sortingOrder) {
    for (const auto& element : elements) {
        if (!element) continue;
        stage::Object& object = element->GetObject();
        // Add a canvas even if the object already has one. The newest canvas sets the order, and other code may remove
        // its own canvas at any time, for example when coins have landed on a counter.
        auto& canvas = object.Add<stage::Canvas>();
        canvas.SetOverridesSorting(true);
        canvas.SetSortingLayer(stage::SortingLayers().back());
        canvas.SetSortingOrder(sortingOrder);
        _canvases.push_back(&canvas);
        if (!object.Find<stage::PointerCatcher>()) _catchers.push_back(&object.Add<stage::PointerCatcher>());
    }
}

Highlight::~Highlight() {
    for (const auto& catcher : _catchers)
        if (catcher) catcher->Destroy();
    for (const auto& canvas : _canvases) {
        if (!canvas) continue;
        canvas->SetOverridesSorting(false);
        canvas->Destroy();
    }
}

}  // namespace Engine
