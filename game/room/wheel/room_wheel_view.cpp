/*
 * Runs the wheel screen: the spin button, the switch between the wheels, the turning wheel and the
 * prize. SpinBtnView decides whether a press counts and raises OnClick; RoomWheelView then locks
 * its controls and raises OnSpin. Whoever handles OnSpin has to finish with OnSpinComplete, after
 * a failure too, because nothing else clears _isSpinning. The button's pressed state outlasts a
 * spin, and that is how holding and automatic spinning lead from one spin to the next.
 */
#include "game/room/wheel/room_wheel_view.h"

#include <cmath>

#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/last_taps.h"

namespace Engine {

STAGE_REGISTER(RoomWheelToggleView);
STAGE_REGISTER(SpinBtnView);
STAGE_REGISTER(RoomWheelView);

namespace {

constexpr float FullTurn = 360;
// The pointer is above the wheel.
constexpr float PointerAngle = 90;

}  // namespace

void SpinBtnView::Click() {
    // Set this before raising the event: if a subscriber ends the spin with a failure at once,
    // OnSpinComplete clears the flag, and it has to stay cleared.
    _isPressed = true;
    OnClick.Raise();
}

void SpinBtnView::OnPointerDown(const stage::PointerEvent& event) {
    if (event.button != stage::MouseButton::Left) return;
    // This press only ends automatic spinning. It returns before Click, so it doesn't start
    // another spin.
    if (_isAutoSpinning) return StopAutoSpinning();
    StopHolding();
    _holdingBtnTimer = GetTimerService()->StartTimer(_holdingDelay, WhileAlive([this] {
        Show(true);
        Click();
    }),
        TimeMode::RealTime);
    // Read the wait before _lastPress changes, or a paid press would run into the wait that it has
    // just started itself. A press that comes too early still restarts the wait, and still starts
    // automatic spinning if it is held for _holdingDelay.
    const bool isTappingOn = SecondsUntilEnabled() > 0;
    _lastPress = stage::Get<stage::Clock>().RealTime();
    if (!isTappingOn) Click();
    ShowInteractable();
}

void SpinBtnView::OnPointerUp(const stage::PointerEvent& event) {
    // The release after a long hold must not end the automatic spinning which that hold has
    // started.
    if (event.button == stage::MouseButton::Left && !_isAutoSpinning) StopHolding();
}

double SpinBtnView::SecondsUntilEnabled() const {
    return _isFree ? 0 : _lastPress + stage::LastTaps::NoticeTime - stage::Get<stage::Clock>().RealTime();
}

void SpinBtnView::StopHolding() {
    _isPressed = false;
    if (_holdingBtnTimer) std::exchange(_holdingBtnTimer, nullptr)->StopTimer();
}

void SpinBtnView::StopAutoSpinning() {
    StopHolding();
    Show(false);
}

void SpinBtnView::SetFree(bool isFree) {
    _isFree = isFree;
    ShowInteractable();
}

void SpinBtnView::SetInteractable(bool isInteractable) {
    _isInteractable = isInteractable;
    ShowInteractable();
}

void SpinBtnView::ShowInteractable() {
    // Drop the pending timer first, so that at most one is waiting. When it fires, it runs this
    // method again, which enables the button once the wait is over.
    if (_enableTimer) std::exchange(_enableTimer, nullptr)->StopTimer();
    const double untilEnabled = SecondsUntilEnabled();
    if (_button) _button->SetInteractable(_isAutoSpinning || (_isInteractable && untilEnabled <= 0));
    if (!_isInteractable || untilEnabled <= 0) return;
    _enableTimer =
        GetTimerService()->StartTimer(untilEnabled, WhileAlive([this] { ShowInteractable(); }), TimeMode::RealTime);
}

void SpinBtnView::Show(bool isAutomatic) {
    _isAutoSpinning = isAutomatic;
    // The value stays the same, but the button's state also depends on _isAutoSpinning, which has
    // just changed.
    SetInteractable(_isInteractable);
    SetShown(_clickToStopView, isAutomatic);
    SetShown(_holdForAutoView, !isAutomatic);
}

void RoomWheelView::Init() {
    // Ends the subscriptions of an earlier Init, so that each event keeps a single handler.
    _presses.End();
    _presses += _spinBtn->OnClick.Subscribe([this] {
        if (std::exchange(_isSpinning, true)) return;
        SetInteractable(false);
        OnSpin.Raise();
    });
    _presses += _wheelToggle->ValueChangedEvent().Subscribe([this](bool isHigh) {
        const WheelType type = isHigh ? WheelType::High : WheelType::Low;
        // Select stores the type before it calls SetOn. If SetOn raises this event again, the
        // types match here and nothing more happens.
        if (type == _wheelType) return;
        GetSoundService()->LoadAndPlaySound("sfx_wof_change_type");
        Select(type);
    });
    SetInteractable(true);
}

void RoomWheelView::ForceSetToggleState(WheelType type) {
    // Ignored during a spin, so that the wheel isn't swapped while it turns. Otherwise Select runs
    // even for the type that is already selected, and raises OnToggleWheel again.
    if (!_isSpinning) Select(type);
}

void RoomWheelView::Select(WheelType type) {
    _wheelType = type;
    const bool isHigh = type == WheelType::High;
    _wheelToggle->SetOn(isHigh);
    SetShown(_wheelHighGo, isHigh);
    SetShown(_wheelLowGo, !isHigh);
    if (_pinIcon) _pinIcon->SetSprite(isHigh ? _wheelHighPin : _wheelLowPin);
    OnToggleWheel.Raise(type);
}

void RoomWheelView::SetInteractable(bool isInteractable) {
    _wheelToggle->SetInteractable(isInteractable);
    _spinBtn->SetInteractable(isInteractable);
}

void RoomWheelView::UpdatePrice(
    const std::string& price, bool isFree, const std::shared_ptr<const stage::Sprite>& icon) {
    _spinBtn->SetFree(isFree);
    _spinBtnTxt->SetText(price);
    if (icon) _currencyIcon->SetSprite(icon);
}

void RoomWheelView::SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) {
    // Called when free spins that the player has won begin to fly to the button. `amount` doesn't include them yet. If
    // it is 0, keep showing the price in credits until they arrive.
    const bool isSelected = (id == "high") == (_wheelType == WheelType::High);
    if (isSelected && amount > 0) _spinBtnTxt->SetText(std::to_string(amount));
}

void RoomWheelView::Spin(int slice, std::function<void()> onComplete) {
    const float direction = SpinDirection();
    const float sliceAngle = FullTurn / static_cast<float>(std::max(1, _sliceCount));
    // Remove the full turns of the last spin. Otherwise the wheel would hardly move this time.
    const float start = std::fmod(_wheelRectTransform->LocalRotation().z, FullTurn);
    // Slice 0 lies at 0 degrees, so a rotation of 90 brings it under the pointer, and each further
    // slice needs one slice angle less. With 8 slices and 10 turns, slice 2 ends at 90 + 3600 - 90
    // = 3600 on the low wheel and at 90 - 3600 - 90 = -3600 on the high one.
    const float end =
        PointerAngle + direction * static_cast<float>(_spinCount) * FullTurn - sliceAngle * static_cast<float>(slice);
    const auto now = [] { return stage::Get<stage::Clock>().Time(); };
    _rotor.Start(start, sliceAngle, _minDelayBetweenSpinTickSounds, now());
    if (_pointerAnimator) _pointerAnimator->SetTrigger("Play" + std::string(stage::EnumName(_wheelType)));
    Tweens().Register(stage::Tween::Value(start, end, _animationTime,
        [this, now](float angle) {
            _wheelRectTransform->SetLocalRotation({0, 0, angle});
            // Play the sound only if there is still a sound service. There is none if the client restarts while the
            // wheel turns.
            const auto sounds = GetSoundService();
            if (_rotor.TurnTo(angle, now()) && sounds) sounds->LoadAndPlaySound("sfx_wof_knock");
        })
                          .SetEase(_ease)
                          .SetTarget(this)
                          .OnComplete([this, onComplete = std::move(onComplete)] {
                              if (_pointerAnimator) _pointerAnimator->SetTrigger("Stop");
                              onComplete();
                          }));
    if (!_pointerAnimator) return;
    // Uses the same duration and ease as the wheel, so the curve is read by the wheel's progress
    // and not by elapsed time. With OutCubic, half of the time gives 1 - 0.5^3 = 0.875.
    Tweens().Register(stage::Tween::Value(
        0, 1, _animationTime, [this](float part) { _pointerAnimator->SetSpeed(_arrowPointerAnimCurve.Evaluate(part)); })
                          .SetEase(_ease)
                          .SetTarget(this));
}

PackageView& RoomWheelView::ShowPrize(std::function<void()> onShown) {
    // _prize serves as a template and isn't changed. The caller gets the view of the copy, and the
    // tween is bound to the copy too.
    stage::Object& prize = _prize->GetObject().Clone(_prize->GetObject().Parent());
    prize.Show();
    Tweens().Register(stage::Tween::Sequence()
                          .Append(stage::Tween::PunchScale(prize, {0.08f, 0.08f, 0}, 0.4f, 2, 0.5f))
                          .Wait(0.3f)
                          .SetTarget(&prize)
                          .OnComplete(std::move(onShown)));
    return *prize.Find<PackageView>();
}

EffectContext RoomWheelView::PrizeFlight() const {
    EffectContext flight;
    flight.EffectDuration = _currencyAnimationTime;
    flight.SpawnDuration = _currencySpawningTime;
    return flight;
}

void RoomWheelView::PlayEffect(ItemType type, std::function<void()> onComplete) {
    const auto& effect = type == ItemType::Coins          ? _coinPs
                         : type == ItemType::BingoCredits ? _bcPs
                         : type == ItemType::Wheel        ? _wheelsPs
                                                          : stage::Ref<stage::ParticleSystem>();
    // Reached both for a type without an effect and for an effect that isn't assigned. The
    // callback still has to run, or the caller would wait forever.
    if (!effect) return onComplete();
    effect->GetObject().Show();
    effect->Play();
    Tweens().Register(
        stage::Tween::Sequence().Wait(effect->StartDelay()).SetTarget(this).OnComplete(std::move(onComplete)));
}

void RoomWheelView::OnSpinComplete(const Result<>& result) {
    if (result.Failed()) _spinBtn->StopAutoSpinning();
    // Clear the flag and enable the controls before Click. With the flag still set, the OnClick
    // handler would ignore the click; enabling afterwards would unlock the controls during the new
    // spin.
    _isSpinning = false;
    SetInteractable(true);
    if (result.Success() && _spinBtn->IsPressed()) _spinBtn->Click();
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::RoomWheelView);

}  // namespace stage
