#include "stage/widgets/narrow_place.h"

#include <utility>

#include "stage/scene/object.h"
#include "stage/screen/canvas.h"

namespace stage {

STAGE_REGISTER(NarrowPlace);

NarrowPlace::Place NarrowPlace::PlaceOf(const RectTransform& rect) {
    return {rect.AnchorMin(),        rect.AnchorMax(), rect.Pivot(),
            rect.AnchoredPosition(), rect.SizeDelta(), rect.LocalScale()};
}

void NarrowPlace::OnLateUpdate() {
    const auto* const canvas = GetObject().FindInParents<Canvas>();
    RectTransform* const rect = GetObject().GetRect();
    if (!canvas || !rect || !_place) return;
    const bool isNarrow = canvas->GetObject().GetRect()->Width() < _narrowerThan;
    if (std::exchange(_isNarrow, isNarrow) == isNarrow) return;
    if (isNarrow) _usual = PlaceOf(*rect);
    const Place place = isNarrow ? PlaceOf(*_place) : _usual;
    rect->SetAnchors(place.AnchorMin, place.AnchorMax);
    rect->SetPivot(place.Pivot);
    rect->SetSizeDelta(place.SizeDelta);
    rect->SetAnchoredPosition(place.Position);
    rect->SetLocalScale(place.Scale);
}

}  // namespace stage
