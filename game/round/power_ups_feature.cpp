/*
 * Runs the power-ups of a round as a state machine: daubs lead from Charging to Ready,
 * StartCooling leads to Cooldown, and the end of the timer leads back to Charging. A daub that
 * finds no power-up left leads to NoPowerUps, until one is added or given back. The state lives in
 * a shared object that CreateData replaces. Timers and failed requests keep the object they began
 * with and compare it with the current one, so a late callback doesn't disturb the charging of a
 * newer round.
 */
#include "game/round/power_ups_feature.h"

#include "content/gcRoom.pb.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/sound_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/inventory/items_by_id.h"
#include "game/inventory/trade_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataPowerupAddInGame.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// Zero keeps the standard time. The division drops fractions: 2500 milliseconds become 2 seconds.
int Seconds(int milliseconds, int standard) { return milliseconds == 0 ? standard : milliseconds / 1000; }

void AddPowerUps(std::deque<PowerUpType>& queue, const google::protobuf::RepeatedPtrField<std::string>& ids) {
    // Unknown ids are left out, because a None in the queue would make CurrentPowerUp report that
    // nothing is left.
    for (const std::string& id : ids)
        if (const PowerUpType type = PowerUpTypeUtils::FromId(id); type != PowerUpType::None) queue.push_back(type);
}

}  // namespace

std::string PowerUpTypeUtils::ToId(PowerUpType type) { return std::to_string(static_cast<int>(type)); }

PowerUpType PowerUpTypeUtils::FromId(const std::string& powerupId) {
    const int number = stage::ReadNumber(powerupId).value_or(0);
    // Checks the range before the cast: 1 to 11 are valid, as InstanceBingo is the last
    // enumerator. An id that can't be read as a number counts as 0 and is refused.
    if (number > 0 && number <= static_cast<int>(PowerUpType::InstanceBingo)) return static_cast<PowerUpType>(number);
    Debugger::LogError("[Feature][PowerUps] There is no such power-up", powerupId);
    return PowerUpType::None;
}

void PowerUpsFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::PowerupAddInGame>([this](const auto& push) {
        if (push.Success() && _data) OnPowerUpAddInGame(push.Data());
    }));
}

void PowerUpsFeature::CreateData(const pellavo::PurchaseCardsResponse& purchase, const RoomData& room) {
    _data = std::make_shared<PowerUpsData>();
    if (room.GcRoom && room.GcRoom->has_powerupcooldown()) {
        _data->StandardCooling = Seconds(room.GcRoom->powerupcooldown().standard(), _data->StandardCooling);
        _data->NitroCooling = Seconds(room.GcRoom->powerupcooldown().nitro(), _data->NitroCooling);
    }
    AddPowerUps(_data->PowerUpIds, purchase.powerups());
}

PowerUpType PowerUpsFeature::CurrentPowerUp() const {
    if (!_data) return PowerUpType::None;
    // Returned power-ups come from the back of their list, queued ones from the front. TakePowerUp
    // has to remove from the same ends.
    if (!_data->FailedPowerUpIds.empty()) return _data->FailedPowerUpIds.back();
    return _data->PowerUpIds.empty() ? PowerUpType::None : _data->PowerUpIds.front();
}

int PowerUpsFeature::TotalChargingDaubs() const {
    return _data->IsNitro ? _data->NitroCharging : _data->StandardCharging;
}

int PowerUpsFeature::TotalCoolingSeconds() const {
    // This flag goes before IsNitro. With the default values, the cooldown lasts 2 seconds if it
    // is set, otherwise 10 with nitro and 20 without.
    if (_data->ActivateNitroReadyCooldown) return _data->NitroReadyCooling;
    return _data->IsNitro ? _data->NitroCooling : _data->StandardCooling;
}

void PowerUpsFeature::UpdateDaubProgress() {
    // Daubs made while a power-up is ready, in use or cooling down don't count towards the next
    // one.
    if (!_data || _data->State != PowerUpState::Charging) return;
    // Has to come before the check for None, so that a queue holding nothing but useless power-ups
    // counts as empty.
    SkipBoughtEffects();
    // Counted even if no power-up is left. If one arrives later, charging goes on from this count:
    // after 1 daub, 2 more are needed at the default of 3.
    ++_data->CurrentChargingDaubs;
    if (CurrentPowerUp() == PowerUpType::None) {
        _data->State = PowerUpState::NoPowerUps;
        return OnPowerUpZeroChanged.Raise(*_data, true);
    }
    BecomeReadyWhenCharged();
    OnChargingProgressChanged.Raise(*_data);
}

// Removes power-ups that would have no use in this round, because the player already has the same effect: double payout
// from the shop before the round, or double XP from a booster. The power-ups stay in the inventory.
void PowerUpsFeature::SkipBoughtEffects() {
    const auto leave = [this](PowerUpType type, bool isDoubled) {
        if (isDoubled) std::erase(_data->PowerUpIds, type);
    };
    leave(PowerUpType::DoublePayout, GetFeature<PregameShopFeature>()->HasBought(BonusEffectType::doublePayout));
    leave(PowerUpType::DoubleXp, GetFeature<TimedBoosterFeature>()->GameSummery().TryGetByName("DoubleXp") != nullptr);
}

void PowerUpsFeature::BecomeReadyWhenCharged() {
    // With the default values, 2 daubs are too few without nitro, but enough with it.
    if (_data->CurrentChargingDaubs < TotalChargingDaubs()) return;
    _data->State = PowerUpState::Ready;
    GetSoundService()->LoadAndPlaySound("sfx_Dashboard_PU_ready");
}

void PowerUpsFeature::SetNitro(bool isNitro) {
    if (!_data) return;
    _data->IsNitro = isNitro;
    OnNitroValueChanged.Raise(isNitro);
    // With nitro, a power-up needs fewer daubs, so the daubs counted so far may already be enough.
    if (_data->State != PowerUpState::Charging || CurrentPowerUp() == PowerUpType::None) return;
    BecomeReadyWhenCharged();
    if (_data->State == PowerUpState::Ready) OnChargingProgressChanged.Raise(*_data);
}

// Neither method changes the charge, so a cancelled use needs no new daubs. Both need the data
// from CreateData.
void PowerUpsFeature::Use() { _data->State = PowerUpState::Using; }
void PowerUpsFeature::StopUsing() { _data->State = PowerUpState::Ready; }

void PowerUpsFeature::StartCooling() {
    _data->State = PowerUpState::Cooldown;
    _data->CurrentCoolingSeconds = 0;
    OnCooldownProgressChanged.Raise(*_data);
    // Keep this round's data: when the timer ends, the next round may have started with power-ups of its own.
    GetTimerService()->StartTimer(TotalCoolingSeconds(), InAnyCase([this, data = _data] { FinishCooling(*data); }),
        false, InAnyCase([this, data = _data](double left) {
            data->CurrentCoolingSeconds = static_cast<float>(left);
            if (data == _data) OnCooldownProgressChanged.Raise(*data);
        }),
        TimeMode::RealTime);
}

void PowerUpsFeature::FinishCooling(PowerUpsData& data) {
    // The timer belongs to an earlier round, whose end of cooldown must not reset the current one.
    if (&data != _data.get()) return;
    const auto room = GetFeature<RoomFeature>();
    // Play the sound only during the round. Later, it would be heard during the ride or in the lobby.
    if (room->IsActiveRoom() && room->CurrentGameSubState() != GameSubState::RoundOver)
        GetSoundService()->LoadAndPlaySound("sfx_Dashboard_PU_cooldownEnded");
    // Has to come before the flag is cleared below, because TotalCoolingSeconds depends on it.
    data.CurrentCoolingSeconds = static_cast<float>(TotalCoolingSeconds());
    data.CurrentChargingDaubs = 0;
    data.ActivateNitroReadyCooldown = false;
    data.State = PowerUpState::Charging;
    OnChargingProgressChanged.Raise(data);
}

void PowerUpsFeature::OnPowerUpAddInGame(const pellavo::PowerupAddInGame& push) {
    AddPowerUps(_data->PowerUpIds, push.powerups());
    ChargeAgain();
}

// Starts charging again if the player had run out of power-ups.
void PowerUpsFeature::ChargeAgain() {
    if (_data->State != PowerUpState::NoPowerUps || CurrentPowerUp() == PowerUpType::None) return;
    _data->State = PowerUpState::Charging;
    OnPowerUpZeroChanged.Raise(*_data, false);
}

// Takes the power-up out of the list and the stock before the answer is known, so the next call
// already sees the following one.
std::function<void(int errorCode)> PowerUpsFeature::TakePowerUp() {
    const PowerUpType type = CurrentPowerUp();
    // Nothing was taken, so there is nothing to give back, and the caller needs no special case.
    if (type == PowerUpType::None) return [](int) {};
    const auto stock = GetFeature<PowerUpItemFeature>();
    stock->Use(PowerUpTypeUtils::ToId(type));
    if (_data->FailedPowerUpIds.empty()) _data->PowerUpIds.pop_front();
    else _data->FailedPowerUpIds.pop_back();
    return [this, type, stock, data = _data](int errorCode) {
        stock->GiveBack(PowerUpTypeUtils::ToId(type));
        GetFeature<TradeFeature>()->OnAnswered.Raise(errorCode);
        // Goes to the round that the power-up was taken from. It has to come before ChargeAgain,
        // which does nothing while no power-up is left.
        data->FailedPowerUpIds.push_back(type);
        if (data != _data) return;
        ChargeAgain();
        OnPowerUpReturned.Raise(type);
    };
}

}  // namespace Engine
