/*
 * Passes each change of the slider to a label and to the callback given to Init. The label shows
 * the rounded value, while the callback gets either that or the unrounded share of the maximum.
 */
#include "game/tools/debug_slider.h"

#include <cmath>

#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(DebugSlider);

void DebugSlider::Init(std::function<void(float)> onSliderUpdateValue) {
    _onSliderUpdateValue = std::move(onSliderUpdateValue);
    _changing = _slider->OnValueChanged.Subscribe([this](float value) { OnSliderValueChanged(value); });
    // This calls back before Init returns, so whatever the callback uses must be ready by then.
    if (_updateOnStart) OnSliderValueChanged(_slider->Value());
}

void DebugSlider::SetStartingValue(float value) {
    SetTextLabel(value);
    _slider->SetValueSilently(value);
}

// A value halfway between two multiples is rounded to the even one.
float DebugSlider::GetRoundedValue(float value) const {
    // With a step of 0.5, 1.3 gives 2.6, then 3, and so 1.5.
    return _roundValue == 0 ? value : std::nearbyint(value / _roundValue) * _roundValue;
}

void DebugSlider::SetTextLabel(float value) {
    _valueText->SetText(_prefix + stage::FormatValue(GetRoundedValue(value)).Text() + _suffix);
}

void DebugSlider::OnSliderValueChanged(float value) {
    SetTextLabel(value);
    _onSliderUpdateValue(_useNormalizedValue ? value / _slider->MaxValue() : GetRoundedValue(value));
}

}  // namespace Engine
