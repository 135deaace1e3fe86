// Layouts: rows, columns and grids that place their children, and rectangles that adapt to their content.
#pragma once

#include <vector>

#include <boost/describe/enum.hpp>

#include "stage/core/event.h"
#include "stage/scene/component.h"
#include "stage/screen/layout_part.h"

namespace stage {

class Object;

enum class Alignment {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
};
BOOST_DESCRIBE_ENUM(Alignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
    LowerCenter, LowerRight)

struct Padding {
    float Left = 0, Right = 0, Top = 0, Bottom = 0;
    float Along(Axis axis) const { return axis == Axis::Horizontal ? Left + Right : Top + Bottom; }
    bool operator==(const Padding&) const = default;
    STAGE_DESCRIBE(Padding, (), Left, Right, Top, Bottom)
};

// The layouts that have changed. They are updated before the frame is drawn: first the widths, then the heights. Each
// time, the objects are measured from the innermost outwards, and then placed from the outermost inwards.
class Layouts {
public:
    explicit Layouts(Stage& stage);

    // Updates this rectangle, and all layouts that depend on it, before the frame is drawn.
    void Mark(RectTransform& changed);
    // Updates everything below `root` immediately: its sizes and positions are final when this returns.
    void Rebuild(RectTransform& root);
    // Whether a layout is running. Rectangles that a layout resizes needn't be marked.
    bool IsArranging() const { return _isArranging; }

private:
    void RunMarked();

    std::vector<Ref<RectTransform>> _marked;
    bool _isArranging = false;
    Subscriptions _subscriptions;
};

// The size that an object's components ask for, never negative.
float MinSizeOf(const Object& object, Axis axis);
float PreferredSizeOf(const Object& object, Axis axis);
float FlexibleSizeOf(const Object& object, Axis axis);

// The minimum, preferred and flexible size of an object, set by hand. If one of them is negative, the object's other
// components decide.
class LayoutElement final : public Component, public LayoutPart {
public:
    bool IsIgnored() const { return _isIgnored; }
    void SetIgnored(bool ignored);
    void SetPreferredSize(Vector2 size);

    float MinSize(Axis axis) const override { return axis == Axis::Horizontal ? _minSize.x : _minSize.y; }
    float PreferredSize(Axis axis) const override {
        return axis == Axis::Horizontal ? _preferredSize.x : _preferredSize.y;
    }
    float FlexibleSize(Axis axis) const override {
        return axis == Axis::Horizontal ? _flexibleSize.x : _flexibleSize.y;
    }
    int LayoutPriority() const override { return 1; }

    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }

private:
    void Mark();

    bool _isIgnored = false;
    Vector2 _minSize{-1, -1};
    Vector2 _preferredSize{-1, -1};
    Vector2 _flexibleSize{-1, -1};

    STAGE_DESCRIBE(LayoutElement, (Component), _isIgnored, _minSize, _preferredSize, _flexibleSize)
};

// The base of layouts that place their children. While disabled, a layout leaves its children where they are.
class LayoutGroup : public Component, public LayoutPart {
public:
    Padding GetPadding() const { return _padding; }
    void SetPadding(Padding padding);
    void SetChildAlignment(Alignment alignment);

    virtual void Measure(Axis axis) = 0;
    virtual void Arrange(Axis axis) = 0;

    float MinSize(Axis axis) const override { return SizeRequestAlong(axis).min; }
    float PreferredSize(Axis axis) const override { return SizeRequestAlong(axis).preferred; }
    float FlexibleSize(Axis axis) const override { return SizeRequestAlong(axis).flexible; }

    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnChildrenChanged() override { Mark(); }
    void OnRectResized() override;

protected:
    struct SizeRequest {
        float min = 0, preferred = 0, flexible = 0;
    };
    void SetSizeRequest(Axis axis, SizeRequest request) { _sizeRequests[static_cast<std::size_t>(axis)] = request; }
    void Mark();
    // Returns the active children that aren't ignored, in sibling order.
    std::vector<RectTransform*> Children() const;
    // The distance from the left or the top at which content of this length begins.
    float StartOffset(Axis axis, float content) const;
    // The alignment as a number: 0 is left or top, 1 is right or bottom.
    float AlignmentAlong(Axis axis) const;
    void Place(RectTransform& child, Axis axis, float offset) const;
    void Place(RectTransform& child, Axis axis, float offset, float size) const;

private:
    const SizeRequest& SizeRequestAlong(Axis axis) const { return _sizeRequests[static_cast<std::size_t>(axis)]; }

    Padding _padding;
    Alignment _childAlignment = Alignment::UpperLeft;
    SizeRequest _sizeRequests[2];

    STAGE_DESCRIBE(LayoutGroup, (Component), _padding, _childAlignment)
};

// A row or a column.
class LineLayout : public LayoutGroup {
public:
    explicit LineLayout(Axis direction = Axis::Horizontal) : _direction(direction) {}

    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing);
    // Whether the layout sets the size of its children. If not, they keep their own.
    void SetControlsChildSize(bool width, bool height);
    // Whether the children share the room that is left over.
    void SetExpandsChildren(bool width, bool height);

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;
    void OnEnable() override;

private:
    Axis Direction() const;
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? _controlsChildWidth : _controlsChildHeight; }
    bool Expands(Axis axis) const { return axis == Axis::Horizontal ? _expandsChildWidth : _expandsChildHeight; }
    SizeRequest SizeRequestOf(const RectTransform& child, Axis axis) const;
    void ArrangeAlong(Axis axis);
    void ArrangeAcross(Axis axis);

    const Axis _direction;
    // Whether a row becomes a column on an upright screen, and a column becomes a row.
    bool _turnsWithScreen = false;
    Subscription _turning;
    // The distance between children. If negative, they overlap.
    float _spacing = 0;
    bool _controlsChildWidth = false;
    bool _controlsChildHeight = false;
    bool _expandsChildWidth = false;
    bool _expandsChildHeight = false;

    STAGE_DESCRIBE(LineLayout, (LayoutGroup), _turnsWithScreen, _spacing, _controlsChildWidth, _controlsChildHeight,
        _expandsChildWidth, _expandsChildHeight)
};

class RowLayout final : public LineLayout {
public:
    RowLayout() : LineLayout(Axis::Horizontal) {}
    STAGE_DESCRIBE(RowLayout, (LineLayout))
};

class ColumnLayout final : public LineLayout {
public:
    ColumnLayout() : LineLayout(Axis::Vertical) {}
    STAGE_DESCRIBE(ColumnLayout, (LineLayout))
};

enum class GridConstraint { Flexible, FixedColumns, FixedRows };
BOOST_DESCRIBE_ENUM(GridConstraint, Flexible, FixedColumns, FixedRows)

class GridLayout final : public LayoutGroup {
public:
    Vector2 CellSize() const { return _cellSize; }
    void SetCellSize(Vector2 size);
    Vector2 Spacing() const { return _spacing; }
    void SetSpacing(Vector2 spacing);
    void SetConstraint(GridConstraint constraint, int count);
    void SetFillsColumnsFirst(bool fillsColumnsFirst);
    // Returns the number of columns in a grid that grows downwards, or the number of rows in one that grows sideways.
    int CellsAcross(Axis growing) const;

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;

private:
    struct Cells {
        int columns, rows;
    };
    Cells CellsFor(int count) const;

    Vector2 _cellSize{100, 100};
    Vector2 _spacing;
    GridConstraint _constraint = GridConstraint::Flexible;
    int _constraintCount = 2;
    // Whether children fill one column after the other, instead of rows.
    bool _isVertical = false;

    STAGE_DESCRIBE(GridLayout, (LayoutGroup), _cellSize, _spacing, _constraint, _constraintCount, _isVertical)
};

enum class FitMode { None, Min, Preferred };
BOOST_DESCRIBE_ENUM(FitMode, None, Min, Preferred)

// A component that adapts the size of its own rectangle to its content. Subclasses can calculate another size.
class ContentSizeFitter : public Component {
public:
    void SetFit(FitMode width, FitMode height);

    virtual void Arrange(Axis axis);
    void OnEnable() override { Mark(); }
    void OnRectResized() override;

protected:
    void Mark();

private:
    FitMode _widthFit = FitMode::None;
    FitMode _heightFit = FitMode::None;

    STAGE_DESCRIBE(ContentSizeFitter, (Component), _widthFit, _heightFit)
};

STAGE_COMPILED_ONCE(LayoutGroup);
STAGE_COMPILED_ONCE(LayoutElement);

}  // namespace stage
