// Rows, columns and grids that place their children, and rectangles that fit what they hold.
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

// Lays out what changed, once per frame before drawing. First everybody measures, from the leaves up, then everybody
// arranges, from the root down; widths before heights.
class Layouts {
public:
    explicit Layouts(Stage& stage);

    // This frame, together with everything that depends on it.
    void Mark(RectTransform& changed);
    // Now: sizes and positions below are final when this returns.
    void Rebuild(RectTransform& root);
    // Rectangles that a running layout resizes are up to date already.
    bool IsArranging() const { return _isArranging; }

private:
    void RunMarked();

    std::vector<Ref<RectTransform>> _marked;
    bool _isArranging = false;
    Subscriptions _subscriptions;
};

// How large an object would like to be, over all its components. Never negative.
float MinSizeOf(const Object& object, Axis axis);
float PreferredSizeOf(const Object& object, Axis axis);
float FlexibleSizeOf(const Object& object, Axis axis);

// States an object's wishes by hand. Negative leaves one to the other components.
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

// Switched off, it leaves its children where they are.
class LayoutGroup : public Component, public LayoutPart {
public:
    Padding GetPadding() const { return _padding; }
    void SetPadding(Padding padding);
    void SetChildAlignment(Alignment alignment);

    virtual void Measure(Axis axis) = 0;
    virtual void Arrange(Axis axis) = 0;

    float MinSize(Axis axis) const override { return WishAlong(axis).min; }
    float PreferredSize(Axis axis) const override { return WishAlong(axis).preferred; }
    float FlexibleSize(Axis axis) const override { return WishAlong(axis).flexible; }

    void OnEnable() override { Mark(); }
    void OnDisable() override { Mark(); }
    void OnChildrenChanged() override { Mark(); }
    void OnRectResized() override;

protected:
    struct Wish {
        float min = 0, preferred = 0, flexible = 0;
    };
    void SetWish(Axis axis, Wish wish) { _wishes[static_cast<std::size_t>(axis)] = wish; }
    void Mark();
    // Active children that do not ask to be ignored, in sibling order.
    std::vector<RectTransform*> Children() const;
    // Distance from the left or the top at which content of this length begins.
    float StartOffset(Axis axis, float content) const;
    // 0 at the left or the top, 1 at the right or the bottom.
    float AlignmentAlong(Axis axis) const;
    void Place(RectTransform& child, Axis axis, float offset) const;
    void Place(RectTransform& child, Axis axis, float offset, float size) const;

private:
    const Wish& WishAlong(Axis axis) const { return _wishes[static_cast<std::size_t>(axis)]; }

    Padding _padding;
    Alignment _childAlignment = Alignment::UpperLeft;
    Wish _wishes[2];

    STAGE_DESCRIBE(LayoutGroup, (Component), _padding, _childAlignment)
};

// A row or a column.
class LineLayout : public LayoutGroup {
public:
    explicit LineLayout(Axis direction = Axis::Horizontal) : _direction(direction) {}

    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing);
    // Gives children the size they wish for. Otherwise they keep theirs.
    void SetControlsChildSize(bool width, bool height);
    // Shares out what is left over.
    void SetExpandsChildren(bool width, bool height);

    void Measure(Axis axis) override;
    void Arrange(Axis axis) override;
    void OnEnable() override;

private:
    Axis Direction() const;
    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? _controlsChildWidth : _controlsChildHeight; }
    bool Expands(Axis axis) const { return axis == Axis::Horizontal ? _expandsChildWidth : _expandsChildHeight; }
    Wish WishOf(const RectTransform& child, Axis axis) const;
    void ArrangeAlong(Axis axis);
    void ArrangeAcross(Axis axis);

    const Axis _direction;
    // A row on a screen that lies is a column on an upright one, and the other way round.
    bool _turnsWithScreen = false;
    Subscription _turning;
    // Negative lets children overlap.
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
    // In each line of a grid that grows along this axis.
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
    // Fills columns first instead of rows.
    bool _isVertical = false;

    STAGE_DESCRIBE(GridLayout, (LayoutGroup), _cellSize, _spacing, _constraint, _constraintCount, _isVertical)
};

enum class FitMode { None, Min, Preferred };
BOOST_DESCRIBE_ENUM(FitMode, None, Min, Preferred)

// Sizes its own rectangle to what it holds. Subclasses may change what a pass does.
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
