/*
 * Lets the base fitter resize the rectangle, but uses the outcome only as a measurement. The size
 * is then limited, the old size restored, and the difference applied by moving just the edges that
 * may grow.
 */
#include "framework/ui/layout/content_size_fitter_extended.h"

#include "framework/ui/layout/move_edges.h"
#include "stage/scene/transform.h"

namespace Foundation {

STAGE_REGISTER(ContentSizeFitterExtended);

void ContentSizeFitterExtended::SetDefaultSize(stage::Vector2 size) {
    _defaultSize = size;
    _overrideDefaultSize = true;
    Mark();
}

// Keeps the first size that isn't zero. It has to run before the base class fits the rectangle, or
// a fitted size would become the default.
void ContentSizeFitterExtended::CaptureDefault() {
    const stage::Vector2 size = GetRect()->Size();
    if (_capturedDefault == stage::Vector2{} && (size.x > 0 || size.y > 0)) _capturedDefault = size;
}

void ContentSizeFitterExtended::OnEnable() {
    CaptureDefault();
    stage::ContentSizeFitter::OnEnable();
}

float ContentSizeFitterExtended::Limited(stage::Axis axis, float size) const {
    const bool isWidth = axis == stage::Axis::Horizontal;
    const float usual = Along(DefaultSize(), axis);
    // Later limits win: with a maximum of 80 and a default of 120 as minimum, 100 becomes 80, then
    // 120.
    if (isWidth ? _useMinWidth : _useMinHeight) size = std::max(size, isWidth ? _minWidth : _minHeight);
    if (isWidth ? _useMaxWidth : _useMaxHeight) size = std::min(size, isWidth ? _maxWidth : _maxHeight);
    if (isWidth ? _useDefaultAsMinWidth : _useDefaultAsMinHeight) size = std::max(size, usual);
    if (isWidth ? _useDefaultAsMaxWidth : _useDefaultAsMaxHeight) size = std::min(size, usual);
    return std::max(size, 0.0f);
}

void ContentSizeFitterExtended::Arrange(stage::Axis axis) {
    CaptureDefault();
    stage::RectTransform& rect = *GetRect();
    const stage::Vector2 before = rect.Size();
    stage::ContentSizeFitter::Arrange(axis);
    const float grown = Limited(axis, Along(rect.Size(), axis)) - Along(before, axis);
    rect.SetSize(before);
    const bool near = axis == stage::Axis::Horizontal ? _growLeft : _growDown;
    const bool far = axis == stage::Axis::Horizontal ? _growRight : _growUp;
    // A rectangle that can grow towards both sides grows around its pivot.
    const float share = near && far ? Along(rect.Pivot(), axis) : near ? 1.0f : 0.0f;
    // With both sides free, a pivot of 0.25 and growth of 40, the near edge moves 10 and the far
    // edge 30.
    if (near || far) MoveEdges(rect, axis, grown * share, grown * (1 - share));
}

}  // namespace Foundation
