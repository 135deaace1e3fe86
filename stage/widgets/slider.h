// Sliders, with which the player chooses a value, and scroll bars for lists.
#pragma once

#include "stage/assets/wired_event.h"
#include "stage/core/event.h"
#include "stage/scene/transform.h"
#include "stage/widgets/selectable.h"

namespace stage {

enum class SliderDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
BOOST_DESCRIBE_ENUM(SliderDirection, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

class Slider : public Selectable, public DragHandler {
public:
    // Raised only if the value really changes.
    Event<float> OnValueChanged;

    float Value() const { return _value; }
    void SetValue(float value) { Set(value, true); }
    void SetValueSilently(float value) { Set(value, false); }
    float MinValue() const { return _minValue; }
    float MaxValue() const { return _maxValue; }
    void SetRange(float min, float max);
    void SetWholeNumbers(bool whole) { _wholeNumbers = whole; }

    void OnEnable() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

private:
    void Set(float value, bool notifies);
    void Follow(const PointerEvent& event);
    void Show();

    float _value = 0;
    float _minValue = 0;
    float _maxValue = 1;
    bool _wholeNumbers = false;
    SliderDirection _direction = SliderDirection::LeftToRight;
    // The filled part and the handle. Both are placed by their anchors within their parents.
    Ref<RectTransform> _fill;
    Ref<RectTransform> _handle;
    WiredEvent<float> _onValueChanged;

    STAGE_DESCRIBE(Slider, (Selectable), SetValue, _value, _minValue, _maxValue, _wholeNumbers, _direction, _fill,
        _handle, _onValueChanged)
};

class Scrollbar : public Selectable, public DragHandler {
public:
    Event<float> OnValueChanged;

    // The position from 0 to 1. For vertical bars, 1 is the top.
    float Value() const { return _value; }
    void SetValue(float value) { Set(value, true); }
    void SetValueSilently(float value) { Set(value, false); }
    // The length of the handle, as a fraction of the bar. It shows how much of the content is visible.
    float Size() const { return _size; }
    void SetSize(float size);

    void OnEnable() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

private:
    void Set(float value, bool notifies);
    float PlaceOf(const PointerEvent& event) const;
    void Show();

    float _value = 0;
    float _size = 0.2f;
    SliderDirection _direction = SliderDirection::BottomToTop;
    Ref<RectTransform> _handle;
    float _grip = 0;

    STAGE_DESCRIBE(Scrollbar, (Selectable), SetValue, _value, _size, _direction, _handle)
};

STAGE_COMPILED_ONCE(Slider);
STAGE_COMPILED_ONCE(Scrollbar);

}  // namespace stage
