// The player's stay in a room: joins the room, follows the server's messages about it, and leaves it.
//
// Everything else in a round reads Data() and subscribes to the events here.
//
// game/round/ holds the client's rules of a round, and game/room/ the screens that show it. The practice server has
// rules of its own in practice/rooms/, so that each side checks the other.
//
// A position is the number of a place on a bingo card. A shuffle moves squares to other positions, but messages still
// identify a square by the position where it was dealt. CardData::CurrentPosition and OriginPosition convert between
// the two.
//
// assets/rooms/RoomId_7.json configures room 7. The practice server reads the same file to know when the first ball is
// due.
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

// Functions that SagaFeature sets, for rooms that belong to sagas. They identify a saga's room by its collection.
struct SagaRooms {
    // Whether the server has sent the saga that the room belongs to. The player can't join rooms of other sagas.
    std::function<bool(int collectionId)> IsKnown;
    std::function<bool(int collectionId)> IsOver;
    // Takes the player back to the saga, after they have left the room.
    std::function<void(int collectionId)> ShowSaga;
};

class RoomFeature final : public BaseFeature {
public:
    RoomFeature();
    ~RoomFeature() override;

    stage::Event<RoomData&> OnJoinRoomCompleted;
    stage::Event<RoomData&> OnRoomLeft;
    // The next three events are raised after a message from the server has been applied to Data(). If a round starts
    // while cards are being bought, OnChangeStateCompleted waits until the purchase has been answered.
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

    // Raised when the server has given the player a seat. The join may still fail, because the room can't be loaded.
    // Passes the id of the server's instance of the room.
    stage::Event<const std::string&> OnSeated;
    // Raised before the screen of the joined room opens. Raised again if the screen has to wait, for example until
    // another transition has ended.
    stage::Event<const GameContentRoom&> OnEnteringRoom;
    // Raised by LeaveRoom, after the checks that may keep the player in the room.
    stage::Event<> OnLeavingRoom;
    // Raised by AskToLeave. The room's screen asks the player, and calls back if they agree.
    stage::Event<const std::function<void()>&> OnAskToLeave;

    // Null before the first join. It stays after the player has left the room.
    const std::shared_ptr<RoomData>& Data() const { return _data; }
    bool IsActiveRoom() const { return _isActiveRoom; }
    Engine::InstanceClosingState InstanceClosingState() const { return _instanceClosingState; }
    void SetSagaRooms(SagaRooms rooms) { _sagaRooms = std::move(rooms); }

    // `friendsInstance` is the room's instance where a friend plays, for a player who wants to join them there.
    void JoinRoom(int roomId, ResultCallback onComplete = {}, const std::optional<std::string>& friendsInstance = {});
    // Call this when the player only passes through the lobby on the way to a room, and give the returned callback to
    // JoinRoom: JoinRoom(7, PassThroughLobby()). Until the player has arrived, popups with `.WaitsWhileBusy` don't
    // open: in the lobby, they would close again immediately.
    ResultCallback PassThroughLobby() const;
    // Joins a room, leaving the current one first. If the player is already in this room, closes the popups that cover
    // it.
    void ForceJoinRoom(int roomId, ResultCallback onComplete = {});
    // Runs `go`, which leads to room `roomId`. If the player is playing in another room, asks them to confirm first.
    void AskBeforeLeavingFor(int roomId, const std::function<void()>& go);
    // Asks the player whether they really want to leave, because they would lose their cards for this round. Runs `go`
    // only if they agree.
    void AskToLeave(const std::function<void()>& go) { OnAskToLeave.Raise(go); }
    // Without a callback, the player is taken to the lobby or, from a saga's room, back to the saga. With a callback,
    // the caller decides where they go.
    void LeaveRoom(ResultCallback onComplete = {});
    // Registers a reason to stay: while `isBusy` returns true, LeaveRoom refuses, and calls `explain`.
    void StayWhile(std::function<bool()> isBusy, std::function<void()> explain);
    bool MustStay() const;
    // Leaves an instance that the server is closing, and brings the player back into the same room.
    void LeaveInstance();
    bool IsLeavingRoom() const { return _isLeavingRoom; }

    // There are two countdowns: one for the intermission between rounds, and one from the start of a round to its first
    // ball.
    bool IsIntermissionClientTime() const { return _data && _data->IntermissionTimer >= 0; }
    bool ShouldBeInitialDelayNow() const { return MiliSecondToInitialDelayEnd() > 0; }
    int MiliSecondToInitialDelayEnd() const;

    RoomSubState CurrentRoomSubState() const { return _roomSubState; }
    void ChangeRoomState(RoomSubState state);
    void RoomStateInitialized(RoomSubState state) { OnRoomStateInitialized.Raise(state); }
    GameSubState CurrentGameSubState() const { return _gameSubState; }
    void ChangeSubState(GameSubState state);
    void SkipRound() { OnRoundSkipped.Raise(); }

    // Handlers of the server's messages. Public so that tests can call them directly.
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

    // Returns false if the game must be updated before the player can enter the room.
    bool IsMinClientVersionValid(const GameContentRoom& room) const;
    void RefreshRoomInfo();
    // Calls back with a null RoomInfo if the request fails.
    void GetRoomInfo(int roomId, std::function<void(const Result<>&, RoomInfo)> onComplete);
    void StartJoin(std::shared_ptr<Joining> joining, ResultCallback onComplete);
    void EndJoin(const std::shared_ptr<Joining>& joining, const Result<>& result, const ResultCallback& onComplete);
    void CompleteJoin(const Joining& joining);
    void EnterRoom();
    // Subscribes to the server's messages about the instance. `onPush` receives a function that applies the message,
    // and calls it now or later.
    stage::Subscriptions ListenToInstance(const std::function<void(std::function<void()> apply)>& onPush);
    void SendLeaveRequest();
    void OnLeftRoom(const Result<>& answer);
    void RejoinRoom(int roomId);
    void LeaveRoomScreen(const std::shared_ptr<RoomData>& left);

    void RunInterMissionTimer(int seconds);
    void StopInterMissionTimer();
    void EndInterMission(double end);
    void StartInitialDelay();
    void StopInitialDelay();

    SagaRooms _sagaRooms;
    struct ReasonToStay {
        std::function<bool()> IsBusy;
        std::function<void()> Explain;
    };
    std::vector<ReasonToStay> _reasonsToStay;

    std::shared_ptr<RoomData> _data;
    bool _isActiveRoom = false;
    Engine::InstanceClosingState _instanceClosingState = Engine::InstanceClosingState::Idle;
    RoomSubState _roomSubState = RoomSubState::PurchaseCards;
    GameSubState _gameSubState = GameSubState::Default;

    std::shared_ptr<Joining> _joining;
    // Prices and rewards, by room id. They depend on the player's level and tier, so the map is cleared when one of
    // these changes.
    std::map<int, RoomInfo> _roomInfos;
    // Subscriptions to messages about the instance, from joining the room until leaving it.
    stage::Subscriptions _pushes;

    bool _isLeavingRoom = false;
    // The loading screen that is shown until the server has confirmed that the player has left.
    std::shared_ptr<LoadingScreenController> _leaving;
    std::vector<ResultCallback> _onLeftRoom;
    // The room to join as soon as the player has left the current one.
    std::optional<NextRoom> _nextRoom;
    stage::Subscription _stateReached;

    // What to do once a purchase of cards has been answered: raise OnChangeStateCompleted, because a round has started,
    // or leave the room, because the player wants to.
    bool _hasStateToAnnounce = false, _leavesAfterPurchase = false;

    TimerPtr _interMissionTimer, _initialDelayTimer;
};

}  // namespace Engine
