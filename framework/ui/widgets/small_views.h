// Small parts that screens are made of: a switch with two looks, a progress bar, a hint that opens when it is pressed.
#pragma once

#include <string>

#include "framework/ui/transitions.h"
#include "framework/ui/view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/pointer.h"
#include "stage/widgets/toggle.h"

namespace Foundation {

class ToggleView : public BaseView<> {
public:
    stage::Event<bool>& ValueChangedEvent() { return _toggle->OnValueChanged; }
    bool IsOn() const { return _toggle->IsOn(); }
    void SetOn(bool isOn) { _toggle->SetOn(isOn); }
    bool Interactable() const { return _toggle->IsInteractable(); }
    void SetInteractable(bool interactable) { _toggle->SetInteractable(interactable); }

    void OnWake() override;

protected:
    // Shows one object while the switch is on, and another while it is off.
    virtual void OnValueChanged(bool isOn);

private:
    stage::Ref<stage::Toggle> _toggle;
    stage::Ref<stage::Object> _activeGo;
    stage::Ref<stage::Object> _inactiveGo;
    stage::Subscription _following;
    STAGE_DESCRIBE(ToggleView, (BaseView<>), SetOn, SetInteractable, _toggle, _activeGo, _inactiveGo)
};

class ProgressUpdater final : public BaseEngineBehaviour {
public:
    // Shows progress in percent, or as "3/10".
    void SetStyle(bool isPercent) { _isPercent = isPercent; }
    void SetMaxValue(std::int64_t maxValue) { _maxValue = maxValue; }
    void SetProgress(std::int64_t currentValue, std::int64_t maxValue);
    // Sets the progress, from 0 to 1.
    void SetProgress(float progress);

private:
    std::string GetStyleFormat(float percent) const;

    stage::Ref<stage::SlicedFilledImage> _progressBar;
    stage::Ref<stage::Text> _richText;
    bool _isPercent = true;
    std::int64_t _maxValue = 100;
    STAGE_DESCRIBE(ProgressUpdater, (BaseEngineBehaviour), SetStyle, SetMaxValue, (void(float))SetProgress,
        _progressBar, _richText, _isPercent, _maxValue)
};

// A hint that opens when the player presses it, and closes at the next press anywhere.
class Hint final : public BaseView<>, public stage::PointerDownHandler {
public:
    void Show();
    void Hide();

    void OnPointerDown(const stage::PointerEvent&) override { Show(); }
    void OnUpdate() override;

private:
    void ScaleTo(float scale);

    float _startScale = 0;
    float _endScale = 1;
    float _scaleDuration = 0.2f;
    stage::Ref<stage::RectTransform> target;
    bool _isShowing = false;
    stage::Tween _scaling;
    STAGE_DESCRIBE(Hint, (BaseView<>), Show, Hide, _startScale, _endScale, _scaleDuration, target)
};

// Knows whether the pointer is over its object.
class PointerView final : public BaseEngineBehaviour, public stage::PointerHoverHandler {
public:
    bool HasPointerFocused() const { return _hasPointerFocused; }

    void OnPointerEnter(const stage::PointerEvent&) override { _hasPointerFocused = true; }
    void OnPointerExit(const stage::PointerEvent&) override { _hasPointerFocused = false; }
    void OnDisable() override { _hasPointerFocused = false; }

private:
    bool _hasPointerFocused = false;
    STAGE_DESCRIBE(PointerView, (BaseEngineBehaviour))
};

// A fade with separate durations for appearing and disappearing.
class ExtendedFadeTransition final : public FadeTransition {
    void In() override;
    void Out() override;

    float _inTime = 1;
    float _outTime = 1;
    STAGE_DESCRIBE(ExtendedFadeTransition, (FadeTransition), _inTime, _outTime)
};

}  // namespace Foundation
