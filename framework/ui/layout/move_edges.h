// How rectangles grow.
#pragma once

#include "stage/scene/transform.h"
#include "stage/screen/layout_part.h"

namespace Foundation {

// Outwards, whatever anchors and pivot are: the left or lower edge, and the right or upper one.
inline void MoveEdges(stage::RectTransform& rect, stage::Axis axis, float near, float far) {
    const auto onAxis = [axis](float length) {
        return axis == stage::Axis::Horizontal ? stage::Vector2{length, 0} : stage::Vector2{0, length};
    };
    const float pivot = Along(rect.Pivot(), axis);
    const stage::Vector2 position = rect.AnchoredPosition() + onAxis(far * pivot - near * (1 - pivot));
    rect.SetSizeDelta(rect.SizeDelta() + onAxis(near + far));
    rect.SetAnchoredPosition(position);
}

}  // namespace Foundation
