// The view of the power-up button: a ring that daubs fill, and a curtain in front of the next power-up.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/round/power_ups_feature.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class PowerUpBaseView final : public BaseView<> {
public:
    // Fills the ring. `total` is the number of daubs that the power-up needs.
    void SetChargingProgress(int daubs, int total);
    void SetReadyToUse(PowerUpType type);
    // Shows the cooldown. Both times are in seconds.
    void SetCooldownProgress(float left, float total);
    // Offers to buy more when none is left.
    void SetBuyMore(bool active);
    // Shows how the power-up falls back into the button, after its use has failed.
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
    // How many daubs of those that the power-up needs.
    stage::Ref<stage::Text> _daubs;
    stage::Ref<stage::Object> _glow, _curtain, _buyMore, _nitroMark, _doubleXpSign, _doublePayoutSign;
    // The power-ups' icons, by the number of the type.
    std::vector<std::shared_ptr<const stage::Sprite>> _icons;
    stage::WiredEvent<> _onReady, _onUsed, _onCharged, _onReturned;
    Look _look = Look::Charging;

    STAGE_DESCRIBE(PowerUpBaseView, (BaseView<>), _button, _chargeProgress, _cooldownProgress, _iconImage, _daubs,
        _glow, _curtain, _buyMore, _nitroMark, _doubleXpSign, _doublePayoutSign, _icons, _onReady, _onUsed, _onCharged,
        _onReturned)
};

// Shown in rooms without power-ups.
class PowerUpNoView final : public BaseView<> {
    STAGE_DESCRIBE(PowerUpNoView, (BaseView<>))
};

// Follows the finger or the mouse while the player chooses.
class PowerUpCursor final : public stage::Component {
public:
    void OnWake() override;
    void OnUpdate() override;

private:
    // The last position of the mouse. The cursor follows the mouse only when it moves, because a touch screen has none.
    stage::Vector2 _mouse;
    STAGE_DESCRIBE(PowerUpCursor, (stage::Component))
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::PowerUpBaseView);

}  // namespace stage
