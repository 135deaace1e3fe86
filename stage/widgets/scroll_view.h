// Scrolls lists and other content that doesn't fit on the screen.
#pragma once

#include "stage/core/event.h"
#include "stage/scene/transform.h"
#include "stage/widgets/pointer.h"
#include "stage/widgets/slider.h"

namespace stage {

// Elastic: the content can be dragged past its ends, and springs back.
enum class ScrollMovement { Free, Elastic, Clamped };
BOOST_DESCRIBE_ENUM(ScrollMovement, Free, Elastic, Clamped)

// A view that scrolls its content. To change how it reacts, override a handler and call this class's handler from
// there.
class ScrollView : public Component, public DragHandler, public WheelHandler {
public:
    // Raised with the normalized position, even if code has moved the content.
    Event<Vector2> OnValueChanged;

    const Ref<RectTransform>& Content() const { return _content; }
    void SetContent(Ref<RectTransform> content) { _content = content; }
    // The area in which the content is visible. By default, that is the view's own rectangle.
    RectTransform& Viewport() const;
    bool IsHorizontal() const { return _horizontal; }
    bool IsVertical() const { return _vertical; }
    void SetAxes(bool horizontal, bool vertical);
    ScrollMovement Movement() const { return _movement; }
    void SetMovement(ScrollMovement movement) { _movement = movement; }
    bool HasInertia() const { return _inertia; }
    const Ref<Scrollbar>& VerticalBar() const { return _verticalBar; }
    // In canvas units per second.
    Vector2 Velocity() const { return _velocity; }
    void SetVelocity(Vector2 velocity) { _velocity = velocity; }

    // The position from 0 to 1 along each axis. 1 is the right and the top.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    void SetVerticalPosition(float position) { SetNormalizedPosition({NormalizedPosition().x, position}); }
    void SetHorizontalPosition(float position) { SetNormalizedPosition({position, NormalizedPosition().y}); }
    // Scrolls just far enough to show this part of the content.
    void ShowRect(const RectTransform& part);
    // Call this after the content has grown at its beginning. The player then still sees the same part of it. Doesn't
    // interrupt a drag.
    void FollowGrowth(Vector2 growth);

    bool IsDragging() const { return _finger.has_value(); }
    virtual void StopMovement() { _velocity = {}; }
    // Adapts the scroll bars to the content. With ScrollMovement::Clamped, also moves the content back if it is past
    // its end.
    virtual void Rebuild();

    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;
    // Whether dragging scrolls this view. If all of its content is visible, the list around the view moves instead,
    // except with ScrollMovement::Free.
    bool WantsDrag(const PointerEvent& event) const override;
    bool IsRolling() const override;
    void OnPressBeforeDrag(const PointerEvent& event) override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnWheel(const PointerEvent& event) override;

protected:
    virtual void SetContentPosition(Vector2 anchoredPosition);

private:
    // The rectangle of the content in the viewport's space.
    Rect ContentRect() const;
    // Returns how far the content would have to move back to fill the viewport, if it first moved by `move`.
    Vector2 Overshoot(Vector2 move = {}) const;
    void RaiseIfMoved();
    void UpdateVelocity(float seconds);
    void Roll(float seconds);
    void FollowBars();

    Ref<RectTransform> _content;
    Ref<RectTransform> _viewport;
    bool _horizontal = false;
    bool _vertical = true;
    ScrollMovement _movement = ScrollMovement::Elastic;
    bool _inertia = true;
    // The fraction of the speed that is left after a second.
    float _deceleration = 0.135f;
    float _wheelStep = 120;
    Ref<Scrollbar> _horizontalBar;
    Ref<Scrollbar> _verticalBar;

    Vector2 _velocity;
    Vector2 _contentStart;
    Vector2 _pointerStart;
    Vector2 _lastPosition;
    Rect _lastContent, _lastView;
    // The finger that drags the content. If several fingers touch it, only the last one moves it.
    std::optional<int> _finger;
    Subscriptions _bars;

    STAGE_DESCRIBE(ScrollView, (Component), StopMovement, SetVerticalPosition, SetHorizontalPosition, _content,
        _viewport, _horizontal, _vertical, _movement, _inertia, _deceleration, _wheelStep, _horizontalBar, _verticalBar)
};

STAGE_COMPILED_ONCE(ScrollView);

}  // namespace stage
