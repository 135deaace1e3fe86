#include "stage/widgets/flow_layout.h"

#include "stage/scene/object.h"
#include "stage/scene/transform.h"

namespace stage {

STAGE_REGISTER(FlowLayout);

std::vector<FlowLayout::Line> FlowLayout::Lines() const {
    const float room = GetRect()->Width() - GetPadding().Along(Axis::Horizontal);
    std::vector<Line> lines;
    float x = 0;
    for (RectTransform* child : Children()) {
        const bool isAlone = FlexibleSizeOf(child->GetObject(), Axis::Horizontal) > 0;
        const float width = isAlone ? room : std::min(room, PreferredSizeOf(child->GetObject(), Axis::Horizontal));
        if (lines.empty() || x + width > room + 0.01f) {
            lines.emplace_back();
            x = 0;
        }
        lines.back().children.push_back(child);
        lines.back().height = std::max(lines.back().height, PreferredSizeOf(child->GetObject(), Axis::Vertical));
        lines.back().width = x + width;
        x += width + _spacing.x;
    }
    return lines;
}

void FlowLayout::Measure(Axis axis) {
    if (axis == Axis::Horizontal) {
        Wish wish{0, GetPadding().Along(axis), 0};
        const auto children = Children();
        for (const RectTransform* child : children)
            wish.preferred += PreferredSizeOf(child->GetObject(), axis) + _spacing.x;
        if (!children.empty()) wish.preferred -= _spacing.x;
        return SetWish(axis, wish);
    }
    float height = GetPadding().Along(axis);
    const auto lines = Lines();
    for (const Line& line : lines) height += line.height + _spacing.y;
    if (!lines.empty()) height -= _spacing.y;
    SetWish(axis, {height, height, 0});
}

void FlowLayout::Arrange(Axis axis) {
    const float room = GetRect()->Width() - GetPadding().Along(Axis::Horizontal);
    float top = GetPadding().Top;
    for (const Line& line : Lines()) {
        float left = GetPadding().Left + (room - line.width) * AlignmentAlong(Axis::Horizontal);
        for (RectTransform* child : line.children) {
            if (axis == Axis::Horizontal) {
                const bool isAlone = FlexibleSizeOf(child->GetObject(), axis) > 0;
                const float width = isAlone ? room : std::min(room, PreferredSizeOf(child->GetObject(), axis));
                Place(*child, axis, left, width);
                left += width + _spacing.x;
            } else {
                const float height = PreferredSizeOf(child->GetObject(), axis);
                Place(*child, axis, top + (line.height - height) * AlignmentAlong(axis), height);
            }
        }
        top += line.height + _spacing.y;
    }
}

}  // namespace stage
