// Places children like the words of a text: side by side, and on the next line when a line is full.
#pragma once

#include "stage/widgets/layout.h"

namespace stage {

// A layout of several lines. A child with a flexible width gets a line of its own. If there is too little height, such
// a child can shrink to its minimum height. In a centred layout, the lines share the children evenly: three and two,
// not four and one.
class FlowLayout final : public LayoutGroup {
public:
    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

private:
    struct Line {
        std::vector<RectTransform*> children;
        float width = 0;
        float height = 0;
        float minHeight = 0;
    };
    std::vector<Line> Lines() const;
    std::vector<Line> Fill(float longest) const;
    void Shrink(std::vector<Line>& lines) const;

    Vector2 _spacing;

    STAGE_DESCRIBE(FlowLayout, (LayoutGroup), _spacing)
};

}  // namespace stage
