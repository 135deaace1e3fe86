// The wheel of the daily rewards. It turns as soon as it is asked to, goes on until somebody tells where the server
// lets it stop, and comes to rest there. Its first slice is at the top, the others follow clockwise.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/daily/daily_claim_feature.h"
#include "game/inventory/rows/package_view.h"
#include "game/wheel/wheel_rotor.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"

namespace Engine {

// The last stretch, in degrees: from a whole turn until this slice lies under the pointer.
float LastStretch(int slice, int slices);
// How far that has got after a part of its time. It begins as fast as the wheel has turned until then, `slowness` times
// as fast as on average, and ends at rest.
float SlowDown(float part, float slowness);

class WheelOfFortuneView final : public BaseView<const WheelOfFortuneData> {
public:
    // Those that the wheel has no prize for stay empty.
    const std::vector<stage::Ref<PackageView>>& PackageViews() const { return _packageViews; }

    // Slice by slice, each with a flash.
    void ShowPrizes() { FadePrizes(1, 0); }
    void HidePrizes() { FadePrizes(0, _firstHiddenSliceIndex); }

    void Spin();
    // Calls back when the prize has blinked. Not at all when the view has gone before.
    void SpinTo(int slice, std::function<void()> onStop);
    // The server has refused: it runs down where it is.
    void Stop();
    // Whose words have to be white.
    bool IsDark(std::size_t slice) const { return _hasDarkSlices && slice % 2 == 0; }

private:
    void FadePrizes(float alpha, int first);
    void SpinWheel(int turns);
    void SpinOrStop();
    void BlinkPrize();
    void Turn(stage::Tween rotation, std::function<void()> onComplete);
    // Whether an edge has passed the pointer.
    bool TurnTo(float angle);
    void KickPointer();
    float SliceAngle() const { return 360.0f / static_cast<float>(_packageViews.size()); }

    stage::Ref<stage::RectTransform> _wheelRectTransform;
    // Where its edges pass.
    stage::Ref<stage::RectTransform> _arrowRect;
    // By slice.
    std::vector<stage::Ref<PackageView>> _packageViews;
    std::vector<stage::Ref<stage::CanvasGroup>> _packageGroups;
    std::vector<stage::Ref<stage::Image>> _lights;
    // Prizes come and go: seconds for each, and until the next one.
    float _packageAppearTime = 0.3f;
    float _delayBeforePackageAppears = 0.04f;
    float _backlightEndValue = 0.8f;
    int _firstHiddenSliceIndex = 3;
    // Seconds for a turn, and turns before it may stop.
    float _rotationTime = 0.8f;
    int _numOfSpins = 3;
    float _wheelStopFactor = 1.6f;
    // It draws back first: degrees, seconds.
    float _wheelPreTriggerRotation = 20;
    float _wheelPreTriggerDuration = 0.4f;
    float _arrowAngle = 24;
    // The prize pulses: seconds for each half, and how many of them.
    float _highlightAnimTime = 0.2f;
    int _highlightLoops = 4;
    float _endItemScale = 1.3f;
    // Every second one, from the first.
    bool _hasDarkSlices = true;

    bool _isSpinning = false;
    bool _isStopping = false;
    // Where it has to stop. Below 0 until that is known.
    int _slice = -1;
    std::function<void()> _onStop;
    WheelRotor _rotor;

    STAGE_DESCRIBE(WheelOfFortuneView, (BaseView<const WheelOfFortuneData>), _wheelRectTransform, _arrowRect,
        _packageViews, _packageGroups, _lights, _packageAppearTime, _delayBeforePackageAppears, _backlightEndValue,
        _firstHiddenSliceIndex, _rotationTime, _numOfSpins, _wheelStopFactor, _wheelPreTriggerRotation,
        _wheelPreTriggerDuration, _arrowAngle, _highlightAnimTime, _highlightLoops, _endItemScale, _hasDarkSlices)
};

class WheelOfFortuneController final : public BaseViewController<WheelOfFortuneView, const WheelOfFortuneData> {
public:
    // Turns, asks, and shows what was won. `onClaim` runs when the player has taken that, or when the wheel has been
    // refused: then without a result. A prize comes too when the player has closed the wheel meanwhile.
    void Spin(const std::function<void(SpinCallback onAnswer)>& claim, std::function<void(const Result<>&)> onClaim);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void ShowReward();

    // What the server has rolled, until the wheel shows it.
    std::optional<SpinResponse> _rolled;
    std::function<void(const Result<>&)> _onClaim;
};

}  // namespace Engine
