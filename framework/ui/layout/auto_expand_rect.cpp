/*
 * Grows a panel to fit its content by moving the edges that are allowed to move. Triggers such as
 * enabling or a change of children request a refresh, which runs once at the end of the frame. A
 * refresh puts the panel back at its authored place, rebuilds the layout, measures the content and
 * shares out the missing space per axis. Disabling cancels a pending refresh and restores the
 * authored place.
 */
#include "framework/ui/layout/auto_expand_rect.h"

#include "framework/ui/layout/move_edges.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/widgets/layout.h"

namespace Foundation {

STAGE_REGISTER(AutoExpandRect);

namespace {

// Returns the preferred size of the layout. If the layout has none, returns the size that the children need in a single
// column. Nullopt if no child is active.
std::optional<stage::Vector2> RequiredSize(const stage::Object& object) {
    stage::Vector2 children;
    bool isEmpty = true;
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
        const stage::Object& child = *object.Child(i);
        if (!child.IsActiveInHierarchy() || !child.GetRect()) continue;
        isEmpty = false;
        children = {std::max(children.x, child.GetRect()->Width()), children.y + child.GetRect()->Height()};
    }
    if (isEmpty) return std::nullopt;
    const float width = stage::PreferredSizeOf(object, stage::Axis::Horizontal);
    const float height = stage::PreferredSizeOf(object, stage::Axis::Vertical);
    // The fallback applies per axis: a layout with preferred size 0 x 240 and children up to 80
    // wide gives 80 x 240.
    return stage::Vector2{width > 0 ? width : children.x, height > 0 ? height : children.y};
}

}  // namespace

void AutoExpandRect::OnEnable() {
    if (!_authored) _authored = {GetRect()->AnchoredPosition(), GetRect()->SizeDelta()};
    RequestRefresh();
}

void AutoExpandRect::OnDisable() {
    _refresh.End();
    if (_authored) ReturnToAuthored();
}

void AutoExpandRect::OnUpdate() {
    if (_refreshOnMonoServiceUpdate) RequestRefresh();
}

void AutoExpandRect::OnChildrenChanged() {
    if (_refreshOnChildAddedOrRemoved) RequestRefresh();
}

void AutoExpandRect::OnRectResized() {
    if (_refreshOnTransformChange && !_isApplying) RequestRefresh();
}

void AutoExpandRect::RequestRefresh() {
    // The active subscription doubles as the mark that a refresh is pending.
    if (_refresh.IsActive() || !IsEnabledAndActive()) return;
    _refresh = stage::Get<stage::Loop>().At(stage::Phase::EndOfFrame).Subscribe([this] { RefreshImmediate(); });
}

void AutoExpandRect::ReturnToAuthored() {
    _isApplying = true;
    GetRect()->SetSizeDelta(_authored->sizeDelta);
    GetRect()->SetAnchoredPosition(_authored->position);
    _isApplying = false;
}

// Starting from the authored place keeps earlier growth out of the sum. Otherwise a panel that
// grew from 100 to 140 would stay at 140 after its content shrank, as sides by default don't move
// inwards.
void AutoExpandRect::RefreshImmediate() {
    _refresh.End();
    if (!_authored) _authored = {GetRect()->AnchoredPosition(), GetRect()->SizeDelta()};
    ReturnToAuthored();
    stage::Get<stage::Layouts>().Rebuild(*GetRect());
    const auto required = RequiredSize(GetObject());
    if (!required) return;
    // Keeps OnRectResized from requesting another refresh for the panel's own resizing.
    _isApplying = true;
    Fit(stage::Axis::Horizontal, _left, _right, required->x);
    Fit(stage::Axis::Vertical, _down, _up, required->y);
    _isApplying = false;
}

void AutoExpandRect::Fit(stage::Axis axis, const SideSettings& near, const SideSettings& far, float required) {
    const auto padding = [](const SideSettings& side) { return side.Expand ? side.Padding : 0; };
    // Negative if the content needs less space than the panel has. For example, content of 130
    // with padding 10 in a panel of 100 misses 40.
    const float missing = required + padding(near) + padding(far) - Along(GetRect()->Size(), axis);
    const auto moves = [&](const SideSettings& side) { return missing > 0 ? side.Expand : !side.ShrinkBackToDefault; };
    // If both sides can move, each of them provides half of the missing space.
    const float share = moves(near) && moves(far) ? missing / 2 : missing;
    const auto way = [&](const SideSettings& side) {
        if (!moves(side)) return 0.0f;
        // The limit applies only outwards, since a negative share is always below it. What a
        // limited side can't take isn't passed on: of 40 missing, a side limited to 10 takes 10
        // and the other still 20.
        return side.MaxExpand > 0 ? std::min(share, side.MaxExpand) : share;
    };
    MoveEdges(*GetRect(), axis, way(near), way(far));
}

}  // namespace Foundation
