/*
 * Joins a slider with two step buttons and a text. Each change of the slider updates the text,
 * checks the step events and raises OnValueChanged. Values are multiplied by one modifier on the
 * way in and by another on the way out, while the text and step events use the slider's own value.
 */
#include "framework/ui/widgets/slider_button.h"

namespace Foundation {

STAGE_REGISTER(SliderButton);

void SliderButton::OnWake() {
    _pressed += _upBtn->OnClick.Subscribe([this] { StepBy(_fillAmountSteps, OnValueUp); });
    _pressed += _downBtn->OnClick.Subscribe([this] { StepBy(-_fillAmountSteps, OnValueDown); });
    _pressed += _slider->OnValueChanged.Subscribe([this](float value) { OnSliderValueChanged(value); });
    // Shows the starting value, before any change has been reported.
    ShowValue();
}

void SliderButton::OnSliderValueChanged(float value) {
    ShowValue();
    for (const SliderButtonEvent& event : _sliderEvents) event.CheckEvents(value);
    OnValueChanged.Raise(_sentValueModifier * value);
}

void SliderButton::ShowValue() {
    if (_fillAmountText) _fillAmountText->SetText(_fillTextFormater.GetFormattedString({_slider->Value()}));
}

void SliderButton::StepBy(float way, const stage::Event<float>& event) {
    _slider->SetValue(_slider->Value() + way);
    // Reads the value back from the slider, so the event carries what the slider really holds
    // after the step.
    event.Raise(_slider->Value() * _sentValueModifier);
}

void SliderButton::InjectSliderValue(float value) {
    _slider->SetValue(_recivedValueModifier * value);
    ShowValue();
}

void SliderButton::SliderButtonEvent::CheckEvents(float value) const {
    if (value > Step) OnOverStep.Raise();
    if (value < Step) OnUnderStep.Raise();
    // Can be raised together with one of the events above, if the value is just beside Step but
    // within the tolerance.
    if (std::abs(value - Step) < EqualeFloatTolerance) OnEquelStep.Raise();
}

}  // namespace Foundation
