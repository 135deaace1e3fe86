/*
 * Places a tooltip's bubble and chooses its look. Side, text and pivot should be set before
 * SetPosition, which uses the bubble's size and pivot at that moment, and SetFollowPosition comes
 * last, as it keeps the distance that it finds.
 */
#include "framework/ui/popups/tooltip_view.h"

#include "stage/motion/position_constraint.h"

namespace Foundation {

STAGE_REGISTER(TooltipView);

namespace {

// Returns how far to move something that begins at `start`, so that it is inside the area. If it is longer than the
// area, one of its ends stays outside.
float MoveInside(float start, float length, float areaStart, float areaLength) {
    // In an area from 0 to 100, a bubble of length 20 at 90 is moved by -10, and one at -5 by 5.
    if (start + length > areaStart + areaLength) return areaStart + areaLength - start - length;
    return std::max(areaStart - start, 0.0f);
}

}  // namespace

void TooltipView::SetupTooltipAnchor(TooltipAnchor anchor) {
    if (_backgroundDatas.empty()) return;
    auto background = std::find_if(_backgroundDatas.begin(), _backgroundDatas.end(),
        [&](const TooltipBackgroundData& data) { return data.anchor == anchor; });
    if (background == _backgroundDatas.end()) background = _backgroundDatas.begin();
    _tooltipBackgroundImage->SetSprite(background->backgroundImage);
    _tooltipBackgroundImage->SetNativeSize();
    _tooltipText->GetRect()->SetAnchoredPosition(background->textOffset);
}

void TooltipView::SetPosition(stage::Vector2 position) {
    const stage::Vector2 size = _tooltipRectTransform->Size();
    // `position` is where the pivot goes, so the corner lies before it by the pivot's share of the
    // size.
    const stage::Vector2 corner = position - size * _tooltipRectTransform->Pivot();
    const stage::Rect area = (ViewTarget() ? *ViewTarget() : *GetRect()).LocalRect();
    _tooltipRectTransform->SetAnchoredPosition({position.x + MoveInside(corner.x, size.x, area.x, area.width),
        position.y + MoveInside(corner.y, size.y, area.y, area.height)});
}

void TooltipView::SetFollowPosition(stage::Transform& target) {
    stage::Object& bubble = _tooltipRectTransform->GetObject();
    const stage::Object* parent = bubble.Parent();
    // The bubble's local position is relative to its parent, so the target is converted to the
    // same space before the two are subtracted.
    const stage::Vector3 place = parent ? parent->GetTransform().PointToLocal(target.Position()) : target.Position();
    auto& constraint = bubble.FindOrAdd<stage::PositionConstraint>();
    constraint.SetSource(&target);
    constraint.SetOffset(_tooltipRectTransform->LocalPosition() - place);
}

}  // namespace Foundation
