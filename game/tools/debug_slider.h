// A slider for the pages of the developers' panel, with a text that shows its value.
#pragma once

#include <functional>
#include <string>

#include "framework/ui/view.h"
#include "stage/screen/text.h"
#include "stage/widgets/slider.h"

namespace Engine {

class DebugSlider final : public BaseView<> {
public:
    void Init(std::function<void(float)> onSliderUpdateValue);
    // Shows a value without calling back.
    void SetStartingValue(float value);
    // Like SetStartingValue, but takes the value as the callback would receive it: from 0 to 1 if `_useNormalizedValue`
    // is set.
    void ShowDelivered(float value) { SetStartingValue(_useNormalizedValue ? value * _slider->MaxValue() : value); }

private:
    float GetRoundedValue(float value) const;
    void SetTextLabel(float value);
    void OnSliderValueChanged(float value);

    stage::Ref<stage::Slider> _slider;
    stage::Ref<stage::Text> _valueText;
    std::string _prefix, _suffix;
    // Whether the callback receives a value from 0 to 1 instead of the value that the slider shows.
    bool _useNormalizedValue = true;
    bool _updateOnStart = true;
    // The values are rounded to a multiple of this. 0 means no rounding.
    float _roundValue = 0;
    std::function<void(float)> _onSliderUpdateValue;
    stage::Subscription _changing;

    STAGE_DESCRIBE(DebugSlider, (BaseView<>), _slider, _valueText, _prefix, _suffix, _useNormalizedValue,
        _updateOnStart, _roundValue)
};

}  // namespace Engine
