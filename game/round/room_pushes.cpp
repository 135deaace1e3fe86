// The part of RoomFeature that handles the server's messages about the current room, and the two countdowns that these
// messages start.
#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "game/round/balls_line_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "protocol/cmdDataInstanceAboutToClose.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceInfoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// Call this for failed pushes only, because the text "Success = False" is fixed.
template <class T>
void LogFailure(const char* message, const ApiResponse<T>& push) {
    Debugger::LogError(message,
        "Response = " + LogText(push.Data()) + ", Success = False ErrorCode = " + std::to_string(push.ErrorCode()));
}

}  // namespace

// Both countdowns belong to the previous state, so they are stopped before the push is applied.
// The countdown for the new state starts after BallsLineFeature has handled the push.
void RoomFeature::OnInstanceStateChanged(const ApiResponse<pellavo::InstanceStateChange>& push) {
    Debugger::Log("[Feature][Room] InstanceStateChange " + LogText(push.Data()));
    if (push.Failed()) return LogFailure("[Feature][Room] InstanceStateChange Room fail", push);
    StopInterMissionTimer();
    StopInitialDelay();
    _data->Visit(push.Data());
    const bool isGame = _data->ServerRoomState == ServerRoomState::Game;
    // Must be set before StartInitialDelay, which measures the remaining delay from StartedAt.
    if (isGame) _data->StartedAt = stage::Get<stage::Clock>().RealTime();
    GetFeature<BallsLineFeature>()->OnInstanceStateChanged(push.Data(), *_data);
    if (isGame) StartInitialDelay();
    else if (_data->ServerRoomState == ServerRoomState::InterMission)
        RunInterMissionTimer(_data->TotalInterMissionTime);

    // A game that starts during a purchase is announced later by OnCardPurchased, once the cards
    // are dealt with. Other states are announced at once.
    if (isGame && GetFeature<CardPurchaseFeature>()->IsPurchasingCards()) _hasStateToAnnounce = true;
    else OnChangeStateCompleted.Raise(*_data);
}

void RoomFeature::OnInstanceInfoChange(const ApiResponse<pellavo::InstanceInfoChange>& push) {
    if (push.Failed()) return LogFailure("[Feature][Room] InstanceInfoChange response fail", push);
    _data->Visit(push.Data());
    OnChangeInfoCompleted.Raise(*_data);
}

void RoomFeature::OnInstanceBingoChange(const ApiResponse<pellavo::InstanceBingoChange>& push) {
    if (push.Failed()) return LogFailure("[Feature][Room] InstanceBingoChange response failed", push);
    Debugger::Log("[Feature][Room] InstanceBingoChange " + LogText(push.Data()));
    _data->Visit(push.Data());
    OnChangeBingoCompleted.Raise(*_data);
}

// A failed push makes the player leave the room. A successful one just records the closing state
// and tells the listeners.
void RoomFeature::OnInstanceAboutToClose(const ApiResponse<pellavo::InstanceAboutToClose>& push) {
    Debugger::Log("[Feature][Room] InstanceAboutToClose, Response = " + push.ToString());
    if (push.Failed()) {
        Debugger::LogError("[Feature][Room] InstanceAboutToClose fail", "Response = " + push.ToString());
        return LeaveRoom();
    }
    _instanceClosingState = Engine::InstanceClosingState::InstanceAboutToClose;
    OnInstanceClosingStateChange.Raise(_instanceClosingState);
}

// Shows the full time at once, then counts down each second. The end is fixed here as a clock
// time: 30 seconds started at 1000 give 1030, and EndInterMission stores 1030 as StartedAt even if
// it runs at 1100.
void RoomFeature::RunInterMissionTimer(int seconds) {
    StopInterMissionTimer();
    _data->IntermissionTimer = seconds;
    const double end = stage::Get<stage::Clock>().RealTime() + seconds;
    OnInterMissionTimerChanged.Raise(*_data);
    // Ignore the last tick: EndInterMission handles the end.
    const auto timer = GetTimerService()->StartPerSecondTimer(seconds,
        WhileAlive([this, end] { EndInterMission(end); }), WhileAlive([this](double left) {
            if (left <= 0) return;
            // The cast drops the fraction, so 4.9 seconds left are shown as 4.
            _data->IntermissionTimer = static_cast<int>(left);
            OnInterMissionTimerChanged.Raise(*_data);
        }),
        false, TimeMode::RealTime);
    // Checked after the start call. EndInterMission clears this field, and a plain assignment
    // would undo that if it had already run.
    if (IsIntermissionClientTime()) _interMissionTimer = timer;
}

// `end` is when the intermission ended and the round started. This function may run later, for example after the
// application was suspended.
void RoomFeature::EndInterMission(double end) {
    _interMissionTimer.reset();
    _data->IntermissionTimer = RoomData::NoIntermissionTime;
    _data->StartedAt = end;
    OnInterMissionTimerEnded.Raise(*_data);
}

// May be called without a room, hence the check. The field is emptied before the timer service
// gets the old timer.
void RoomFeature::StopInterMissionTimer() {
    if (_data) _data->IntermissionTimer = RoomData::NoIntermissionTime;
    GetTimerService()->StopTimer(std::exchange(_interMissionTimer, nullptr));
}

// With a delay of 3000 ms and a start 1.2 seconds ago, 1800 is left. The result is negative once
// the delay is over: 4 seconds after the start it is -1000.
int RoomFeature::MiliSecondToInitialDelayEnd() const {
    const double passed = (stage::Get<stage::Clock>().RealTime() - _data->StartedAt) * 1000;
    return stage::ToInteger<int>(static_cast<double>(_data->InitialDelayInMs) - passed);
}

// If the delay is already over, OnInitialDelayFinished is raised inside this call, without a
// timer. Anything its listeners read must therefore be set before the call.
void RoomFeature::StartInitialDelay() {
    StopInitialDelay();
    const auto finish = [this] {
        _initialDelayTimer.reset();
        OnInitialDelayFinished.Raise(*_data);
    };
    const int left = MiliSecondToInitialDelayEnd();
    if (left <= 0) return finish();
    _initialDelayTimer = GetTimerService()->StartTimerMs(left, WhileAlive(finish), TimeMode::RealTime);
}

void RoomFeature::StopInitialDelay() { GetTimerService()->StopTimer(std::exchange(_initialDelayTimer, nullptr)); }

}  // namespace Engine
