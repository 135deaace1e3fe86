#include "game/guide/guide_views.h"

#include <numbers>

#include "framework/ui/shown.h"
#include "game/inventory/rows/package_view.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"

namespace Engine {

namespace {

constexpr float GapToArrow = 24;
constexpr float TailOverlap = 12;
constexpr float GapToFrame = 8;

bool Contains(const stage::Object& top, const stage::Object* object) {
    while (object && object != &top) object = object->Parent();
    return object != nullptr;
}

float Clamp(float value, float from, float to) { return from > to ? (from + to) / 2 : std::clamp(value, from, to); }

}  // namespace

void GuideView::SetText(const std::string& text) {
    if (_text) _text->SetText(text);
}

void GuideView::PointAt(const std::vector<stage::Ref<stage::RectTransform>>& elements, stage::Vector2 offset) {
    _elements = elements;
    _element = elements.empty() ? nullptr : elements.front();
    _offset = offset;
    for (const auto& pointer : {_arrowRect, _frame}) SetShown(pointer, bool(_element));
    // Subscribe to the elements' buttons as well. OnUpdate looks for presses on the elements, but misses a quick tap in
    // a slow frame if the element has moved by then.
    _clicks.End();
    for (const auto& element : elements)
        if (auto* const button = element ? element->GetObject().Find<stage::Button>() : nullptr)
            _clicks += button->OnClick.Subscribe([this] {
                if (_element) OnElementPressed.Raise();
            });
    OnLateUpdate();
}

void GuideView::SetCovered(bool isCovered) {
    for (std::size_t i = 0; i < GetObject().ChildCount(); ++i) GetObject().Child(i)->SetActive(!isCovered);
}

void GuideView::StopPointing() {
    if (auto* group = GetObject().Find<stage::CanvasGroup>()) group->SetCatchesPointer(false);
    _element = nullptr;
}

CanvasSettings GuideView::GetCanvasSettings() const {
    CanvasSettings settings;
    if (const auto* canvas = GetObject().Find<stage::Canvas>()) settings.Copy(*canvas);
    return settings;
}

// Watches for presses on the elements without blocking them.
void GuideView::OnUpdate() {
    if (!_element) return;
    for (const auto& change : stage::Get<stage::Input>().PointerChanges()) {
        if (change.phase != _pressCounts) continue;
        const stage::Object* const touched = stage::Get<stage::Pointers>().ObjectAt(change.position);
        const auto isIn = [touched](const auto& element) { return element && Contains(element->GetObject(), touched); };
        if (std::ranges::any_of(_elements, isIn)) return OnElementPressed.Raise();
    }
}

void GuideView::OnLateUpdate() {
    const auto& moving = _tooltipBody ? _tooltipBody : _arrowRect;
    if (!_element || !moving) return;
    const stage::RectTransform& area = *moving->GetObject().Parent()->GetRect();
    const stage::Rect element = _element->BoundsIn(area);
    Place(element, area.LocalRect());
    if (_frame) {
        _frame->SetLocalPosition(element.Center());
        _frame->SetSizeDelta(element.Size() + stage::Vector2{2 * GapToFrame, 2 * GapToFrame});
    }
    if (_note) MoveNoteAside(element, area);
}

void GuideView::MoveNoteAside(const stage::Rect& element, const stage::RectTransform& area) {
    // If the note isn't where this function left it, the layout has moved it, because the screen was rotated. The old
    // shift doesn't apply any more.
    if (_note->AnchoredPosition() != _notePlace) _noteShift = {};
    stage::Rect note = _note->BoundsIn(area);
    note.x -= _noteShift.x;
    note.y -= _noteShift.y;
    stage::Vector2 shift;
    const stage::Rect arrow = _arrowRect->BoundsIn(area);
    if (Touches(element, note) || Touches(arrow, note)) {
        // Move the note to the left of what it covers. If the note isn't beside the element, keep it close to the
        // arrow: further to the left, it would seem to describe the neighbouring element.
        const bool isAtItsHeight = note.y < element.Max().y && element.y < note.Max().y;
        shift.x = (isAtItsHeight ? element.x - GapToArrow : arrow.x) - note.Max().x;
        // Put the note above the arrow instead if there is no room to the left, or if the note would hide the element's
        // neighbours there.
        const bool standsOnIt = arrow.Center().y > element.Max().y;
        if (note.x + shift.x < area.LocalRect().x || (isAtItsHeight && standsOnIt))
            shift = {0, std::max(arrow.Max().y, element.Max().y) + GapToArrow - note.y};
    }
    if (shift != _noteShift) _note->SetAnchoredPosition(_note->AnchoredPosition() + shift - _noteShift);
    _noteShift = shift;
    _notePlace = _note->AnchoredPosition();
}

void GuideView::Place(const stage::Rect& element, const stage::Rect& area) {
    // Point at the element from above or below, where there is more room. If the element is taller than half the
    // screen, point at its middle.
    const float above = area.Max().y - element.Max().y, below = element.y - area.y;
    const bool isAbove = above >= below;
    const bool isLarge = element.height > area.height / 2;
    const bool isColumn = isLarge && element.width < area.width / 4;
    if (isColumn && _tooltipBody && _arrowRect && _offset == stage::Vector2()) return PlaceBeside(element, area);
    if (_isBesideIfUpright && _arrowRect && area.height > area.width) return PlaceBeside(element, area);
    const float edge = isLarge ? element.Center().y : isAbove ? element.Max().y : element.y;
    const float up = isAbove ? 1.0f : -1.0f;
    const float arrow = _arrowRect ? _arrowRect->Width() : 0;
    if (_arrowRect && _pointsAtCorner) {
        const float side = element.Center().x <= area.Center().x ? 1.0f : -1.0f;
        const float distance = arrow / 2 * std::numbers::sqrt2_v<float> / 2;
        _arrowRect->SetLocalPosition(
            stage::Vector2{element.Center().x + side * (element.width / 2 + distance), edge + up * distance});
        _arrowRect->SetLocalRotation({0, 0, side > 0 ? -135 * up : -45 * up});
    } else if (_arrowRect) {
        _arrowRect->SetLocalPosition(stage::Vector2{element.Center().x, edge + up * (arrow / 2)});
        _arrowRect->SetLocalRotation({0, 0, isAbove ? -90.0f : 90.0f});
    }
    if (!_tooltipBody) return;
    const stage::Vector2 half = _tooltipBody->Size() * 0.5f;
    stage::Vector2 middle = element.Center() + _offset;
    if (_offset == stage::Vector2()) middle.y = edge + up * (std::max(arrow, GapToArrow) + half.y);
    middle = {Clamp(middle.x, area.x + half.x + GapToArrow, area.Max().x - half.x - GapToArrow),
        Clamp(middle.y, area.y + half.y + GapToArrow, area.Max().y - half.y - GapToArrow)};
    _tooltipBody->SetLocalPosition(middle);
    if (_offset != stage::Vector2() && _arrowRect) PlaceTail(element, middle);
}

// Places the arrow and the text beside the element: there may be no room above or below it.
void GuideView::PlaceBeside(const stage::Rect& element, const stage::Rect& area) {
    const float side = element.Center().x <= area.Center().x ? 1.0f : -1.0f;
    const float arrow = _arrowRect->Width();
    const auto beside = [&](float distance) {
        return element.Center() + stage::Vector2{side * (element.width / 2 + distance), 0};
    };
    _arrowRect->SetLocalPosition(beside(arrow / 2));
    _arrowRect->SetLocalRotation({0, 0, side > 0 ? 180.0f : 0.0f});
    if (_tooltipBody) _tooltipBody->SetLocalPosition(beside(arrow + GapToArrow + _tooltipBody->Width() / 2));
}

void GuideView::PlaceTail(const stage::Rect& element, stage::Vector2 middle) {
    const stage::Vector2 half = _tooltipBody->Size() * 0.5f;
    const float arrow = _arrowRect->Width(), corner = 2 * arrow;
    const float towards = element.Center().y >= middle.y ? 1.0f : -1.0f;
    const float room = (towards > 0 ? element.y - middle.y : middle.y - element.Max().y) - half.y;
    const float length = std::clamp(room + TailOverlap, 0.0f, arrow);
    _arrowRect->SetLocalScale({length / arrow, length / arrow, 1});
    _arrowRect->SetLocalPosition(
        stage::Vector2{Clamp(element.Center().x, middle.x - half.x + corner, middle.x + half.x - corner),
            middle.y + towards * (half.y + length / 2)});
    _arrowRect->SetLocalRotation({0, 0, towards * 90});
}

}  // namespace Engine
