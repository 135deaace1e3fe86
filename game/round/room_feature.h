// The player's stay in a room: joins it, follows what the server tells of it, leaves it.
//
// Everything else in the round reads Data() and listens here.
//
// This folder holds the rules and knows no picture; practice/rooms/ is the other side, with rules of its own, so that
// each checks the other. Positions name places on a card, whatever shows there after a shuffle. Only messages name
// squares by where they were dealt: CardData::CurrentPosition and OriginPosition lead from one to the other.
//
// assets/rooms/RoomId_7.json opens room 7. The server reads there when the first ball comes.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/core/timer_service.h"
#include "game/round/room_data.h"

namespace Foundation {
class LoadingScreenController;
}  // namespace Foundation

namespace pellavo {
class InstanceAboutToClose;
}  // namespace pellavo

namespace Engine {

class RoomFeature final : public BaseFeature {
public:
    RoomFeature();
    ~RoomFeature() override;

    stage::Event<RoomData&> OnJoinRoomCompleted;
    stage::Event<RoomData&> OnRoomLeft;
    // What the server told has been applied. A round that begins while cards are bought is announced after their
    // answer.
    stage::Event<RoomData&> OnChangeStateCompleted;
    stage::Event<RoomData&> OnChangeBingoCompleted;
    stage::Event<RoomData&> OnChangeInfoCompleted;
    stage::Event<RoomData&> OnInterMissionTimerChanged;
    stage::Event<RoomData&> OnInterMissionTimerEnded;
    stage::Event<RoomData&> OnInitialDelayFinished;
    stage::Event<Engine::InstanceClosingState> OnInstanceClosingStateChange;

    stage::Event<RoomSubState> OnRoomStateChanged;
    stage::Event<RoomSubState> OnRoomStateInitialized;
    stage::Event<GameSubState> OnGameSubStateChanged;
    stage::Event<> OnRoundSkipped;

    // Nothing before the first join. It stays after the room was left.
    const std::shared_ptr<RoomData>& Data() const { return _data; }
    bool IsActiveRoom() const { return _isActiveRoom; }
    Engine::InstanceClosingState InstanceClosingState() const { return _instanceClosingState; }

    // `friendsInstance`: where a friend plays, to join him there.
    void JoinRoom(int roomId, ResultCallback onComplete = {}, const std::optional<std::string>& friendsInstance = {});
    // For whoever is led on from the lobby: JoinRoom(7, PassThroughLobby()). What waits for a break would open there,
    // and go at once. It opens where he stays.
    ResultCallback PassThroughLobby() const;
    // Leaves another room first.
    void ForceJoinRoom(int roomId, ResultCallback onComplete = {});
    // For screens behind which a round may have begun: `go` leads to another room, and he is asked before he leaves it.
    void AskBeforeLeavingFor(int roomId, std::function<void()> go);
    // His cards for this round would be lost. `go` runs if he wants that.
    void AskToLeave(std::function<void()> go) const;
    // With a callback, the caller decides where the player goes next.
    void LeaveRoom(ResultCallback onComplete = {});
    // The server closes the instance: the player comes back into the same room.
    void LeaveInstance();
    bool IsLeavingRoom() const { return _isLeavingRoom; }

    // The clocks between rounds, and between a round's start and its first ball.
    bool IsIntermissionClientTime() const { return _data && _data->IntermissionTimer >= 0; }
    bool ShouldBeInitialDelayNow() const { return MiliSecondToInitialDelayEnd() > 0; }
    int MiliSecondToInitialDelayEnd() const;

    RoomSubState CurrentRoomSubState() const { return _roomSubState; }
    void ChangeRoomState(RoomSubState state);
    void RoomStateInitialized(RoomSubState state) { OnRoomStateInitialized.Raise(state); }
    GameSubState CurrentGameSubState() const { return _gameSubState; }
    void ChangeSubState(GameSubState state);
    void SkipRound() { OnRoundSkipped.Raise(); }

    // What the server says. Tests say it themselves.
    void OnJoinedRoom(const RoomData::Joined& joined);
    void OnInstanceStateChanged(const ApiResponse<pellavo::InstanceStateChange>& push);
    void OnInstanceInfoChange(const ApiResponse<pellavo::InstanceInfoChange>& push);
    void OnInstanceBingoChange(const ApiResponse<pellavo::InstanceBingoChange>& push);
    void OnInstanceAboutToClose(const ApiResponse<pellavo::InstanceAboutToClose>& push);

private:
    using RoomInfo = std::shared_ptr<const pellavo::RoomInfoResponse_RoomData>;
    struct Joining;
    struct NextRoom {
        int RoomId;
        ResultCallback OnComplete;
    };

    void Initialize() override;
    void OnDispose() override;

    void RefreshRoomInfo();
    // Without info when that fails.
    void GetRoomInfo(int roomId, std::function<void(const Result<>&, RoomInfo)> onComplete);
    void StartJoin(std::shared_ptr<Joining> joining, ResultCallback onComplete);
    void EndJoin(const std::shared_ptr<Joining>& joining, const Result<>& result, const ResultCallback& onComplete);
    void CompleteJoin(const Joining& joining);
    void EnterRoom();
    // What the server tells of it, to be applied now or later.
    stage::Subscriptions ListenToInstance(const std::function<void(std::function<void()> apply)>& onPush);
    void SendLeaveRequest();
    void OnLeftRoom(const Result<>& answer);
    void ComeBack(int roomId);
    void LeadAway(const std::shared_ptr<RoomData>& left);

    void RunInterMissionTimer(int seconds);
    void StopInterMissionTimer();
    void EndInterMission(double end);
    void StartInitialDelay();
    void StopInitialDelay();

    std::shared_ptr<RoomData> _data;
    bool _isActiveRoom = false;
    Engine::InstanceClosingState _instanceClosingState = Engine::InstanceClosingState::Idle;
    RoomSubState _roomSubState = RoomSubState::PurchaseCards;
    GameSubState _gameSubState = GameSubState::Default;

    std::shared_ptr<Joining> _joining;
    // Of this player, until his level changes.
    std::map<int, RoomInfo> _roomInfos;
    // From the join until the room is left.
    stage::Subscriptions _pushes;

    bool _isLeavingRoom = false;
    // Until the server has let him go.
    std::shared_ptr<LoadingScreenController> _leaving;
    std::vector<ResultCallback> _onLeftRoom;
    // To be joined as soon as this one is left.
    std::optional<NextRoom> _nextRoom;
    stage::Subscription _stateReached;

    // While cards are bought, a round has begun and nobody was told, or the player wants to leave.
    bool _hasStateToAnnounce = false, _leavesAfterPurchase = false;

    TimerPtr _interMissionTimer, _initialDelayTimer;
};

}  // namespace Engine
