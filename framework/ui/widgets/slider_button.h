// A slider with a button at each end, and a text that shows its value. For example, for a volume.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/text.h"
#include "stage/widgets/slider.h"

namespace Foundation {

class SliderButton final : public BaseEngineBehaviour {
public:
    // Raised with the slider's value, multiplied by `_sentValueModifier`.
    stage::Event<float> OnValueUp;
    stage::Event<float> OnValueDown;
    stage::Event<float> OnValueChanged;

    void InjectSliderValue(float value);

    void OnWake() override;

private:
    // Events for values above, below and at `Step`. If a value is within the tolerance but not exactly at `Step`, two
    // of them are raised. With a tolerance of 0, OnEquelStep is never raised.
    struct SliderButtonEvent {
        float Step = 0;
        float EqualeFloatTolerance = 0;
        stage::WiredEvent<> OnOverStep, OnUnderStep, OnEquelStep;

        void CheckEvents(float value) const;
        STAGE_DESCRIBE(SliderButtonEvent, (), Step, EqualeFloatTolerance, OnOverStep, OnUnderStep, OnEquelStep)
    };

    void OnSliderValueChanged(float value);
    void ShowValue();
    void StepBy(float way, const stage::Event<float>& event);

    stage::Ref<stage::Slider> _slider;
    float _fillAmountSteps = 0.1f;
    TextFormatter _fillTextFormater{"{0}"};
    stage::Ref<stage::Text> _fillAmountText;
    stage::Ref<ExtendedButton> _upBtn;
    stage::Ref<ExtendedButton> _downBtn;
    // Factors that convert between the slider's own values and those that other code uses. For example, the slider may
    // go from 0 to 100, but other code may expect values from 0 to 1.
    float _sentValueModifier = 1;
    float _recivedValueModifier = 1;
    std::vector<SliderButtonEvent> _sliderEvents;
    stage::Subscriptions _pressed;

    STAGE_DESCRIBE(SliderButton, (BaseEngineBehaviour), InjectSliderValue, _slider, _fillAmountSteps, _fillTextFormater,
        _fillAmountText, _upBtn, _downBtn, _sentValueModifier, _recivedValueModifier, _sliderEvents)
};

}  // namespace Foundation
