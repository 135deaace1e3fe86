// Places children like words: side by side, and on the next line when one is full.
#pragma once

#include "stage/widgets/layout.h"

namespace stage {

// Flexible children have a line of their own. Heights follow from widths; where there is too little, those that can be
// lower than they wish give way. Lines in the middle share their children evenly: three and two, not four and one.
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
