// The round's power-up button: a ring that daubs fill, a curtain, and behind it what comes next.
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
    // Daubs so far, of those that are needed.
    void SetChargingProgress(int daubs, int total);
    void SetReadyToUse(PowerUpType type);
    // Seconds left, of so many.
    void SetCooldownProgress(float left, float total);
    // None is left: it offers to buy more.
    void SetBuyMore(bool active);
    // The server has refused it: it falls back into the button.
    void Return(PowerUpType type);
    void SetNitro(bool isNitro);
    // Something that lasts for the whole round, such as a double payout, is active now.
    void SetActiveSign(PowerUpType type);

    const stage::Ref<ExtendedButton>& Button() const { return _button; }

private:
    enum class Look { Charging, Ready, Cooldown, BuyMore };
    void Show(Look look);
    void SetIcon(PowerUpType type);

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Image> _chargeProgress, _cooldownProgress, _iconImage;
    stage::Ref<stage::Object> _glow, _curtain, _buyMore, _nitroMark, _doubleXpSign, _doublePayoutSign;
    // By the number of their kind.
    std::vector<std::shared_ptr<const stage::Sprite>> _icons;
    stage::WiredEvent<> _onReady, _onUsed, _onCharged, _onReturned;
    Look _look = Look::Charging;

    STAGE_DESCRIBE(PowerUpBaseView, (BaseView<>), _button, _chargeProgress, _cooldownProgress, _iconImage, _glow,
        _curtain, _buyMore, _nitroMark, _doubleXpSign, _doublePayoutSign, _icons, _onReady, _onUsed, _onCharged,
        _onReturned)
};

// In rooms without power-ups.
class PowerUpNoView final : public BaseView<> {
    STAGE_DESCRIBE(PowerUpNoView, (BaseView<>))
};

// Follows finger or mouse while the player chooses.
class PowerUpCursor final : public stage::Component {
public:
    void OnWake() override;
    void OnUpdate() override;

private:
    // On a touch screen there is nothing to follow between two touches.
    stage::Vector2 _mouse;
    STAGE_DESCRIBE(PowerUpCursor, (stage::Component))
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::PowerUpBaseView);

}  // namespace stage
