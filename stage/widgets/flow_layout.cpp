/*
 * Breaks the children into lines and derives sizes and positions from those lines. Measuring the
 * height and arranging both call Lines, which reads the current width, so the width has to be
 * final before the vertical axis is measured. The lines aren't kept between calls. Fill and
 * Arrange therefore have to compute a child's width alike.
 */
#include "stage/widgets/flow_layout.h"

#include <algorithm>

#include "stage/scene/object.h"
#include "stage/scene/transform.h"

namespace stage {

STAGE_REGISTER(FlowLayout);

std::vector<FlowLayout::Line> FlowLayout::Lines() const {
    std::vector<Line> lines = Fill(GetRect()->Width() - GetPadding().Along(Axis::Horizontal));
    // In a centred layout, retry with a limit just below the longest line, as long as this takes
    // no extra line. Five children of 100 in a room of 400 without spacing begin as 400 and 100.
    // The limit 399 gives 300 and 200; the limit 299 would need three lines, so three and two
    // remain.
    if (AlignmentAlong(Axis::Horizontal) != 0.5f || lines.size() < 2) return lines;
    const auto longest = [](const std::vector<Line>& all) { return std::ranges::max(all, {}, &Line::width).width; };
    while (true) {
        std::vector<Line> shorter = Fill(longest(lines) - 1);
        // Each accepted round has a shorter longest line, so the loop ends. A child wider than the
        // limit keeps its width and stops it here.
        if (shorter.size() > lines.size() || longest(shorter) >= longest(lines)) return lines;
        lines = std::move(shorter);
    }
}

std::vector<FlowLayout::Line> FlowLayout::Fill(float longest) const {
    const float room = GetRect()->Width() - GetPadding().Along(Axis::Horizontal);
    std::vector<Line> lines;
    float x = 0;
    for (RectTransform* child : Children()) {
        const bool isAlone = FlexibleSizeOf(child->GetObject(), Axis::Horizontal) > 0;
        const float width = isAlone ? room : std::min(room, PreferredSizeOf(child->GetObject(), Axis::Horizontal));
        // x already contains the spacing after the previous child. The small tolerance keeps
        // rounding errors from wrapping a line that fits exactly.
        if (lines.empty() || x + width > longest + 0.01f) {
            lines.emplace_back();
            x = 0;
        }
        lines.back().children.push_back(child);
        const float min = MinSizeOf(child->GetObject(), Axis::Vertical);
        const float request = PreferredSizeOf(child->GetObject(), Axis::Vertical);
        lines.back().height = std::max(lines.back().height, request);
        // Only children that are alone in their line and have a minimum height may shrink.
        lines.back().minHeight =
            std::max(lines.back().minHeight, isAlone && min > 0 ? std::min(min, request) : request);
        lines.back().width = x + width;
        x += width + _spacing.x;
    }
    return lines;
}

void FlowLayout::Shrink(std::vector<Line>& lines) const {
    // The first lines give up their height first: if 30 is missing and the first two lines can
    // spare 20 each, they give 20 and 10.
    float missing = PreferredSize(Axis::Vertical) - GetRect()->Height();
    for (Line& line : lines) {
        if (missing <= 0) return;
        const float given = std::min(missing, line.height - line.minHeight);
        line.height -= given;
        missing -= given;
    }
}

void FlowLayout::Measure(Axis axis) {
    if (axis == Axis::Horizontal) {
        // The children can wrap, so no minimum width is requested. The preferred width puts them
        // all in one line.
        SizeRequest request{0, GetPadding().Along(axis), 0};
        const auto children = Children();
        for (const RectTransform* child : children)
            request.preferred += PreferredSizeOf(child->GetObject(), axis) + _spacing.x;
        if (!children.empty()) request.preferred -= _spacing.x;
        return SetSizeRequest(axis, request);
    }
    const auto lines = Lines();
    SizeRequest request{GetPadding().Along(axis), GetPadding().Along(axis), 0};
    if (!lines.empty()) request.min = request.preferred += static_cast<float>(lines.size() - 1) * _spacing.y;
    for (const Line& line : lines) {
        request.min += line.minHeight;
        request.preferred += line.height;
    }
    SetSizeRequest(axis, request);
}

void FlowLayout::Arrange(Axis axis) {
    const float room = GetRect()->Width() - GetPadding().Along(Axis::Horizontal);
    float top = GetPadding().Top;
    std::vector<Line> lines = Lines();
    if (axis == Axis::Vertical) {
        const float spare = GetRect()->Height() - PreferredSize(axis);
        top += std::max(spare, 0.0f) * AlignmentAlong(axis);
        Shrink(lines);
    }
    for (const Line& line : lines) {
        float left = GetPadding().Left + (room - line.width) * AlignmentAlong(Axis::Horizontal);
        for (RectTransform* child : line.children) {
            if (axis == Axis::Horizontal) {
                const bool isAlone = FlexibleSizeOf(child->GetObject(), axis) > 0;
                const float width = isAlone ? room : std::min(room, PreferredSizeOf(child->GetObject(), axis));
                Place(*child, axis, left, width);
                left += width + _spacing.x;
            } else {
                // Shrink may have made the line lower than the child's preferred height.
                const float height = std::min(line.height, PreferredSizeOf(child->GetObject(), axis));
                Place(*child, axis, top + (line.height - height) * AlignmentAlong(axis), height);
            }
        }
        top += line.height + _spacing.y;
    }
}

}  // namespace stage
