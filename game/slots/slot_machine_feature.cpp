/*
 * Fetches the slot machines, decides whether the player may spin, and passes spins to the trade
 * feature. A fetch ends in Configured, in Disabled, or back in NotInitialized, which lets a later
 * call ask again. Spins are possible only in Configured.
 */
#include "game/slots/slot_machine_feature.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "game/slots/pay_table_popup.h"
#include "protocol/cmdDataPregameSlotsFetch.pb.h"
#include "protocol/cmdDataSlotMachineSpin.pb.h"

namespace Engine {

void SlotMachineFeature::Initialize() {
    Keep(GetFeature<RoomFeature>()->OnRoomLeft.Subscribe([this](const RoomData&) { HasChosenPage = false; }));
}

void SlotMachineFeature::FetchSlotsData(const ResultCallback& onComplete) {
    if (_state == FeatureState::NotInitialized) {
        // Set before sending, so that a second call during the wait sends no further request.
        _state = FeatureState::AwaitingResponse;
        GetSocketService()->Emit<pellavo::PregameSlotsFetchResponse>(
            pellavo::PregameSlotsFetchRequest(), WhileAlive([this](const auto& answer) {
                // The state is stored before the event, so that listeners already see the new one.
                _state = ReadAnswer(answer);
                OnFetchCompleted.Raise();
            }));
    }
    // This doesn't wait for the answer. Whoever needs the machine listens to OnFetchCompleted.
    if (onComplete) onComplete({});
}

SlotMachineFeature::FeatureState SlotMachineFeature::ReadAnswer(
    const Result<pellavo::PregameSlotsFetchResponse>& answer) {
    if (answer.Failed()) {
        Debugger::Log("[Feature][Slot] Fetch from server failed");
        return FeatureState::Disabled;
    }
    const auto& slots = answer.Data();
    // If the answer contains no slot machine, the player's level is still too low. The client requests the slot machine
    // again in the next room.
    if (!slots.has_slotmachinecoins() && !slots.has_slotmachinebingocredits()) return FeatureState::NotInitialized;
    _lockThresholdInMs = slots.lockthresholdinms();
    // Works on a copy, because SlotMachineData writes the player's choices into it.
    _data = std::make_shared<SlotMachineData>(std::make_shared<pellavo::PregameSlotsFetchResponse>(slots));
    // A wrong number of reels is only logged, since the machine works anyway.
    constexpr int Reels = 3;
    for (const auto* const machine : {&slots.slotmachinecoins(), &slots.slotmachinebingocredits()})
        if (machine->numreels() != Reels)
            Debugger::LogError("[Feature][Slot] incorrect reels count from server", machine->hri());
    // A machine absent from the answer reads as an empty message without bets, so a single machine
    // leads to Disabled. The data is set even then.
    return _data->IsComplete() ? FeatureState::Configured : FeatureState::Disabled;
}

bool SlotMachineFeature::DoesTimerForbidToSpin() const {
    const auto& room = GetFeature<RoomFeature>()->Data();
    // The threshold is in milliseconds and the timer in seconds. With a threshold of 5000, a spin
    // is allowed at 6 seconds and forbidden from 5 on.
    return room && room->ServerRoomState == ServerRoomState::InterMission &&
           _lockThresholdInMs >= room->IntermissionTimer * 1000;
}

bool SlotMachineFeature::IsAllowedToSpin(const Bet& bet, ItemType type) const {
    return _state == FeatureState::Configured && !DoesTimerForbidToSpin() &&
           GetFeature<TradeFeature>()->CanPay(type, bet.NewPrice);
}

void SlotMachineFeature::Spin(const Bet& bet, ItemType type, SpinCallback onComplete) {
    // In this case the callback runs before Spin returns.
    if (!IsAllowedToSpin(bet, type)) return onComplete(nullptr, nullptr);
    pellavo::SlotMachineSpinRequest request;
    request.set_slotmachine(_data->MachineOf(type).hri());
    request.set_betmultiplier(bet.Multiplier);
    GetFeature<TradeFeature>()->Claim<pellavo::SlotMachineSpinResponse>(
        request, stage::InAnyCase([onComplete = std::move(onComplete)](const auto& answer, const auto& prize) {
            // Without a prize the answer is withheld too, so callers need to test only the answer.
            onComplete(prize ? answer.SharedData() : nullptr, prize);
        }));
}

void SlotMachineFeature::ShowPayTablePopup() const {
    GetPopupService()->Show(Create<PayTablePopupController>(), PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.AllowedStates = {StateId::Room}});
}

}  // namespace Engine
