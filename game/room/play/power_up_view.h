// The view of the power-up button. A ring fills up with each daub, and a curtain hides the next power-up until it is
// ready.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/round/power_ups_feature.h"
#include "stage/screen/image.h"

namespace Engine {

class PowerUpBaseView final : public BaseView<> {
public:
    // Fills the ring. `total` is the number of daubs that the power-up needs.
    void SetChargingProgress(int daubs, int total);
    void SetReadyToUse(PowerUpType type);
    // Shows the cooldown. Both times are in seconds.
    void SetCooldownProgress(float left, float total);
    // Offers to buy more power-ups, or shows the empty ring if `active` is false.
    void SetBuyMore(bool active);
    // Shows the power-up falling back into the button, after an attempt to use it has failed.
    void Return(PowerUpType type);
    void SetNitro(bool isNitro);
    // Shows the sign of an effect that lasts for the whole round, such as a double payout.
    void SetActiveSign(PowerUpType type);

    const stage::Ref<ExtendedButton>& Button() const { return _button; }

private:
    enum class Look { Charging, Ready, Cooldown, BuyMore };
    void Show(Look look);
    void SetIcon(PowerUpType type);

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _chargeProgress, _cooldownProgress, _iconImage;
    stage::Ref<stage::Object> _glow, _curtain, _buyMore, _nitroMark, _doubleXpSign, _doublePayoutSign;
    // The power-ups' icons, by the number of the type.
    std::vector<std::shared_ptr<const stage::Sprite>> _icons;
    stage::WiredEvent<> _onReady, _onUsed, _onCharged, _onReturned;
    Look _look = Look::Charging;

    STAGE_DESCRIBE(PowerUpBaseView, (BaseView<>), _button, _chargeProgress, _cooldownProgress, _iconImage, _glow,
        _curtain, _buyMore, _nitroMark, _doubleXpSign, _doublePayoutSign, _icons, _onReady, _onUsed, _onCharged,
        _onReturned)
};

// Shown in rooms without power-ups.
class PowerUpNoView final : public BaseView<> {
    STAGE_DESCRIBE(PowerUpNoView, (BaseView<>))
};

// The cursor that follows the finger or the mouse while the player chooses the target of a power-up.
class PowerUpCursor final : public stage::Component {
public:
    void OnWake() override;
    void OnUpdate() override;

private:
    // The position of the mouse in the last frame. As long as the mouse doesn't move, the cursor stays where the player
    // last touched the screen.
    stage::Vector2 _mouse;
    STAGE_DESCRIBE(PowerUpCursor, (stage::Component))
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::PowerUpBaseView);

}  // namespace stage
