// A slider of the tools' pages, which says its value in words.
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
    // Shows a value of the slider without telling anybody.
    void SetStartingValue(float value);
    // The same for a value as the callback gets it.
    void ShowDelivered(float value) { SetStartingValue(_useNormalizedValue ? value * _slider->MaxValue() : value); }

private:
    float GetRoundedValue(float value) const;
    void SetTextLabel(float value);
    void OnSliderValueChanged(float value);

    stage::Ref<stage::Slider> _slider;
    stage::Ref<stage::Text> _valueText;
    std::string _prefix, _suffix;
    // The callback gets 0 to 1, whatever the slider shows.
    bool _useNormalizedValue = true;
    bool _updateOnStart = true;
    // 0 does not round.
    float _roundValue = 0;
    std::function<void(float)> _onSliderUpdateValue;
    stage::Subscription _changing;

    STAGE_DESCRIBE(DebugSlider, (BaseView<>), _slider, _valueText, _prefix, _suffix, _useNormalizedValue,
        _updateOnStart, _roundValue)
};

}  // namespace Engine
