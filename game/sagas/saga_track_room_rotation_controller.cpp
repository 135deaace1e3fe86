/*
 * Fetches the track's room rotation from the server and keeps it up to date with one timer. A
 * successful answer stores both cycles, sets the track's current room, starts the timer if a
 * change is planned, and raises OnCycleUpdated; a failed one starts the timer for a retry. When
 * the timer runs out, the data counts as outdated. It is fetched again at once if the player is on
 * a saga, otherwise when Fetch is next called. Init must come first, since Fetch reads the track.
 */
#include "game/sagas/saga_track_room_rotation_controller.h"

#include <algorithm>

#include "framework/core/socket_service.h"
#include "framework/states/fsm.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataRoomRotationFetch.pb.h"

namespace Engine {

namespace {

// Seconds until a failed fetch is repeated, if the player is on a saga.
constexpr double RetryDelay = 10;

// Starts with one empty name, so that back() is valid from the first letter. "a,b" gives two
// names, and an empty text gives one empty name.
std::vector<std::string> Split(const std::string& names) {
    std::vector<std::string> all(1);
    for (const char letter : names) letter == ',' ? void(all.emplace_back()) : all.back().push_back(letter);
    return all;
}

SagaTrackRoomRotationController::CycleData ReadCycle(const pellavo::RoomRotationFetchResponse::Cycle& message) {
    SagaTrackRoomRotationController::CycleData cycle{.RoomId = message.roomid(),
        .ComplementaryTimedBoosters = {
            message.complementarytimedboosters().begin(), message.complementarytimedboosters().end()}};
    for (const auto& entry : message.asset().context()) {
        if (entry.key() == "Name") cycle.GameplayName = entry.value();
        if (entry.key() == "Icon") cycle.GameplayIcons = Split(entry.value());
    }
    return cycle;
}

}  // namespace

void SagaTrackRoomRotationController::OnInitialize(ResultCallback operationComplete) { operationComplete({}); }

void SagaTrackRoomRotationController::DisposeOwned() {
    if (_timer) _timer->StopTimer();
    BaseController::DisposeOwned();
}

void SagaTrackRoomRotationController::Init(GameContentSagaTrack& track) {
    _track = &track;
    Fetch();
}

void SagaTrackRoomRotationController::Fetch(ResultCallback onComplete) {
    pellavo::RoomRotationFetchRequest request;
    request.set_roomrotation(_track->RoomRotation);
    GetSocketService()->Emit<pellavo::RoomRotationFetchResponse>(
        request, WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Success()) Apply(answer.Data());
            else WaitFor(RetryDelay);
            // Runs after Apply, so on success the caller finds the new cycles. After a failure, it
            // finds the old ones.
            if (onComplete) onComplete(answer);
        }));
}

void SagaTrackRoomRotationController::Apply(const pellavo::RoomRotationFetchResponse& answer) {
    CurrentCycle = ReadCycle(answer.currentcycle());
    NextCycle = ReadCycle(answer.nextcycle());
    NextCycleAt = answer.nextcycleat();
    _isFetchNeeded = false;
    _track->SetCurrentRoom(CurrentCycle.RoomId);
    if (NextCycleAt >= 1) {
        // If the change is already past, the time left counts as 0, and the next fetch follows
        // after 0.1 seconds. With 5 seconds left, it follows after 5.1.
        const stage::Ticks left = GetService<ServerTimeService>()->TimeLeft(NextCycleAt);
        // Wait until a moment after the room changes, in case the server's clock is slightly behind.
        WaitFor(std::max(std::chrono::duration<double>(left).count(), 0.0) + 0.1);
    }
    OnCycleUpdated.Raise();
}

void SagaTrackRoomRotationController::WaitFor(double seconds) {
    // Stops the previous timer, so that a fetch in between doesn't leave two of them running.
    if (_timer) _timer->StopTimer();
    _timer = GetTimerService()->StartTimer(seconds, WhileAlive([this] { OnCycleOver(); }), TimeMode::RealTime);
}

void SagaTrackRoomRotationController::OnCycleOver() {
    _isFetchNeeded = true;
    const auto& state = Fsm()->CurrentState();
    const auto& room = GetFeature<RoomFeature>()->Data();
    if (state && (state->Is(StateId::Saga) || (state->Is(StateId::Room) && room && room->IsSaga))) Fetch();
}

void ShowGame(
    const std::vector<stage::Ref<stage::Object>>& icons, const SagaTrackRoomRotationController::CycleData& cycle) {
    for (const auto& icon : icons)
        icon->SetActive(std::ranges::find(cycle.GameplayIcons, icon->Name()) != cycle.GameplayIcons.end());
}

}  // namespace Engine
