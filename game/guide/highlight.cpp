#include "game/guide/highlight.h"

#include "stage/scene/object.h"
#include "stage/screen/canvas.h"

namespace Engine {

Highlight::Highlight(const std::vector<stage::Ref<stage::RectTransform>>& elements, int sortingOrder,
                     bool canBePressed) {
    for (const auto& element : elements) {
        if (!element) continue;
        stage::Object& object = element->GetObject();
        Lifted lifted{.Element = element, .HadCatcher = object.Find<stage::PointerCatcher>() != nullptr};
        if (const auto* canvas = object.Find<stage::Canvas>()) {
            lifted.HadCanvas = true;
            lifted.OverrodeSorting = canvas->OverridesSorting();
            lifted.SortingLayer = canvas->SortingLayer();
            lifted.SortingOrder = canvas->SortingOrder();
        }
        _lifted.push_back(std::move(lifted));
        auto& canvas = object.FindOrAdd<stage::Canvas>();
        canvas.SetOverridesSorting(true);
        canvas.SetSortingLayer(stage::SortingLayers().back());
        canvas.SetSortingOrder(sortingOrder);
        if (canBePressed) object.FindOrAdd<stage::PointerCatcher>();
    }
}

Highlight::~Highlight() {
    for (const Lifted& lifted : _lifted) {
        if (!lifted.Element) continue;
        stage::Object& object = lifted.Element->GetObject();
        auto* catcher = object.Find<stage::PointerCatcher>();
        if (catcher && !lifted.HadCatcher) catcher->Destroy();
        auto* canvas = object.Find<stage::Canvas>();
        if (!canvas) continue;
        canvas->SetOverridesSorting(lifted.OverrodeSorting);
        if (!lifted.HadCanvas) {
            canvas->Destroy();
            continue;
        }
        canvas->SetSortingLayer(lifted.SortingLayer);
        canvas->SetSortingOrder(lifted.SortingOrder);
    }
}

}  // namespace Engine
