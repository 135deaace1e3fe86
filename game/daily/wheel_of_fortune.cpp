/*
 * Turns a prize wheel until the server has answered, and then brings it to rest on the rolled
 * slice. The controller starts the view before it claims, and passes the answer on through SpinTo
 * or Stop. These only set fields, which the view's chain of tweens reads at the end of a whole
 * turn. The chain runs from a short turn back through turns at constant speed to a last stretch
 * that slows down. The angle falls while the wheel turns forward.
 */
#include "game/daily/wheel_of_fortune.h"

#include <cmath>

#include "framework/ui/sound_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

REGISTER_SCREEN(WheelOfFortuneView, WheelOfFortuneController);

namespace {

constexpr float WholeTurn = 360;

}  // namespace

// Two whole turns, less the angle of the slice. With 8 slices, slice 2 gives 720 - 90 = 630
// degrees. The result stays above 360, as long as slice is below slices.
float LastStretch(int slice, int slices) {
    return 2 * WholeTurn - WholeTurn / static_cast<float>(slices) * static_cast<float>(slice);
}

// A cubic from 0 to 1, with the slope startSpeed at the start and 0 at the end. For startSpeed
// 1.6, half of the time gives 0.7. With a startSpeed above 3 it would pass 1, and the wheel would
// turn back at the end.
float SlowDown(float part, float startSpeed) {
    return (((startSpeed - 2) * part + 3 - 2 * startSpeed) * part + startSpeed) * part;
}

void WheelOfFortuneView::FadePrizes(float alpha, int first) {
    const int slices = static_cast<int>(_packageGroups.size());
    for (int i = 0; i < slices; ++i) {
        const auto slice = static_cast<std::size_t>((i + first) % slices);
        const float delay = static_cast<float>(i) * _delayBeforePackageAppears;
        Tweens().Register(stage::Tween::Fade(_packageGroups[slice], alpha, _packageAppearTime).SetDelay(delay));
        Tweens().Register(stage::Tween::Fade(_lights[slice], _backlightEndValue, _packageAppearTime / 2)
                              .SetDelay(delay)
                              .SetLoops(2, stage::LoopType::Yoyo));
    }
}

void WheelOfFortuneView::Spin() {
    // Stop the last movement: the wheel may still be slowing down from the last spin.
    stage::Tween::KillAll(this);
    _isSpinning = true;
    _isStopping = false;
    _slice = -1;
    const float rest = _wheelRectTransform->LocalRotation().z;
    Turn(stage::Tween::Value(rest, rest + _wheelPreTriggerRotation, _wheelPreTriggerDuration,
             [this](float angle) {
                 _wheelRectTransform->SetLocalRotation({0, 0, angle});
             })
             .SetEase(stage::Ease::OutQuad),
        [this] {
            // Count from the last edge between two slices, so that the wheel ticks at the next one. Edges are half a
            // slice away from the middle of a slice.
            const float slice = SliceAngle(), angle = _wheelRectTransform->LocalRotation().z;
            // With 8 slices and an angle of 65 degrees, this gives (1 + 0.5) * 45 = 67.5, so the
            // next edge is at 22.5.
            _rotor.Start((std::ceil(angle / slice - 0.5f) + 0.5f) * slice, slice, 0, stage::Get<stage::Clock>().Time());
            SpinWheel(_numOfSpins);
        });
}

// Doesn't move the wheel itself. The running turn finds the slice in SpinOrStop, so Spin has to
// come first, and it resets _slice.
void WheelOfFortuneView::SpinTo(int slice, std::function<void()> onStop) {
    _slice = slice;
    _onStop = std::move(onStop);
}

void WheelOfFortuneView::Stop() {
    _isStopping = true;
    _slice = 0;
    _onStop = {};
}

// Turns at a constant speed, and ends at a multiple of 360 degrees.
void WheelOfFortuneView::SpinWheel(int turns) {
    const float from = _wheelRectTransform->LocalRotation().z;
    // The nearest multiple of 360, less the turns. From 65 degrees, 3 turns end at -1080, which is
    // 1145 degrees or about 2.5 seconds away.
    const float to = (std::round(from / WholeTurn) - static_cast<float>(turns)) * WholeTurn;
    Turn(stage::Tween::Value(from, to, (from - to) / WholeTurn * _rotationTime,
             [this](float angle) {
                 // Play the sound only if there is still a sound service. There is none if the client restarts while
                 // the wheel turns.
                 const auto sounds = GetSoundService();
                 if (TurnTo(angle) && sounds) sounds->LoadAndPlaySound("sfx_wheelSpinTic");
             })
             .SetEase(stage::Ease::Linear),
        [this] { SpinOrStop(); });
}

void WheelOfFortuneView::SpinOrStop() {
    // The answer is looked up only here, at a multiple of 360 degrees, as LastStretch needs it.
    // Without one, the wheel adds another turn.
    if (_slice < 0) return SpinWheel(1);
    const float way = LastStretch(_slice, static_cast<int>(_packageViews.size()));
    // The factor is in both the duration and the start speed, so the stretch sets in at just the
    // speed of the turns before. For 630 degrees it takes 1.6 * 0.8 * 630 / 360 = 2.24 seconds.
    Turn(stage::Tween::Value(0, 1, _wheelStopFactor * _rotationTime * way / WholeTurn,
             [this, way, from = _wheelRectTransform->LocalRotation().z](
                 float part) { TurnTo(from - way * SlowDown(part, _wheelStopFactor)); })
             .SetEase(stage::Ease::Linear),
        [this] {
            // Replace the angle with the equal one between 0 and 360 degrees. Otherwise the turns of all spins would
            // add up.
            _wheelRectTransform->SetLocalRotation({0, 0, SliceAngle() * static_cast<float>(_slice)});
            BlinkPrize();
        });
}

void WheelOfFortuneView::BlinkPrize() {
    const auto end = [this] {
        _isSpinning = false;
        if (const auto onStop = std::exchange(_onStop, {})) onStop();
    };
    if (_isStopping) return end();
    GetSoundService()->LoadAndPlaySound("sfx_spin_blink_prize");
    // An even number of movements brings the prize back to its size. The 4 by default take 0.8
    // seconds.
    Turn(stage::Tween::Scale(_packageViews[static_cast<std::size_t>(_slice)], _endItemScale, _highlightAnimTime)
             .SetEase(stage::Ease::OutCubic)
             .SetLoops(_highlightLoops, stage::LoopType::Yoyo),
        end);
}

void WheelOfFortuneView::Turn(stage::Tween rotation, std::function<void()> onComplete) {
    if (!rotation.Target()) rotation.SetTarget(this);
    Tweens().Register(rotation.OnComplete(std::move(onComplete)));
}

bool WheelOfFortuneView::TurnTo(float angle) {
    _wheelRectTransform->SetLocalRotation({0, 0, angle});
    const bool hasPassed = _rotor.TurnTo(angle, stage::Get<stage::Clock>().Time());
    if (hasPassed) KickPointer();
    return hasPassed;
}

void WheelOfFortuneView::KickPointer() {
    // Ends the last swing first, or two tweens would pull at the pointer. The new one takes as
    // long as a slice does at full speed: with 8 slices, 0.8 / 8 = 0.1 seconds.
    stage::Tween::KillAll(_arrowRect.Get());
    _arrowRect->SetLocalRotation({0, 0, _arrowAngle});
    stage::Tween::Rotate(_arrowRect, 0, _rotationTime / static_cast<float>(_packageViews.size()));
}

void WheelOfFortuneController::OnViewLoaded() {
    if (!Data()) return;
    const auto& views = View()->PackageViews();
    for (std::size_t i = 0; i < views.size(); ++i)
        if (const auto* const prize = Data()->FindPrize(static_cast<int>(i) + 1))
            GetService<InventoryBingoService>()->Display(
                *prize, *views[i], WhileAlive([view = views[i], isDark = View()->IsDark(i)](const Result<>&) {
                    for (const auto& pair : view->Pairs())
                        if (isDark) pair->Text()->SetMaterial({});
                }));
    View()->ShowPrizes();
}

void WheelOfFortuneController::Spin(
    const std::function<void(SpinCallback onAnswer)>& claim, std::function<void(const Result<>&)> onClaim) {
    _onClaim = std::move(onClaim);
    // Comes before the claim, because Spin would reset the slice that an immediate answer has set.
    View()->Spin();
    claim(InAnyCase([this](const Result<SpinResponse>& answer) {
        if (answer.Failed()) {
            if (IsDisposed()) return;
            View()->Stop();
            return std::exchange(_onClaim, {})(answer);
        }
        // Kept before the check below, so that the prize can be shown even if the wheel was closed
        // while the server answered.
        _rolled = answer.Data();
        if (IsDisposed()) return ShowReward();
        // If the wheel has no such slice, show the prize without waiting for the wheel.
        const int slice = _rolled->RolledIndex;
        if (!Data()->FindPrize(slice + 1) || slice >= std::ssize(View()->PackageViews())) {
            View()->Stop();
            return ShowReward();
        }
        GetSoundService()->LoadAndPlaySound("sfx_dailyspin");
        View()->SpinTo(slice, [this] { ShowReward(); });
    }));
}

void WheelOfFortuneController::OnChildrenDisposed() {
    if (_rolled) ShowReward();
}

void WheelOfFortuneController::ShowReward() {
    // Emptied here, so that a prize shown once isn't shown again when the wheel closes.
    const auto rolled = std::exchange(_rolled, {});
    const auto feature = GetFeature<DailyClaimFeature>();
    if (!rolled || !feature || feature->IsDisposed()) return;
    feature->ShowSpinRewardPopup(*rolled, *Data(), WhileAlive([this] { std::exchange(_onClaim, {})({}); }));
}

}  // namespace Engine
