// The view of the two wheels of fortune: the selected one, the switch between them, and the button that spins it.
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

// The switch between the wheels. It is on while the large wheel is selected.
class RoomWheelToggleView final : public ToggleView {
public:
    void DisplayLowFreeSpinMark(bool isShown) { _lowMark->SetActive(isShown); }
    void DisplayHighFreeSpinMark(bool isShown) { _highMark->SetActive(isShown); }

private:
    stage::Ref<stage::Object> _lowMark, _highMark;
    STAGE_DESCRIBE(RoomWheelToggleView, (ToggleView), _lowMark, _highMark)
};

// The button that spins the wheel. If the player holds it for a while, it spins the wheel again and again until the
// next press.
class SpinBtnView final : public BaseView<>, public stage::PointerDownHandler, public stage::PointerUpHandler {
public:
    stage::Event<> OnClick;

    // Whether the player is holding the button, or the wheel spins automatically.
    bool IsPressed() const { return _isPressed; }
    // Sets whether the next spin is free. If it isn't, each press disables the button for a moment: players who tap
    // quickly shouldn't pay for a spin by accident after their last free one.
    void SetFree(bool isFree);
    // While the wheel spins automatically, the button stays enabled, so that the player can stop it.
    void SetInteractable(bool isInteractable);
    void Click();
    void StopAutoSpinning();

    void OnPointerDown(const stage::PointerEvent& event) override;
    void OnPointerUp(const stage::PointerEvent& event) override;
    // Stops automatic spinning: a hidden wheel must not cost any credits.
    void OnDisable() override { StopAutoSpinning(); }

private:
    void Show(bool isAutomatic);
    void StopHolding();
    // Returns how many seconds the player has to wait until a press buys a spin. Each press restarts this time. Returns
    // 0 or less if a press would spin the wheel now.
    double SecondsUntilEnabled() const;
    // Enables the button if a press would spin the wheel, or stop automatic spinning.
    void ShowInteractable();

    stage::Ref<stage::Object> _holdForAutoView, _clickToStopView;
    stage::Ref<stage::Button> _button;
    // Seconds.
    float _holdingDelay = 3;
    bool _isInteractable = true;
    bool _isPressed = false;
    bool _isAutoSpinning = false;
    bool _isFree = false;
    // The time of the last press, in seconds of Clock::RealTime().
    double _lastPress = -1;
    TimerPtr _holdingBtnTimer, _enableTimer;

    STAGE_DESCRIBE(SpinBtnView, (BaseView<>), _holdForAutoView, _clickToStopView, _button, _holdingDelay)
};

class RoomWheelView final : public BaseView<>, public ISpinCounter {
public:
    enum class WheelType { None, Low, High };

    stage::Event<WheelType> OnToggleWheel;
    // Raised when a spin starts. Call OnSpinComplete when it has ended or failed: the next spin can't start before
    // that.
    stage::Event<> OnSpin;
    // Raised with true when the wheel becomes visible, and with false when it is hidden. The icons of free spins that
    // the player has won fly here only while it is visible.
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

    // Turns the wheel until this slice is under the pointer.
    void Spin(int slice, std::function<void()> onComplete);
    // Highlights the winning slice. Returns the view for its prize, and calls back when the prize can be collected.
    PackageView& ShowPrize(std::function<void()> onShown);
    EffectContext PrizeFlight() const;
    // Plays an effect for a prize that can't fly to a counter. Calls back when the effect becomes visible, or
    // immediately if there is no effect for this type.
    void PlayEffect(ItemType type, std::function<void()> onComplete);
    // Ends a spin, and enables the buttons again. After a successful spin, starts the next one immediately if the
    // player is still holding the button, or if the wheel spins automatically.
    void OnSpinComplete(const Result<>& result);

    void OnEnable() override { OnShown.Raise(true); }
    void OnDisable() override { OnShown.Raise(false); }

private:
    void Select(WheelType type);
    void SetInteractable(bool isInteractable);
    // Returns 1 to turn the small wheel counterclockwise, and -1 to turn the large one clockwise.
    float SpinDirection() const { return _wheelType == WheelType::High ? -1.0f : 1.0f; }

    stage::Ref<RoomWheelToggleView> _wheelToggle;
    stage::Ref<SpinBtnView> _spinBtn;
    stage::Ref<stage::Text> _spinBtnTxt;
    stage::Ref<stage::Image> _currencyIcon;
    stage::Ref<stage::RectTransform> _wheelRectTransform;
    stage::Ref<stage::Object> _wheelLowGo, _wheelHighGo;
    stage::Ref<stage::Image> _pinIcon;
    std::shared_ptr<const stage::Sprite> _wheelLowPin, _wheelHighPin;
    // The prizes, by slice. The first slice is on the right, the others follow counterclockwise.
    std::vector<stage::Ref<PackageView>> lowPackageViews, highPackageViews;
    int _sliceCount = 8;
    // The number of full turns before the wheel stops.
    int _spinCount = 10;
    float _animationTime = 4;
    stage::Ease _ease = stage::Ease::OutCubic;
    float _minDelayBetweenSpinTickSounds = 0.04f;
    // How fast the pointer shakes, from the start of a spin to its end.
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
