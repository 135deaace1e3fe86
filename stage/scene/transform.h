// The position, rotation and scale of an object.
#pragma once

#include <array>

#include "stage/core/geometry.h"
#include "stage/scene/component.h"

namespace stage {

class Transform : public Component {
public:
    Vector3 LocalPosition() const { return _position; }
    virtual void SetLocalPosition(Vector3 position);
    // The rotation in degrees about each axis. The angles aren't reduced to less than 360, so that animations can make
    // whole turns.
    Vector3 LocalRotation() const { return _rotation; }
    void SetLocalRotation(Vector3 degrees);
    Vector3 LocalScale() const { return _scale; }
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const { return ToWorld().origin; }
    void SetPosition(Vector3 world);
    // The rotation in degrees about z, as seen on the screen.
    float Rotation() const;
    void SetRotation(float degrees);
    // The scale in the world: the length of each axis.
    Vector3 LossyScale() const;

    const Matrix& ToWorld() const;
    Vector3 PointToWorld(Vector3 local) const { return ToWorld() * local; }
    Vector3 PointToLocal(Vector3 world) const { return ToWorld().Inverse() * world; }

    // Increases when the position, rotation or scale in the world may have changed. If you cache something by this
    // number, call ToWorld after each change: the number doesn't increase again before that.
    std::uint32_t Version() const { return _version; }

protected:
    friend class Object;
    void MarkMoved();
    Transform* ParentTransform() const;

    Vector3 _position;
    Vector3 _rotation;
    Vector3 _scale{1, 1, 1};

private:
    mutable Matrix _toWorld;
    mutable bool _isStale = true;
    std::uint32_t _version = 0;

    STAGE_DESCRIBE(Transform, (Component), _position, _rotation, _scale)
};

// A rectangle that is placed relative to its parent's rectangle. The anchors are fractions of the parent's size, from
// (0, 0) at the lower left to (1, 1) at the upper right. If the parent's size changes, this rectangle is updated
// immediately.
class RectTransform final : public Transform {
public:
    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    Vector2 Pivot() const { return _pivot; }
    // The position of the pivot, measured from the anchors. If the two anchors differ, it is measured from a point
    // between them: from the middle if the pivot is (0.5, 0.5).
    Vector2 AnchoredPosition() const { return _anchoredPosition; }
    // How much larger the rectangle is than the area between its anchors.
    Vector2 SizeDelta() const { return _sizeDelta; }
    // The lower left and the upper right corner, each measured from its anchor.
    Vector2 OffsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    Vector2 OffsetMax() const { return _anchoredPosition + _sizeDelta * (Vector2{1, 1} - _pivot); }

    void SetAnchors(Vector2 min, Vector2 max);
    void SetAnchorMin(Vector2 min) { SetAnchors(min, _anchorMax); }
    void SetAnchorMax(Vector2 max) { SetAnchors(_anchorMin, max); }
    void SetPivot(Vector2 pivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 delta);
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);
    // Fills the parent, except for a margin on each side.
    void Stretch(float margin = 0);

    float Width() const { return _size.x; }
    float Height() const { return _size.y; }
    Vector2 Size() const { return _size; }
    // Changes the size without moving the anchors.
    void SetSize(Vector2 size);
    void SetWidth(float width) { SetSize({width, _size.y}); }
    void SetHeight(float height) { SetSize({_size.x, height}); }

    // The rectangle in its own space, where the pivot is (0, 0).
    Rect LocalRect() const { return {-_pivot.x * _size.x, -_pivot.y * _size.y, _size.x, _size.y}; }
    // The corners: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> WorldCorners() const;
    // The smallest rectangle around this one, in the space of another transform.
    Rect BoundsIn(const Transform& space) const;

    void SetLocalPosition(Vector3 position) override;

private:
    friend class Object;
    // Computes size and position again. Called when this rectangle's settings or the parent's rectangle have changed.
    void Refresh();
    Vector2 AnchorReference() const;

    Vector2 _anchorMin{0.5f, 0.5f};
    Vector2 _anchorMax{0.5f, 0.5f};
    Vector2 _pivot{0.5f, 0.5f};
    Vector2 _anchoredPosition;
    Vector2 _sizeDelta{100, 100};
    Vector2 _size{100, 100};

    STAGE_DESCRIBE(RectTransform, (Transform), _anchorMin, _anchorMax, _pivot, _anchoredPosition, _sizeDelta)
};

STAGE_COMPILED_ONCE(Transform);
STAGE_COMPILED_ONCE(RectTransform);

}  // namespace stage
