/*
 * Sizes and places rectangles in two walks over an object tree: size requests travel up from
 * children to parents, then sizes and positions travel down. Changes only mark a rectangle. In the
 * layout phase, RunMarked turns the marks into distinct root rectangles and rebuilds each root.
 * Rebuild measures and arranges the horizontal axis completely before the vertical one, so that a
 * height can depend on the final width. Each Arrange relies on the Measure of the same axis having
 * run before it.
 */
#include "stage/widgets/layout.h"

#include <climits>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"

namespace stage {

STAGE_REGISTER(LayoutElement);
STAGE_REGISTER(RowLayout);
STAGE_REGISTER(ColumnLayout);
STAGE_REGISTER(GridLayout);
STAGE_REGISTER(ContentSizeFitter);

namespace {

// Calls `call` for each enabled component of type T.
template <class T, class F>
void ForEach(const Object& object, F&& call) {
    for (std::size_t i = 0; i < object.Components().size(); ++i) {
        Component& component = *object.Components()[i];
        T* const found = component.IsEnabled() ? As<T>(component) : nullptr;
        if (found) call(*found);
    }
}

// Combines the requests of all enabled parts of one object. A negative value means that the part
// has no request, so it doesn't override parts of lower priority. The highest priority wins, and
// among equals the largest value. For example, 50 at priority 0 with 30 and 40 at priority 1 gives
// 40. Without any request, the result is 0.
float SizeRequestOf(const Object& object, Axis axis, float (LayoutPart::*request)(Axis) const) {
    float result = -1;
    int priority = INT_MIN;
    ForEach<LayoutPart>(object, [&](const LayoutPart& part) {
        const float value = (part.*request)(axis);
        if (value < 0 || part.LayoutPriority() < priority) return;
        result = part.LayoutPriority() > priority ? value : std::max(result, value);
        priority = part.LayoutPriority();
    });
    return std::max(result, 0.0f);
}

// Visits children before their parent, because a group's Measure adds up the requests that its
// children have just set.
void MeasureTree(Object& object, Axis axis) {
    for (std::size_t i = 0; i < object.ChildCount(); ++i)
        if (object.Child(i)->IsActive()) MeasureTree(*object.Child(i), axis);
    ForEach<LayoutGroup>(object, [&](LayoutGroup& group) { group.Measure(axis); });
}

void ArrangeTree(Object& object, Axis axis) {
    // First call the components that set the object's own size: its children are placed within that size.
    ForEach<ContentSizeFitter>(object, [&](ContentSizeFitter& fitter) { fitter.Arrange(axis); });
    // The group sets the sizes of its children before the walk goes down to them, so each child
    // arranges its own children within its final size.
    ForEach<LayoutGroup>(object, [&](LayoutGroup& group) { group.Arrange(axis); });
    for (std::size_t i = 0; i < object.ChildCount(); ++i)
        if (object.Child(i)->IsActive()) ArrangeTree(*object.Child(i), axis);
}

// Returns the outermost rectangle whose layout may depend on this one.
RectTransform& LayoutRoot(RectTransform& changed) {
    // Climbs as long as the parent has a rectangle and either an enabled group or a size fitter,
    // since such a parent may react to the size of its child. The first parent with neither ends
    // the climb, even if there are more groups above it. Only objects with a rectangle become the
    // root, so GetRect can't be null at the end.
    Object* root = &changed.GetObject();
    for (Object* parent = root->Parent(); parent && parent->GetRect(); parent = parent->Parent()) {
        const auto* group = parent->Find<LayoutGroup>();
        if (!(group && group->IsEnabled()) && !parent->Find<ContentSizeFitter>()) break;
        root = parent;
    }
    return *root->GetRect();
}

}  // namespace

float MinSizeOf(const Object& object, Axis axis) { return SizeRequestOf(object, axis, &LayoutPart::MinSize); }
// Never less than the minimum, even if a part requests a smaller preferred size. The layouts below
// rely on this when they clamp between the two.
float PreferredSizeOf(const Object& object, Axis axis) {
    return std::max(MinSizeOf(object, axis), SizeRequestOf(object, axis, &LayoutPart::PreferredSize));
}
float FlexibleSizeOf(const Object& object, Axis axis) { return SizeRequestOf(object, axis, &LayoutPart::FlexibleSize); }

Layouts::Layouts(Stage& stage) {
    _subscriptions += stage.Get<Loop>().At(Phase::Layout).Subscribe([this] { RunMarked(); });
    _subscriptions += stage.Get<LayoutEvents>().OnSizeRequestChanged.Subscribe([this](Component& component) {
        if (RectTransform* rect = component.GetRect()) Mark(*rect);
    });
}

// Doesn't lay out anything yet, so many changes before the next layout phase cost a single rebuild
// per root. Objects that are inactive at this moment are dropped, not kept for later.
void Layouts::Mark(RectTransform& changed) {
    if (changed.GetObject().IsActiveInHierarchy()) _marked.emplace_back(&changed);
}

void Layouts::Rebuild(RectTransform& root) {
    // The flag stops OnRectResized from marking rectangles that this rebuild resizes itself. The
    // earlier value is restored instead of false, so that a rebuild inside another one doesn't
    // clear the flag too soon.
    const bool wasArranging = std::exchange(_isArranging, true);
    for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        MeasureTree(root.GetObject(), axis);
        ArrangeTree(root.GetObject(), axis);
    }
    _isArranging = wasArranging;
}

void Layouts::RunMarked() {
    std::vector<RectTransform*> roots;
    // The list is emptied before any rebuild, so a mark made during a rebuild waits for the next
    // run. An object may have been destroyed or deactivated since it was marked, so both are
    // checked again.
    for (const Ref<RectTransform>& marked : std::exchange(_marked, {}))
        if (marked && marked->GetObject().IsActiveInHierarchy()) roots.push_back(&LayoutRoot(*marked));
    // Several marks often lead to the same root. Sorting brings equal pointers together, because
    // std::unique only removes neighbours. The order is by address and says nothing about which
    // root contains which.
    std::sort(roots.begin(), roots.end());
    roots.erase(std::unique(roots.begin(), roots.end()), roots.end());
    for (RectTransform* root : roots) Rebuild(*root);
}

void LayoutElement::SetIgnored(bool ignored) {
    _isIgnored = ignored;
    Mark();
}

void LayoutElement::SetPreferredSize(Vector2 size) {
    _preferredSize = size;
    Mark();
}

// Marks the element's own rectangle. LayoutRoot then climbs from there to the group that places
// it.
void LayoutElement::Mark() {
    if (RectTransform* rect = GetRect()) Get<Layouts>().Mark(*rect);
}

void LayoutGroup::Mark() {
    if (RectTransform* rect = GetRect()) Get<Layouts>().Mark(*rect);
}

// Only reacts to changes from outside the layout. During a rebuild, the walk reaches the resized
// groups anyway, and a mark would only cause another rebuild.
void LayoutGroup::OnRectResized() {
    if (!Get<Layouts>().IsArranging()) Mark();
}

void LayoutGroup::SetPadding(Padding padding) {
    _padding = padding;
    Mark();
}

void LayoutGroup::SetChildAlignment(Alignment alignment) {
    _childAlignment = alignment;
    Mark();
}

// Measure and Arrange both use this list, so they agree on which children take up room. One
// enabled element that is ignored is enough to leave out the child, whatever its other elements
// say.
std::vector<RectTransform*> LayoutGroup::Children() const {
    std::vector<RectTransform*> children;
    const Object& object = GetObject();
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
        const Object& child = *object.Child(i);
        if (!child.IsActive() || child.IsDoomed() || !child.GetRect()) continue;
        bool isIgnored = false;
        ForEach<LayoutElement>(child, [&](const LayoutElement& element) { isIgnored |= element.IsIgnored(); });
        if (!isIgnored) children.push_back(child.GetRect());
    }
    return children;
}

float LayoutGroup::AlignmentAlong(Axis axis) const {
    // Relies on the order of the Alignment values: three per row, from left to right, with the top
    // row first. For example, 5 gives 5 % 3 = 2, so 1 (right), and 5 / 3 = 1, so 0.5 (middle).
    const int place = static_cast<int>(_childAlignment);
    return static_cast<float>(axis == Axis::Horizontal ? place % 3 : place / 3) * 0.5f;
}

// Returns where content of this length starts, from the left or top edge. With a size of 200,
// padding of 10 on both sides and content of 100, 80 is left, so centred content starts at 10 + 40
// = 50. If the content is too long, the rest is negative, and centred content sticks out equally
// on both sides.
float LayoutGroup::StartOffset(Axis axis, float content) const {
    const float left = Along(GetRect()->Size(), axis) - _padding.Along(axis) - content;
    return (axis == Axis::Horizontal ? _padding.Left : _padding.Top) + left * AlignmentAlong(axis);
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float offset) const {
    Place(child, axis, offset, Along(child.Size(), axis));
}

// `offset` runs from the parent's left or top edge to the same edge of the child. Only the values
// of this axis change; the others are written back as they were.
void LayoutGroup::Place(RectTransform& child, Axis axis, float offset, float size) const {
    // Anchor the child to the upper left corner, so that it stays in place when the parent changes size.
    Vector2 min = child.AnchorMin(), max = child.AnchorMax(), delta = child.SizeDelta(),
            position = child.AnchoredPosition();
    if (axis == Axis::Horizontal) {
        min.x = max.x = 0;
        delta.x = size;
        position.x = offset + size * child.Pivot().x;
    } else {
        min.y = max.y = 1;
        delta.y = size;
        // Offsets grow downwards but positions grow upwards, hence the signs. With an offset of
        // 10, a size of 40 and a pivot of 0.5, the result is -10 - 20 = -30.
        position.y = -offset - size * (1 - child.Pivot().y);
    }
    child.SetAnchors(min, max);
    child.SetSizeDelta(delta);
    child.SetAnchoredPosition(position);
}

void LineLayout::OnEnable() {
    LayoutGroup::OnEnable();
    // Turning the screen can swap the direction, which changes the requests and places even if
    // this rectangle keeps its size.
    if (_turnsWithScreen) _turning = Get<Surface>().OnResized.Subscribe([this] { Mark(); });
}

Axis LineLayout::Direction() const {
    // `_direction` applies while the screen is not upright. An upright screen swaps it if the
    // layout turns with the screen.
    if (!_turnsWithScreen || !Get<Surface>().IsUpright()) return _direction;
    return _direction == Axis::Horizontal ? Axis::Vertical : Axis::Horizontal;
}

void LineLayout::SetSpacing(float spacing) {
    _spacing = spacing;
    Mark();
}

void LineLayout::SetControlsChildSize(bool width, bool height) {
    _controlsChildWidth = width;
    _controlsChildHeight = height;
    Mark();
}

void LineLayout::SetExpandsChildren(bool width, bool height) {
    _expandsChildWidth = width;
    _expandsChildHeight = height;
    Mark();
}

LayoutGroup::SizeRequest LineLayout::SizeRequestOf(const RectTransform& child, Axis axis) const {
    SizeRequest request;
    if (Controls(axis)) {
        request = {MinSizeOf(child.GetObject(), axis), PreferredSizeOf(child.GetObject(), axis),
            FlexibleSizeOf(child.GetObject(), axis)};
    } else {
        // A child whose size isn't controlled requests exactly its current size, so it is never
        // squeezed.
        request.min = request.preferred = Along(child.Size(), axis);
    }
    // Each child gets a weight of at least 1, so children without a weight share the surplus
    // equally. A larger weight is kept: a child with 3 gets three times as much as one with 1.
    if (Expands(axis)) request.flexible = std::max(request.flexible, 1.0f);
    return request;
}

void LineLayout::Measure(Axis axis) {
    const auto children = Children();
    SizeRequest total;
    for (const RectTransform* child : children) {
        const SizeRequest request = SizeRequestOf(*child, axis);
        // Along the direction, the children stand one after another, so their requests add up.
        // Across it, the largest one decides.
        if (axis == Direction()) {
            total = {total.min + request.min, total.preferred + request.preferred, total.flexible + request.flexible};
        } else {
            total = {std::max(total.min, request.min), std::max(total.preferred, request.preferred),
                std::max(total.flexible, request.flexible)};
        }
    }
    // Without the check for an empty list, the unsigned size() - 1 would wrap around to a huge
    // number.
    const float gaps =
        axis == Direction() && !children.empty() ? _spacing * static_cast<float>(children.size() - 1) : 0;
    const float fixed = GetPadding().Along(axis) + gaps;
    // Three children that prefer 50, with a spacing of 10 and padding of 5 on both sides, give 150
    // + 20 + 10 = 180. The flexible value is a weight and not a length, so it gets no padding or
    // gaps.
    SetSizeRequest(axis, {total.min + fixed, std::max(total.min, total.preferred) + fixed, total.flexible});
}

void LineLayout::Arrange(Axis axis) {
    if (axis == Direction()) ArrangeAlong(axis);
    else ArrangeAcross(axis);
}

void LineLayout::ArrangeAlong(Axis axis) {
    const float size = Along(GetRect()->Size(), axis);
    // These are the group's own totals from Measure, including padding and gaps. In the
    // differences below, those fixed parts cancel out.
    const float min = MinSize(axis), preferred = PreferredSize(axis), flexible = FlexibleSize(axis);
    const float surplus = std::max(size - preferred, 0.0f);
    // If there is less room than all children prefer, each shrinks towards its minimum by the same fraction.
    const float share = preferred > min ? std::clamp((size - min) / (preferred - min), 0.0f, 1.0f) : 1;
    // Alignment only matters if there is room left that no child takes. StartOffset subtracts the
    // padding itself, so it is taken out of the preferred size first.
    float offset = surplus > 0 && flexible == 0 ? StartOffset(axis, preferred - GetPadding().Along(axis))
                                                : (axis == Axis::Horizontal ? GetPadding().Left : GetPadding().Top);
    for (RectTransform* child : Children()) {
        const SizeRequest request = SizeRequestOf(*child, axis);
        // With a total minimum of 100, a preferred size of 200 and a size of 150, the share is
        // 0.5, so a child between 20 and 60 gets 40. Below the minimum, the share stays 0 and the
        // children run over the end. A surplus of 60 with weights of 1 and 2 is split into 20 and
        // 40.
        const float room =
            Lerp(request.min, request.preferred, share) + (flexible > 0 ? surplus * request.flexible / flexible : 0);
        if (Controls(axis)) Place(*child, axis, offset, room);
        else Place(*child, axis, offset + (room - Along(child->Size(), axis)) * AlignmentAlong(axis));
        offset += room + _spacing;
    }
}

void LineLayout::ArrangeAcross(Axis axis) {
    const float inner = Along(GetRect()->Size(), axis) - GetPadding().Along(axis);
    for (RectTransform* child : Children()) {
        const SizeRequest request = SizeRequestOf(*child, axis);
        if (!Controls(axis)) {
            Place(*child, axis, StartOffset(axis, Along(child->Size(), axis)));
            continue;
        }
        // With 100 inside, a minimum of 20 and a preferred size of 60, the child gets 60, or 100
        // if it is flexible. With only 10 inside, it gets 20 and sticks out. The inner std::max
        // keeps the upper limit from falling below the lower one, which std::clamp doesn't allow.
        const float size =
            std::clamp(inner, request.min, request.flexible > 0 ? std::max(inner, request.min) : request.preferred);
        Place(*child, axis, StartOffset(axis, size), size);
    }
}

void GridLayout::SetCellSize(Vector2 size) {
    _cellSize = size;
    Mark();
}

void GridLayout::SetSpacing(Vector2 spacing) {
    _spacing = spacing;
    Mark();
}

void GridLayout::SetConstraint(GridConstraint constraint, int count) {
    _constraint = constraint;
    _constraintCount = count;
    Mark();
}

GridLayout::Cells GridLayout::CellsFor(int count) const {
    const auto fitting = [&](Axis axis) {
        // The last cell has no spacing after it, so one spacing is added to the room: 320 with
        // cells of 100 and a spacing of 10 gives 330 / 110 = 3.
        const float room = Along(GetRect()->Size(), axis) - GetPadding().Along(axis) + Along(_spacing, axis);
        const float cell = Along(_cellSize, axis) + Along(_spacing, axis);
        // The small addition keeps rounding errors from losing a cell that just fits. The result
        // is at least 1, because `others` divides by it. If a cell has no length, all children go
        // into one line.
        return cell > 0 ? std::max(1, static_cast<int>((room + 0.001f) / cell)) : std::max(1, count);
    };
    // Rounds up, so that an incomplete last line counts too: 7 children in lines of 3 need 3
    // lines.
    const auto others = [&](int lines) { return (count + lines - 1) / lines; };
    const int fixed = std::max(1, _constraintCount);
    if (_constraint == GridConstraint::FixedColumns) return {fixed, others(fixed)};
    if (_constraint == GridConstraint::FixedRows) return {others(fixed), fixed};
    if (_isVertical) {
        const int rows = fitting(Axis::Vertical);
        return {others(rows), rows};
    }
    const int columns = fitting(Axis::Horizontal);
    return {columns, others(columns)};
}

int GridLayout::CellsAcross(Axis growing) const {
    // With a single child, a number that depends on the child count becomes 1. A grid with 4 fixed
    // columns gives 4 if it grows vertically, and 1 if it grows horizontally.
    const Cells cells = CellsFor(1);
    return growing == Axis::Vertical ? cells.columns : cells.rows;
}

void GridLayout::SetFillsColumnsFirst(bool fillsColumnsFirst) {
    _isVertical = fillsColumnsFirst;
    Mark();
}

void GridLayout::Measure(Axis axis) {
    const int count = static_cast<int>(Children().size());
    const Cells cells = CellsFor(count);
    const auto length = [&](int n) {
        return GetPadding().Along(axis) +
               std::max(0.0f,
                   static_cast<float>(n) * (Along(_cellSize, axis) + Along(_spacing, axis)) - Along(_spacing, axis));
    };
    // When Rebuild measures the height, the width is already final, so the number of columns that
    // fit is known. A flexible grid that fills columns first takes its rows from its current
    // height instead.
    if (axis == Axis::Vertical || _constraint != GridConstraint::Flexible) {
        const int lines = axis == Axis::Horizontal ? cells.columns : cells.rows;
        SetSizeRequest(axis, {length(lines), length(lines), 0});
    } else {
        // The minimum is one column. The preferred width makes the grid roughly square.
        const int square = static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))));
        // For 7 children, the root is about 2.65, so the grid prefers 3 columns. Without children,
        // both lengths are just the padding.
        SetSizeRequest(axis, {length(std::min(count, 1)), length(square), 0});
    }
}

void GridLayout::Arrange(Axis axis) {
    const auto children = Children();
    const int count = static_cast<int>(children.size());
    if (count == 0) return;
    const Cells cells = CellsFor(count);
    // Aligns only the columns or rows that can be occupied: if 5 columns fit but there are 3
    // children, the block is 3 columns wide.
    const int used = axis == Axis::Horizontal ? std::min(cells.columns, count) : std::min(cells.rows, count);
    const float step = Along(_cellSize, axis) + Along(_spacing, axis);
    const float start = StartOffset(axis, static_cast<float>(used) * step - Along(_spacing, axis));
    for (int i = 0; i < count; ++i) {
        // With 3 cells per line, child 5 is in column 2 of row 1, or in column 1 of row 2 if
        // columns are filled first. An incomplete last line starts at the first cell and isn't
        // centred on its own.
        const int column = _isVertical ? i / cells.rows : i % cells.columns;
        const int row = _isVertical ? i % cells.rows : i / cells.columns;
        const float place = start + static_cast<float>(axis == Axis::Horizontal ? column : row) * step;
        Place(*children[static_cast<std::size_t>(i)], axis, place, Along(_cellSize, axis));
    }
}

void ContentSizeFitter::SetFit(FitMode width, FitMode height) {
    _widthFit = width;
    _heightFit = height;
    Mark();
}

void ContentSizeFitter::OnRectResized() {
    // Arrange resizes this very rectangle, so without the check the fitter would mark itself
    // again.
    if (!Get<Layouts>().IsArranging()) Mark();
}

void ContentSizeFitter::Mark() {
    if (GetRect()) Get<Layouts>().Mark(*GetRect());
}

void ContentSizeFitter::Arrange(Axis axis) {
    const FitMode fit = axis == Axis::Horizontal ? _widthFit : _heightFit;
    if (fit == FitMode::None) return;
    // The requests come from parts on the same object, such as its own group, which MeasureTree
    // has just measured. If no part requests a size, the rectangle shrinks to 0.
    const float size = fit == FitMode::Min ? MinSizeOf(GetObject(), axis) : PreferredSizeOf(GetObject(), axis);
    if (axis == Axis::Horizontal) GetRect()->SetWidth(size);
    else GetRect()->SetHeight(size);
}

STAGE_COMPILE(LayoutGroup);
STAGE_COMPILE(LayoutElement);

}  // namespace stage
