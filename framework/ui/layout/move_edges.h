#pragma once

#include "stage/scene/transform.h"
#include "stage/screen/layout_part.h"

namespace Foundation {

// Moves two opposite edges of a rectangle outwards, whatever its anchors and pivot are. `near` is the distance for the
// left or lower edge, `far` the distance for the right or upper one.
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
