// A window onto content that is larger than it.
#pragma once

#include "stage/core/event.h"
#include "stage/scene/transform.h"
#include "stage/widgets/pointer.h"
#include "stage/widgets/slider.h"

namespace stage {

// Elastic gives way at the ends and comes back.
enum class ScrollMovement { Free, Elastic, Clamped };
BOOST_DESCRIBE_ENUM(ScrollMovement, Free, Elastic, Clamped)

// Subclasses change how it answers by overriding a handler and calling this one's.
class ScrollView : public Component, public DragHandler, public WheelHandler {
public:
    // With the normalized position; also for moves made by code.
    Event<Vector2> OnValueChanged;

    const Ref<RectTransform>& Content() const { return _content; }
    void SetContent(Ref<RectTransform> content) { _content = content; }
    // The visible part; the view's own rectangle when there is none.
    RectTransform& Viewport() const;
    bool IsHorizontal() const { return _horizontal; }
    bool IsVertical() const { return _vertical; }
    void SetAxes(bool horizontal, bool vertical);
    ScrollMovement Movement() const { return _movement; }
    void SetMovement(ScrollMovement movement) { _movement = movement; }
    bool HasInertia() const { return _inertia; }
    const Ref<Scrollbar>& VerticalBar() const { return _verticalBar; }
    // Canvas units per second.
    Vector2 Velocity() const { return _velocity; }
    void SetVelocity(Vector2 velocity) { _velocity = velocity; }

    // 0 to 1 along each axis. Vertical 1 is the top.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    void SetVerticalPosition(float position) { SetNormalizedPosition({NormalizedPosition().x, position}); }
    void SetHorizontalPosition(float position) { SetNormalizedPosition({position, NormalizedPosition().y}); }
    // The least movement that brings this part of the content into view.
    void ShowRect(const RectTransform& part);
    // Keeps in place what is seen although the content has grown before it. A drag goes on from there.
    void FollowGrowth(Vector2 growth);

    bool IsDragging() const { return _finger.has_value(); }
    virtual void StopMovement() { _velocity = {}; }
    // Sizes and bars follow the content.
    virtual void Rebuild();

    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;
    // What finds room moves the list around it instead.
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
    // The content, and where it may be, in the viewport's space.
    Rect ContentRect() const;
    // How far the content would have to move to cover the viewport again.
    Vector2 Overshoot(Vector2 move = {}) const;
    void TellIfMoved();
    void TakeSpeedOfFinger(float seconds);
    void Roll(float seconds);
    void FollowBars();

    Ref<RectTransform> _content;
    Ref<RectTransform> _viewport;
    bool _horizontal = false;
    bool _vertical = true;
    ScrollMovement _movement = ScrollMovement::Elastic;
    bool _inertia = true;
    // The share of speed that is left after a second.
    float _deceleration = 0.135f;
    float _wheelStep = 120;
    Ref<Scrollbar> _horizontalBar;
    Ref<Scrollbar> _verticalBar;

    Vector2 _velocity;
    Vector2 _contentStart;
    Vector2 _pointerStart;
    Vector2 _lastPosition;
    Rect _lastContent, _lastView;
    // The one that drags: the last that began to. Several would pull the content to and fro.
    std::optional<int> _finger;
    Subscriptions _bars;

    STAGE_DESCRIBE(ScrollView, (Component), StopMovement, SetVerticalPosition, SetHorizontalPosition, _content,
        _viewport, _horizontal, _vertical, _movement, _inertia, _deceleration, _wheelStep, _horizontalBar, _verticalBar)
};

STAGE_COMPILED_ONCE(ScrollView);

}  // namespace stage
