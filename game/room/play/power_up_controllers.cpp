/*
 * Runs the round's power-up button, from charging through use to cooldown. OnInitialize picks the
 * view and OnViewLoaded connects it: changes in PowerUpsFeature are passed on to the view, and
 * daubs on the board drive the charging. A press goes to OnPowerUpClicked, which decides by the
 * current state whether to open the shop, start a use or cancel one. When the round is over or the
 * room leaves the Game state, EndUse closes an open choice and disables the button. Rooms without
 * power-ups get a second controller, which only picks an asset.
 */
#include "game/room/play/power_up_controllers.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/ui/sound_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/room/play/power_up_view.h"
#include "game/room/play/use_power_up_controller.h"
#include "game/room/room_screen_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/shop/shop_feature.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/double_tap.h"

namespace Engine {

REGISTER_SCREEN(PowerUpBaseView, PowerUpStandardController);
REGISTER_SCREEN(PowerUpNoView, PowerUpNoController);

// With a one-row board the button has its own asset, and the base class loads it and takes over
// the callback. Otherwise the view is already part of the room screen, so nothing is loaded and
// completion is reported here, even if the screen has no such view.
void PowerUpStandardController::OnInitialize(ResultCallback operationComplete) {
    if (GetFeature<BoardFeature>()->IsOneRow()) {
        SetDefaultAssetName(GetFeature<RoomFeature>()->Data()->RoomIdConfig->PowerUpAssetViewOneRowName);
        return BaseViewController::OnInitialize(std::move(operationComplete));
    }
    if (const auto view = GetFeature<RoomScreenFeature>()->GetPowerUpBaseView()) Initialize(*view);
    operationComplete({});
}

void PowerUpStandardController::OnViewLoaded() {
    _use = Create<UsePowerUpController>();
    _use->SetButton(View()->Button()->GetRect());
    _use->Initialize();
    const auto powerUps = GetFeature<PowerUpsFeature>();
    const auto room = GetFeature<RoomFeature>();
    Keep(View()->Button()->OnClick.Subscribe([this] { OnPowerUpClicked(); }));
    Keep(powerUps->OnChargingProgressChanged.Subscribe([this](const PowerUpsData& data) { ShowCharging(data); }));
    // The total is asked for at each event instead of being captured once, so the ring stays right
    // if it changes during the round.
    Keep(powerUps->OnCooldownProgressChanged.Subscribe([this, powerUps](const PowerUpsData& data) {
        View()->SetCooldownProgress(data.CurrentCoolingSeconds, static_cast<float>(powerUps->TotalCoolingSeconds()));
    }));
    Keep(powerUps->OnNitroValueChanged.Subscribe([this](bool isNitro) { View()->SetNitro(isNitro); }));
    Keep(powerUps->OnPowerUpZeroChanged.Subscribe(
        [this](const PowerUpsData&, bool isNoneLeft) { View()->SetBuyMore(isNoneLeft); }));
    Keep(powerUps->OnPowerUpReturned.Subscribe([this](PowerUpType type) {
        GetSoundService()->LoadAndPlaySound("sfx_Game_PU_no_PU");
        View()->Return(type);
    }));
    Keep(GetFeature<DaubFeature>()->OnDaubed.Subscribe([powerUps](int, int, int) { powerUps->UpdateDaubProgress(); }));
    // This subscription and the next one can both fire for the same round. A second EndUse does no
    // harm: it cancels only a use that is still open, and disabling the button again changes
    // nothing.
    Keep(room->OnGameSubStateChanged.Subscribe([this](GameSubState state) {
        if (state == GameSubState::RoundOver) EndUse();
    }));
    Keep(room->OnChangeStateCompleted.Subscribe([this](RoomData& data) {
        if (data.ServerRoomState != ServerRoomState::Game) EndUse();
    }));
    // The starting state is set after the subscriptions, so that changes it raises already reach
    // the view. Without power-up data there is no state to show.
    if (!powerUps->Data()) return;
    powerUps->SetNitro(room->Data()->RoomIdConfig->RoomPowerUpType == RoomPowerUpType::AlwaysNitro);
    View()->SetChargingProgress(0, powerUps->TotalChargingDaubs());
}

// In any state but Ready, only the ring is updated. If the state is Ready but there is no current
// power-up, the view stays as it was.
void PowerUpStandardController::ShowCharging(const PowerUpsData& data) {
    const auto powerUps = GetFeature<PowerUpsFeature>();
    if (data.State != PowerUpState::Ready)
        return View()->SetChargingProgress(data.CurrentChargingDaubs, powerUps->TotalChargingDaubs());
    const PowerUpType current = powerUps->CurrentPowerUp();
    if (current == PowerUpType::None) return;
    View()->SetReadyToUse(current);
    const auto guides = GetFeature<TooltipFeature>();
    const auto place = View()->Button()->GetRect();
    // True once the general guide no longer has to be shown. With a shuffler ready, the last
    // argument for the shuffler's guide is then true and the joker's is false; before that, both
    // are false.
    const bool isKnown = !guides->CheckShowTooltip("powerup");
    guides->ShowCursorGuide("powerup_joker", place, "powerup", isKnown && current == PowerUpType::Joker);
    guides->ShowCursorGuide("powerup_shuffle", place, "powerup", isKnown && current == PowerUpType::Shuffler);
    guides->ShowCursorGuide("powerup", place, "powerup");
}

// Needs the power-up data to exist. Only the Ready case leaves the switch by break and goes on to
// start a use; the other cases return inside it.
void PowerUpStandardController::OnPowerUpClicked() {
    const auto powerUps = GetFeature<PowerUpsFeature>();
    const auto sounds = GetSoundService();
    const PowerUpState state = powerUps->Data()->State;
    const double now = stage::Get<stage::Clock>().RealTime();
    const bool hasPowerUp = state == PowerUpState::Ready || state == PowerUpState::Using;
    sounds->LoadAndPlaySound(hasPowerUp ? "sfx_activatePowerUpGeneral" : "sfx_Game_PU_no_PU");
    switch (state) {
        case PowerUpState::Charging:
        case PowerUpState::Cooldown: return sounds->LoadAndPlaySound("powerUp_ui_menu_button_error");
        case PowerUpState::NoPowerUps: return GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Powerups);
        case PowerUpState::Using:
            // The second press of a double tap must not cancel what the first one has started.
            if (now - _takenAt < stage::DoubleTap::MaxInterval) return;
            // Remembered for the Ready case, which a quick second press would reach after this
            // cancel.
            _putBackAt = now;
            return StopChoosing();
        case PowerUpState::Ready:
            // The second press of a double tap must not start again what the first one has cancelled.
            if (now - _putBackAt < stage::DoubleTap::MaxInterval) return;
            break;
    }
    // Returning here leaves the guide open and _takenAt unchanged, since nothing has been started.
    if (powerUps->CurrentPowerUp() == PowerUpType::None) return;
    const auto guides = GetFeature<TooltipFeature>();
    guides->MarkGuideCompleted("powerup");
    guides->StopCursorGuide("powerup");
    _takenAt = now;
    _use->StartUsing(powerUps->CurrentPowerUp());
}

void PowerUpStandardController::StopChoosing() {
    _use->StopUsing();
    GetFeature<TooltipFeature>()->StopCursorGuide("powerup");
}

// The data may be missing, but the button is disabled in any case. Nothing in this class enables
// it again.
void PowerUpStandardController::EndUse() {
    const auto& data = GetFeature<PowerUpsFeature>()->Data();
    if (data && data->State == PowerUpState::Using) StopChoosing();
    View()->Button()->SetInteractable(false);
}

// Without room data no asset name is set, but the base class still runs and receives the callback.
void PowerUpNoController::OnInitialize(ResultCallback operationComplete) {
    if (const auto& room = GetFeature<RoomFeature>()->Data())
        SetDefaultAssetName(GetFeature<BoardFeature>()->IsOneRow() ? room->RoomIdConfig->NoPowerUpAssetViewOneRowName
                                                                   : room->RoomIdConfig->NoPowerUpAssetView);
    BaseViewController::OnInitialize(std::move(operationComplete));
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::PowerUpBaseView);

}  // namespace stage
