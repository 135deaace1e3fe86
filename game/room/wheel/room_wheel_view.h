// A wheel of fortune: the small one or the large one, the switch between them, and the button that spins it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/widgets/small_views.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/rows/package_view.h"
#include "game/wheel/wheel_rotor.h"
#include "stage/motion/animator.h"
#include "stage/screen/image.h"
#include "stage/screen/particles.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/pointer.h"

namespace Engine {

// On for the large wheel.
class RoomWheelToggleView final : public ToggleView {
public:
    void DisplayLowFreeSpinMark(bool isShown) { _lowMark->SetActive(isShown); }
    void DisplayHighFreeSpinMark(bool isShown) { _highMark->SetActive(isShown); }

private:
    stage::Ref<stage::Object> _lowMark, _highMark;
    STAGE_DESCRIBE(RoomWheelToggleView, (ToggleView), _lowMark, _highMark)
};

// Held for a while, it spins by itself until the next press.
class SpinBtnView final : public BaseView<>, public stage::PointerDownHandler, public stage::PointerUpHandler {
public:
    stage::Event<> OnClick;

    // Also while it spins by itself.
    bool IsPressed() const { return _isPressed; }
    // Whoever taps on until his free spins are gone pays for none.
    void SetFree(bool isFree);
    // While it spins by itself, the button stops it at any time.
    void SetInteractable(bool isInteractable);
    void Click();
    void StopSpinningByItself();

    void OnPointerDown(const stage::PointerEvent& event) override;
    void OnPointerUp(const stage::PointerEvent& event) override;
    // Out of sight nobody spends his credits.
    void OnDisable() override { StopSpinningByItself(); }

private:
    void Show(bool isAutomatic);
    void StopHolding();
    // Until a press pays for a spin. None where it is free.
    double SecondsToRest() const;
    // It looks as if it could be pressed only when a press would spin.
    void ShowInteractable();

    stage::Ref<stage::Object> _holdForAutoView, _clickToStopView;
    stage::Ref<stage::Button> _button;
    // Seconds.
    float _holdingDelay = 3;
    bool _isInteractable = true;
    bool _isPressed = false;
    bool _isAutoSpinning = false;
    bool _isFree = false;
    // Seconds.
    double _lastPress = -1;
    TimerPtr _holdingBtnTimer, _restTimer;

    STAGE_DESCRIBE(SpinBtnView, (BaseView<>), _holdForAutoView, _clickToStopView, _button, _holdingDelay)
};

class RoomWheelView final : public BaseView<>, public ISpinCounter {
public:
    enum class WheelType { None, Low, High };

    stage::Event<WheelType> OnToggleWheel;
    // Nothing can be pressed until the spin is complete.
    stage::Event<> OnSpin;
    // Spins that are won fly here only while they can be seen to arrive.
    stage::Event<bool> OnShown;

    void Init();
    void ForceSetToggleState(WheelType type);

    int SliceCount() const { return _sliceCount; }
    const std::vector<stage::Ref<PackageView>>& PackageViews(WheelType type) const {
        return type == WheelType::High ? highPackageViews : lowPackageViews;
    }
    const stage::Ref<RoomWheelToggleView>& Toggle() const { return _wheelToggle; }
    const stage::Ref<stage::Transform>& TransformPositionForCurrencyAnimation() const {
        return _transformPositionForCurrencyAnimation;
    }

    void UpdatePrice(const std::string& price, bool isFree, const std::shared_ptr<const stage::Sprite>& icon);
    void SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) override;

    // Until the slice is under the pointer.
    void Spin(int slice, std::function<void()> onComplete);
    // Lights up the slice that has won, with room for what is on it. Calls back when it may fly away.
    PackageView& ShowPrize(std::function<void()> onShown);
    EffectContext PrizeFlight() const;
    // For what flies nowhere. Calls back when it has begun to be seen.
    void PlayEffect(ItemType type, std::function<void()> onComplete);
    // The next spin may begin; after a success it does when the button is still held.
    void OnSpinComplete(const Result<>& result);

    void OnEnable() override { OnShown.Raise(true); }
    void OnDisable() override { OnShown.Raise(false); }

private:
    void Select(WheelType type);
    void SetInteractable(bool isInteractable);
    // The small wheel turns to the left, the large one to the right.
    float SpinDirection() const { return _wheelType == WheelType::High ? -1.0f : 1.0f; }

    stage::Ref<RoomWheelToggleView> _wheelToggle;
    stage::Ref<SpinBtnView> _spinBtn;
    stage::Ref<stage::Text> _spinBtnTxt;
    stage::Ref<stage::Image> _currencyIcon;
    stage::Ref<stage::RectTransform> _wheelRectTransform;
    stage::Ref<stage::Object> _wheelLowGo, _wheelHighGo;
    stage::Ref<stage::Image> _pinIcon;
    std::shared_ptr<const stage::Sprite> _wheelLowPin, _wheelHighPin;
    // By slice. The first one lies at the right, the next ones follow against the clock.
    std::vector<stage::Ref<PackageView>> lowPackageViews, highPackageViews;
    int _sliceCount = 8;
    // Whole turns before it stops.
    int _spinCount = 10;
    float _animationTime = 4;
    stage::Ease _ease = stage::Ease::OutCubic;
    float _minDelayBetweenSpinTickSounds = 0.04f;
    // How fast the pointer trembles in the course of a spin.
    stage::Curve _arrowPointerAnimCurve;
    stage::Ref<stage::Animator> _pointerAnimator;
    stage::Ref<PackageView> _prize;
    stage::Ref<stage::ParticleSystem> _coinPs, _bcPs, _wheelsPs;
    float _currencyAnimationTime = 1.2f;
    float _currencySpawningTime = 0.7f;
    stage::Ref<stage::Transform> _transformPositionForCurrencyAnimation;

    WheelType _wheelType = WheelType::None;
    bool _isSpinning = false;
    WheelRotor _rotor;
    stage::Subscriptions _presses;

    STAGE_DESCRIBE(RoomWheelView, (BaseView<>), _wheelToggle, _spinBtn, _spinBtnTxt, _currencyIcon, _wheelRectTransform,
        _wheelLowGo, _wheelHighGo, _pinIcon, _wheelLowPin, _wheelHighPin, lowPackageViews, highPackageViews,
        _sliceCount, _spinCount, _animationTime, _ease, _minDelayBetweenSpinTickSounds, _arrowPointerAnimCurve,
        _pointerAnimator, _prize, _coinPs, _bcPs, _wheelsPs, _currencyAnimationTime, _currencySpawningTime,
        _transformPositionForCurrencyAnimation)
    BOOST_DESCRIBE_NESTED_ENUM(WheelType, None, Low, High)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::RoomWheelView);

}  // namespace stage
