/*
 * Keeps local placement and derives the world matrix from it on demand. Setters store a value and
 * call MarkMoved, which marks the whole subtree as stale; ToWorld later rebuilds the matrix,
 * asking the parents first. RectTransform adds a layer above this: Refresh turns anchors, pivot,
 * anchored position and size delta into _size and the local position, and passes size changes down
 * to child rectangles.
 */
#include "stage/scene/transform.h"

#include <numbers>

#include "stage/scene/object.h"

namespace stage {

STAGE_REGISTER(Transform);
STAGE_REGISTER(RectTransform);

Transform* Transform::ParentTransform() const {
    const Object* parent = GetObject().Parent();
    return parent ? &parent->GetTransform() : nullptr;
}

void Transform::SetLocalPosition(Vector3 position) {
    if (_position == position) return;
    _position = position;
    MarkMoved();
}

void Transform::SetLocalRotation(Vector3 degrees) {
    if (_rotation == degrees) return;
    _rotation = degrees;
    MarkMoved();
}

void Transform::SetLocalScale(Vector3 scale) {
    if (_scale == scale) return;
    _scale = scale;
    MarkMoved();
}

void Transform::SetPosition(Vector3 world) {
    const Transform* parent = ParentTransform();
    // SetLocalPosition is virtual, so for a RectTransform this also updates the anchored position.
    SetLocalPosition(parent ? parent->PointToLocal(world) : world);
}

// Read back from the world x axis, so whole turns are lost: a local rotation of 450 under an
// unrotated parent gives 90.
float Transform::Rotation() const {
    const Vector3 axis = ToWorld().x;
    return std::atan2(axis.y, axis.x) * 180 / std::numbers::pi_v<float>;
}

void Transform::SetRotation(float degrees) {
    const Transform* parent = ParentTransform();
    // Only z is adjusted. With a parent at 30, asking for 90 stores 60.
    SetLocalRotation({_rotation.x, _rotation.y, degrees - (parent ? parent->Rotation() : 0)});
}

Vector3 Transform::LossyScale() const {
    const Matrix& matrix = ToWorld();
    // Lengths have no sign, so a scale of -2 is reported as 2.
    return {matrix.x.Length(), matrix.y.Length(), matrix.z.Length()};
}

const Matrix& Transform::ToWorld() const {
    if (_isStale) {
        const Matrix local = Matrix::Place(_position, _rotation, _scale);
        const Transform* parent = ParentTransform();
        // The parent is brought up to date first. A fresh transform therefore has only fresh ones
        // above it, which MarkMoved relies on when it stops early.
        _toWorld = parent ? parent->ToWorld() * local : local;
        _isStale = false;
    }
    return _toWorld;
}

void Transform::MarkMoved() {
    // If a transform is stale, everything below it is stale too.
    if (_isStale) return;
    _isStale = true;
    ++_version;
    for (const auto& child : GetObject()._children) child->GetTransform().MarkMoved();
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
    if (_anchorMin == min && _anchorMax == max) return;
    _anchorMin = min;
    _anchorMax = max;
    Refresh();
}

void RectTransform::SetPivot(Vector2 pivot) {
    if (_pivot == pivot) return;
    _pivot = pivot;
    // The size doesn't depend on the pivot, so Refresh neither notifies components nor reaches the
    // children here. Both are done below.
    Refresh();
    // Graphics are drawn from the pivot, so they need to be rebuilt.
    GetObject().Notify(&Component::OnRectResized, "OnRectResized");
    // Children are placed relative to the corners, which move with the pivot.
    for (const auto& child : GetObject()._children)
        if (RectTransform* rect = child->GetRect()) rect->Refresh();
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
    if (_anchoredPosition == position) return;
    _anchoredPosition = position;
    Refresh();
}

void RectTransform::SetSizeDelta(Vector2 delta) {
    if (_sizeDelta == delta) return;
    _sizeDelta = delta;
    Refresh();
}

void RectTransform::SetOffsetMin(Vector2 offset) {
    // Read before the fields change, because the upper right corner must stay put. With pivot 0.5,
    // size delta 100 and position 0, the offsets are -50 and 50; setting the minimum to -70 gives
    // delta 120 and position -10, and the maximum is still 50.
    const Vector2 max = OffsetMax();
    _sizeDelta = max - offset;
    _anchoredPosition = offset + _sizeDelta * _pivot;
    Refresh();
}

void RectTransform::SetOffsetMax(Vector2 offset) {
    const Vector2 min = OffsetMin();
    _sizeDelta = offset - min;
    _anchoredPosition = min + _sizeDelta * _pivot;
    Refresh();
}

void RectTransform::Stretch(float margin) {
    _anchorMin = {0, 0};
    _anchorMax = {1, 1};
    _sizeDelta = {-2 * margin, -2 * margin};
    // Makes the margins equal for any pivot. With margin 10 and pivot 0, the delta is -20 and the
    // position 10, so the offsets are 10 and -10.
    _anchoredPosition = (_pivot - Vector2{0.5f, 0.5f}) * _sizeDelta;
    Refresh();
}

// The part of the size that comes from the anchors stays the same, so the difference goes into the
// delta: going from 200 to 150 with delta 0 gives -50.
void RectTransform::SetSize(Vector2 size) { SetSizeDelta(_sizeDelta + (size - _size)); }

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    const Rect r = LocalRect();
    const Matrix& m = ToWorld();
    return {m * Vector3{r.x, r.y}, m * Vector3{r.x, r.y + r.height}, m * Vector3{r.x + r.width, r.y + r.height},
        m * Vector3{r.x + r.width, r.y}};
}

Rect RectTransform::BoundsIn(const Transform& space) const {
    const Matrix toSpace = space.ToWorld().Inverse();
    auto corners = WorldCorners();
    for (Vector3& corner : corners) corner = toSpace * corner;
    // If the rectangle is turned relative to the space, the result is larger than the rectangle: a
    // square of 100 turned by 45 degrees gives about 141.
    return Rect::Around(corners);
}

void RectTransform::SetLocalPosition(Vector3 position) {
    // Solves the sum in Refresh backwards, so that the next Refresh arrives at the same position.
    _anchoredPosition = position.XY() - AnchorReference();
    Transform::SetLocalPosition(position);
}

Vector2 RectTransform::AnchorReference() const {
    const Object* parent = GetObject().Parent();
    const RectTransform* area = parent ? parent->GetRect() : nullptr;
    if (!area) return {};
    const Rect rect = area->LocalRect();
    // In a parent 200 wide with its pivot in the middle, anchors 0 and 1 and pivot 0.25 give -100
    // + 200 * 0.25 = -50.
    return rect.Min() + rect.Size() * Lerp(_anchorMin, _anchorMax, _pivot);
}

void RectTransform::Refresh() {
    const Object* parent = GetObject().Parent();
    const RectTransform* area = parent ? parent->GetRect() : nullptr;
    const Vector2 size = (_anchorMax - _anchorMin) * (area ? area->Size() : Vector2{}) + _sizeDelta;
    const Vector2 position = AnchorReference() + _anchoredPosition;
    const bool isResized = size != _size;
    _size = size;
    if (position != _position.XY()) {
        // Written directly, since SetLocalPosition would overwrite the anchored position. z is
        // kept.
        _position = {position, _position.z};
        MarkMoved();
    }
    // After a mere move, the children keep their local placement, and MarkMoved has already
    // reached them. This also ends the recursion where sizes stay the same.
    if (!isResized) return;
    // The corners have moved in the world, even if the pivot hasn't.
    MarkMoved();
    Object& object = GetObject();
    for (std::size_t i = 0; i < object._children.size(); ++i)
        if (RectTransform* rect = object._children[i]->GetRect()) rect->Refresh();
    object.Notify(&Component::OnRectResized, "OnRectResized");
}

STAGE_COMPILE(Transform);
STAGE_COMPILE(RectTransform);

}  // namespace stage
