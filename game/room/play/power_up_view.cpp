/*
 * Draws the power-up button as one of four looks, and moves the cursor used while choosing a
 * target. The setters go through Show to switch the parts on and off together, then set the fill
 * or icon and raise an event for the change. The nitro mark and the signs for lasting effects are
 * independent of the look.
 */
#include "game/room/play/power_up_view.h"

#include "framework/ui/shown.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace Engine {

STAGE_REGISTER(PowerUpCursor);

void PowerUpBaseView::Show(Look look) {
    _look = look;
    SetShown(_iconImage, look == Look::Ready);
    SetShown(_chargeProgress, look == Look::Charging || look == Look::Ready);
    SetShown(_cooldownProgress, look == Look::Cooldown);
    SetShown(_glow, look == Look::Ready);
    SetShown(_curtain, look == Look::Charging || look == Look::Cooldown);
    SetShown(_buyMore, look == Look::BuyMore);
}

// A type without an icon leaves the previous sprite in place.
void PowerUpBaseView::SetIcon(PowerUpType type) {
    const auto index = static_cast<std::size_t>(type);
    if (_iconImage && index < _icons.size() && _icons[index]) _iconImage->SetSprite(_icons[index]);
}

// With 3 of 4 daubs the ring is filled to 0.75; a total of 0 gives an empty ring instead of a
// division by zero. The event is skipped at 0 daubs, so resetting the ring doesn't count as
// progress.
void PowerUpBaseView::SetChargingProgress(int daubs, int total) {
    Show(Look::Charging);
    if (_chargeProgress)
        _chargeProgress->SetFillAmount(total > 0 ? static_cast<float>(daubs) / static_cast<float>(total) : 0);
    if (daubs > 0) _onCharged.Raise();
}

void PowerUpBaseView::SetReadyToUse(PowerUpType type) {
    SetIcon(type);
    Show(Look::Ready);
    if (_chargeProgress) _chargeProgress->SetFillAmount(1);
    _onReady.Raise();
}

void PowerUpBaseView::SetCooldownProgress(float left, float total) {
    // Called repeatedly during a cooldown, but only the first call changes the look and raises
    // _onUsed. With 3 of 12 seconds left, the fill is 0.25.
    if (_look != Look::Cooldown) {
        Show(Look::Cooldown);
        _onUsed.Raise();
    }
    if (_cooldownProgress && total > 0) _cooldownProgress->SetFillAmount(std::clamp(left / total, 0.0f, 1.0f));
}

void PowerUpBaseView::SetBuyMore(bool active) { Show(active ? Look::BuyMore : Look::Charging); }

void PowerUpBaseView::Return(PowerUpType type) {
    SetIcon(type);
    _onReturned.Raise();
}

void PowerUpBaseView::SetNitro(bool isNitro) { SetShown(_nitroMark, isNitro); }

void PowerUpBaseView::SetActiveSign(PowerUpType type) {
    if (type == PowerUpType::DoubleXp) SetShown(_doubleXpSign, true);
    if (type == PowerUpType::DoublePayout) SetShown(_doublePayoutSign, true);
}

// Starting from the current position keeps the first update from taking the mouse's location for a
// movement.
void PowerUpCursor::OnWake() { _mouse = stage::Get<stage::Input>().MousePosition(); }

void PowerUpCursor::OnUpdate() {
    const auto& input = stage::Get<stage::Input>();
    const bool hasMouseMoved = std::exchange(_mouse, input.MousePosition()) != _mouse;
    if (!input.Touches().empty())
        GetTransform().SetPosition(stage::Camera::ScreenToWorld(input.Touches().front().position));
    else if (hasMouseMoved) GetTransform().SetPosition(stage::Camera::ScreenToWorld(_mouse));
}

}  // namespace Engine
