// The daily wheel and the golden wheel. A wheel turns until the server has said at which slice it stops. The first
// slice is at the top, the others follow clockwise.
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

// Returns how many degrees the wheel has to turn until it stops with this slice under the pointer. The turn begins at a
// multiple of 360 degrees.
float LastStretch(int slice, int slices);
// Returns how much of its last turn the wheel has completed when `part` of the time has passed. Both values are between
// 0 and 1. The wheel begins at `startSpeed` times its average speed, and slows down until it stops.
float SlowDown(float part, float startSpeed);

class WheelOfFortuneView final : public BaseView<const WheelOfFortuneData> {
public:
    // The views that show the prizes, one for each slice. Slices without a prize stay empty.
    const std::vector<stage::Ref<PackageView>>& PackageViews() const { return _packageViews; }

    // Fades the prizes in, slice by slice, each with a flash.
    void ShowPrizes() { FadePrizes(1, 0); }
    void HidePrizes() { FadePrizes(0, _firstHiddenSliceIndex); }

    void Spin();
    // Makes the wheel stop at this slice, counted from 0. Calls back when the prize has blinked, unless the view is
    // destroyed first.
    void SpinTo(int slice, std::function<void()> onStop);
    // Makes the wheel slow down and stop without highlighting a prize.
    void Stop();
    // Whether the slice is dark. Its text then has to be white.
    bool IsDark(std::size_t slice) const { return _hasDarkSlices && slice % 2 == 0; }

private:
    void FadePrizes(float alpha, int first);
    void SpinWheel(int turns);
    void SpinOrStop();
    void BlinkPrize();
    void Turn(stage::Tween rotation, std::function<void()> onComplete);
    // Turns the wheel to this angle. Returns whether the edge of a slice has passed the pointer.
    bool TurnTo(float angle);
    void KickPointer();
    float SliceAngle() const { return 360.0f / static_cast<float>(_packageViews.size()); }

    stage::Ref<stage::RectTransform> _wheelRectTransform;
    // Marks the slice that wins.
    stage::Ref<stage::RectTransform> _arrowRect;
    // Each of these lists has one element for each slice.
    std::vector<stage::Ref<PackageView>> _packageViews;
    std::vector<stage::Ref<stage::CanvasGroup>> _packageGroups;
    std::vector<stage::Ref<stage::Image>> _lights;
    // How prizes fade in and out: seconds for each, and seconds until the next one begins.
    float _packageAppearTime = 0.3f;
    float _delayBeforePackageAppears = 0.04f;
    float _backlightEndValue = 0.8f;
    int _firstHiddenSliceIndex = 3;
    // Seconds for a turn, and how many turns the wheel makes before it may stop.
    float _rotationTime = 0.8f;
    int _numOfSpins = 3;
    float _wheelStopFactor = 1.6f;
    // How far the wheel turns back before it starts, in degrees, and how many seconds that takes.
    float _wheelPreTriggerRotation = 20;
    float _wheelPreTriggerDuration = 0.4f;
    float _arrowAngle = 24;
    // The winning prize grows and shrinks several times. These are the seconds for each movement, and the number of
    // movements.
    float _highlightAnimTime = 0.2f;
    int _highlightLoops = 4;
    float _endItemScale = 1.3f;
    // Whether every second slice is dark, beginning with the first.
    bool _hasDarkSlices = true;

    bool _isSpinning = false;
    bool _isStopping = false;
    // The slice at which the wheel has to stop. Below 0 until the server has answered.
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
    // Turns the wheel, calls `claim`, and shows what was won. `onClaim` runs when the player has the prize, or with a
    // failure if the server refuses. If the wheel is closed before it stops, the prize is shown anyway, unless the
    // player has left the lobby.
    void Spin(const std::function<void(SpinCallback onAnswer)>& claim, std::function<void(const Result<>&)> onClaim);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void ShowReward();

    // The server's answer, until the wheel has shown it.
    std::optional<SpinResponse> _rolled;
    std::function<void(const Result<>&)> _onClaim;
};

}  // namespace Engine
