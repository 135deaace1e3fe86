/*
 * Switches an object between its usual place and one read from a marker rectangle, depending on
 * the size of the outermost canvas. Late updates compare that size with two limits, and move the
 * object only when the answer changes, so what else moves it in between isn't overwritten.
 */
#include "stage/widgets/narrow_place.h"

#include <utility>

#include "stage/scene/object.h"
#include "stage/screen/canvas.h"

namespace stage {

STAGE_REGISTER(NarrowPlace);

namespace {

// Finds the outermost canvas. Don't use the nearest one: a guide adds a canvas to the object that it points at.
const RectTransform* ScreenOf(const Object& object) {
    const RectTransform* screen = nullptr;
    for (const Object* parent = &object; parent; parent = parent->Parent())
        if (parent->Find<Canvas>()) screen = parent->GetRect();
    return screen;
}

}  // namespace

NarrowPlace::Place NarrowPlace::PlaceOf(const RectTransform& rect) {
    return {
        rect.AnchorMin(), rect.AnchorMax(), rect.Pivot(), rect.AnchoredPosition(), rect.SizeDelta(), rect.LocalScale()};
}

void NarrowPlace::MoveTo(const Place& place) const {
    RectTransform& rect = *GetObject().GetRect();
    rect.SetAnchors(place.AnchorMin, place.AnchorMax);
    rect.SetPivot(place.Pivot);
    rect.SetSizeDelta(place.SizeDelta);
    rect.SetAnchoredPosition(place.Position);
    rect.SetLocalScale(place.Scale);
}

void NarrowPlace::SetPlace(RectTransform& place) {
    _place = &place;
    if (_isNarrow) MoveTo(PlaceOf(place));
}

void NarrowPlace::OnLateUpdate() {
    const RectTransform* const screen = ScreenOf(GetObject());
    const RectTransform* const rect = GetObject().GetRect();
    if (!screen || !rect || !_place) return;
    // With the defaults, a canvas 2048 wide is not narrow and one 1200 wide is, while a height
    // limit of 0 rules out no canvas.
    const bool isNarrow = screen->Width() < _narrowerThan || screen->Height() < _lowerThan;
    if (std::exchange(_isNarrow, isNarrow) == isNarrow) return;
    // Save the usual place before MoveTo overwrites it, because the way back starts from this
    // copy.
    if (isNarrow) _usual = PlaceOf(*rect);
    MoveTo(isNarrow ? PlaceOf(*_place) : _usual);
}

}  // namespace stage
