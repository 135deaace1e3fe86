/*
 * Computes positions and values from the space at hand. The two line layouts hand their
 * measurements to `CellsInLine` and move their children to the places it returns, while the aspect
 * ratio classes blend two values by the shape of the safe area and pass the result to
 * `UpdateValue`.
 */
#include "framework/ui/layout/screen_shape.h"

#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"

namespace Foundation {

STAGE_REGISTER(VerticalCustomLayout);
STAGE_REGISTER(HorizontalCustomLayout);
STAGE_REGISTER(AspectRatioLeftPadding);
STAGE_REGISTER(AspectRatioScaler);

namespace {

// Cells of the same size, one after another.
struct CellsInLine {
    std::size_t count;
    float size, spacing, room;
    // How much of the line is before its anchor, from 0 to 1.
    float before;

    // Returns the distance from the anchor to the middle of a cell.
    float PlaceOf(std::size_t cell) const {
        // There is no spacing after the last cell: 3 cells of 100 with spacing 10 take 320.
        const float step = size + spacing, total = step * static_cast<float>(count) - spacing;
        const float scale = room < total ? room / total : 1;
        // Anchored in the middle, those cells are at -110, 0 and 110. With room for only 160 the
        // scale is 0.5 and they are at -55, 0 and 55; the cells keep their size and overlap.
        return scale * (size / 2 - before * total + step * static_cast<float>(cell));
    }
};

}  // namespace

void VerticalCustomLayout::Arrange() {
    const stage::Object& object = GetObject();
    // The anchor types count 0, 1, 2, so half of that is the part of the line before the anchor:
    // 0, 0.5 or 1.
    const CellsInLine cells{
        object.ChildCount(), _cellHeight, _spacing, GetRect()->Height(), static_cast<float>(_anchorType) / 2};
    for (std::size_t i = 0; i < cells.count; ++i) {
        stage::RectTransform* child = object.Child(i)->GetRect();
        // A child without a rectangle is skipped, but its place stays empty.
        if (!child) continue;
        const float y = cells.PlaceOf(i);
        child->SetAnchoredPosition({child->AnchoredPosition().x, _topToBottomOrder ? -y : y});
        const float width = GetRect()->Width();
        // In a stack 300 wide, a child of 200 by 100 becomes 300 by 150. The check prevents a
        // division by zero.
        if (_scaleChildren && child->Width() > 0) child->SetSize({width, width * child->Height() / child->Width()});
    }
}

void HorizontalCustomLayout::Arrange() {
    if (!GetRect()) return;
    const stage::Object& object = GetObject();
    const CellsInLine cells{
        object.ChildCount(), _cellWidth, _spacing, GetRect()->Width(), static_cast<float>(_anchorType) / 2};
    for (std::size_t i = 0; i < cells.count; ++i)
        if (stage::RectTransform* const child = object.Child(i)->GetRect())
            child->SetAnchoredPosition({cells.PlaceOf(i), child->AnchoredPosition().y});
}

void AspectRatioModifier::UpdatedDimensions() {
    const stage::Rect safeArea = stage::Get<stage::Surface>().SafeArea();
    const float square = _squareRatio.x / _squareRatio.y, wide = _wideRatio.x / _wideRatio.y;
    // Equal ratios would divide by zero below.
    if (safeArea.height <= 0 || wide <= square) return;
    // Shapes outside the two ratios get the nearer end value. With the default ratios, a shape of
    // 1.75 is about halfway between them, so values 10 and 30 give about 20.
    const float ratio = std::clamp(safeArea.width / safeArea.height, square, wide);
    UpdateValue(Multiplier * stage::Lerp(_squareValue, _wideValue, (ratio - square) / (wide - square)));
}

void AspectRatioLeftPadding::SetIsActive(bool isActive) {
    // Set first, because `UpdateValue` ignores values while this is false.
    _isActive = isActive;
    if (isActive) UpdatedDimensions();
    else SetPadding(static_cast<float>(_defaultValue));
}

void AspectRatioLeftPadding::UpdateValue(float value) {
    // While inactive, a resize must not replace the default padding.
    if (_isActive) SetPadding(std::trunc(value));
}

void AspectRatioLeftPadding::SetPadding(float left) {
    if (!_target) return;
    stage::Padding padding = _target->GetPadding();
    padding.Left = left;
    _target->SetPadding(padding);
}

void AspectRatioScaler::UpdateValue(float value) {
    if (_target) _target->SetLocalScale({value, value, value});
}

}  // namespace Foundation
