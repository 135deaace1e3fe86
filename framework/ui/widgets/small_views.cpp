/*
 * Implements small view parts that react to an event, a value or a frame. ToggleView and
 * ProgressUpdater pass a new value straight to the objects on the screen, while
 * ShowsWhenImagesReady and Hint keep a state that OnUpdate checks. Those two change their looks
 * with tweens, so the state flips at once and the picture follows.
 */
#include "framework/ui/widgets/small_views.h"

#include "framework/core/scene_utils.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/shown.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/screen/picture_pages.h"
#include "stage/system/numbers.h"

namespace Foundation {

// Shows a part of a screen when all its images are ready, so that they don't appear one by one. Use it for a part with
// many images that opens without a transition.
class ShowsWhenImagesReady final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        _isAwaited = true;
        _framesAwaited = 0;
        _since = stage::Get<stage::Clock>().RealTime();
        _canvasGroup->SetAlpha(Unseen);
    }
    void OnUpdate() override {
        constexpr int UntilDrawn = 3;
        // On a slow device, the last images may appear a little later than the rest.
        constexpr double MostSeconds = 0.3;
        // The first two updates after enabling only count, so that the images have been drawn once
        // before ArePicturesComplete is asked.
        if (!_isAwaited || ++_framesAwaited < UntilDrawn) return;
        const bool isLate = stage::Get<stage::Clock>().RealTime() - _since > MostSeconds;
        // After 0.3 seconds the answer no longer matters: the fade starts even if pictures are
        // still missing.
        _isAwaited = !isLate && !stage::Get<stage::PicturePages>().ArePicturesComplete();
        if (!_isAwaited) stage::Tween::Fade(_canvasGroup, 1, 0.1f);
    }

private:
    // Not 0: images that are completely invisible wouldn't be loaded.
    static constexpr float Unseen = 0.001f;

    stage::Ref<stage::CanvasGroup> _canvasGroup;
    bool _isAwaited = false;
    int _framesAwaited = 0;
    double _since = 0;

    STAGE_DESCRIBE(ShowsWhenImagesReady, (BaseEngineBehaviour), _canvasGroup)
};

STAGE_REGISTER(ShowsWhenImagesReady);
STAGE_REGISTER(ToggleView);
STAGE_REGISTER(ProgressUpdater);
STAGE_REGISTER(Hint);
STAGE_REGISTER(PointerView);
STAGE_REGISTER(ExtendedFadeTransition);

void ToggleView::OnWake() {
    _following = _toggle->OnValueChanged.Subscribe([this](bool isOn) { OnValueChanged(isOn); });
    OnValueChanged(_toggle->IsOn());
}

void ToggleView::OnValueChanged(bool isOn) {
    SetShown(_activeGo, isOn);
    SetShown(_inactiveGo, !isOn);
}

void ProgressUpdater::SetProgress(std::int64_t currentValue, std::int64_t maxValue) {
    _maxValue = maxValue;
    const double progress = maxValue > 0 ? static_cast<double>(currentValue) / static_cast<double>(maxValue) : 0;
    SetProgress(static_cast<float>(progress));
}

void ProgressUpdater::SetProgress(float progress) {
    _progressBar->SetFillAmount(progress);
    if (_richText) _richText->SetText(GetStyleFormat(_progressBar->FillAmount()));
}

std::string ProgressUpdater::GetStyleFormat(float percent) const {
    // Rounding also removes the error of the float: 3 of 10 is stored as about 0.3, and 10 times
    // that is rounded to 3 for "3/10". A half goes to the even number, so 0.125 gives "12%".
    const auto rounded = [](double value) { return stage::ToInteger<std::int64_t>(stage::RoundHalfToEven(value)); };
    if (_isPercent) return std::to_string(rounded(percent * 100)) + "%";
    constexpr std::int64_t InFullBelow = 10000;
    const auto text = [](std::int64_t value) { return CurrencyUtils::FormatCurrencyDefault(value, InFullBelow); };
    return text(rounded(static_cast<double>(_maxValue) * percent)) + "/" + text(_maxValue);
}

void Hint::Show() {
    if (!std::exchange(_isShowing, true)) ScaleTo(_endScale);
}

void Hint::Hide() {
    if (std::exchange(_isShowing, false)) ScaleTo(_startScale);
}

void Hint::ScaleTo(float scale) {
    _scaling.Kill();
    _scaling = stage::Tween::Scale(target, scale, _scaleDuration);
}

void Hint::OnUpdate() {
    // The press that opens the hint starts _scaling, and presses are ignored until that tween is
    // over. Otherwise the same press could close the hint in the frame in which it opened.
    if (_isShowing && !_scaling && HasAnyInputBegan()) Hide();
}

void ExtendedFadeTransition::In() {
    // Both directions share this one setting, so it is set again before each fade starts.
    SetDuration(_inTime);
    FadeTransition::In();
}

void ExtendedFadeTransition::Out() {
    SetDuration(_outTime);
    FadeTransition::Out();
}

}  // namespace Foundation
