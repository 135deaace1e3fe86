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
        _state = FeatureState::AwaitingResponse;
        GetSocketService()->Emit<pellavo::PregameSlotsFetchResponse>(
            pellavo::PregameSlotsFetchRequest(), WhileAlive([this](const auto& answer) {
                if (answer.Success()) {
                    _lockThresholdInMs = answer.Data().lockthresholdinms();
                    _data = std::make_shared<SlotMachineData>(
                        std::make_shared<pellavo::PregameSlotsFetchResponse>(answer.Data()));
                } else {
                    Debugger::Log("[Feature][Slot] Fetch from server failed");
                }
                _state = _data && _data->IsComplete() ? FeatureState::Configured : FeatureState::Disabled;
                OnFetchCompleted.Raise();
            }));
    }
    if (onComplete) onComplete({});
}

bool SlotMachineFeature::DoesTimerForbidToSpin() const {
    const auto& room = GetFeature<RoomFeature>()->Data();
    return room && room->ServerRoomState == ServerRoomState::InterMission &&
           _lockThresholdInMs >= room->IntermissionTimer * 1000;
}

bool SlotMachineFeature::IsAllowedToSpin(const Bet& bet, ItemType type) const {
    return _state == FeatureState::Configured && !DoesTimerForbidToSpin() &&
           GetFeature<TradeFeature>()->CanPay(type, bet.NewPrice);
}

void SlotMachineFeature::Spin(const Bet& bet, ItemType type, SpinCallback onComplete) {
    if (!IsAllowedToSpin(bet, type)) return onComplete(nullptr, nullptr);
    pellavo::SlotMachineSpinRequest request;
    request.set_slotmachine(_data->MachineOf(type).hri());
    request.set_betmultiplier(bet.Multiplier);
    GetFeature<TradeFeature>()->Claim<pellavo::SlotMachineSpinResponse>(
        request, [onComplete = std::move(onComplete)](const auto& answer, const auto& prize) {
            onComplete(prize ? answer.SharedData() : nullptr, prize);
        });
}

void SlotMachineFeature::ShowPayTablePopup() const {
    GetPopupService()->Show(Create<PayTablePopupController>(), PopupDisplayMode::OnTopShowPrevious, {},
                            PopupOptions{.AllowedStates = {StateId::Room}});
}

}  // namespace Engine
