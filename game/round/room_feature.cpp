/*
 * Takes the player into and out of rooms. A join checks the room locally, gathers its settings,
 * its prices and a seat on the server, then creates `_data`, replays the messages held back so far
 * and moves the state machine to the purchase of cards. Leaving runs through SendLeaveRequest to
 * OnLeftRoom, which undoes the join and then chooses between another room, the same room on a new
 * instance, and the screen outside. `_joining`, `_isActiveRoom` and `_isLeavingRoom` keep these
 * paths from overlapping. Entering, leaving and rejoining share `_stateReached` for their waits,
 * so they can have only one wait at a time.
 */
#include "game/round/room_feature.h"

#include "content/gcMain.pb.h"
#include "framework/assets/asset_bundles_service.h"
#include "framework/core/action_service.h"
#include "framework/core/client.h"
#include "framework/core/operations_queue.h"
#include "framework/logs/debugger.h"
#include "framework/net/client_version.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/join_refusal.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_leader_board_feature.h"
#include "game/round/shadow_tier_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/state_ids.h"
#include "game/session/update_required_popup.h"
#include "protocol/cmdDataInstanceAboutToClose.pb.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/cmdDataInstanceInfoChange.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataLeaveRoom.pb.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_clip.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// In the last seconds before a round, players who have cards for it can't leave the room.
constexpr int PreventExitRoomBeforeRoundTime = 2;

void Refuse(const ResultCallback& onComplete, std::string reason = {}, int errorCode = 0) {
    if (onComplete) onComplete(Result<>::Failure(std::move(reason), errorCode));
}

// Names the room explicitly. By default, analytics would report the player's previous room until the new one is joined.
BingoAnalyticsService::Fields FieldsOfRoom(int roomId, const std::string& instanceId = {}) {
    return {{"room_id", roomId}, {"instance_id", instanceId}};
}

// Leaves a room that the player has joined but that can't be shown. If they stayed in it, they couldn't join another
// one.
void GiveUpSeat(ISocketService& socket, std::function<void()> onComplete) {
    // The answer isn't looked at, so `onComplete` also follows a refused request.
    socket.Emit<pellavo::LeaveRoomResponse>(pellavo::LeaveRoomRequest(),
        stage::InAnyCase([onComplete = std::move(onComplete)](const auto&) { onComplete(); }));
}

}  // namespace

// One attempt to join a room.
struct RoomFeature::Joining {
    int RoomId;
    std::string FriendsInstance;
    std::shared_ptr<const RoomIdConfigNew> Config;
    RoomInfo Info;
    ApiResponse<pellavo::JoinRoomResponse> Answer;
    // Set as soon as the server accepts the join. If the attempt as a whole fails after all,
    // EndJoin uses it to decide whether the seat must be given up.
    bool HasSeat = false;
    // Messages about the instance that arrive during the attempt. They are applied once the room's data exists.
    stage::Subscriptions Pushes;
    std::vector<std::function<void()>> HeldBack;
};

RoomFeature::RoomFeature() = default;
RoomFeature::~RoomFeature() = default;

void RoomFeature::Initialize() {
    // A new level only empties the cache, so the next GetRoomInfo asks the server again. A new
    // level tier also replaces the prices of the room that the player is in.
    Keep(GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this](int) { _roomInfos.clear(); }));
    Keep(GetFeature<LevelTierFeature>()->OnLevelTierChanged.Subscribe(
        [this](const LevelTierModel&, const LevelTierModel*) { RefreshRoomInfo(); }));
    // Both flags stand for work that waited for the answer to a purchase. Each is cleared before
    // its work starts, because SendLeaveRequest sets `_leavesAfterPurchase` itself. A waiting
    // departure comes first and skips the announcement; OnLeftRoom then drops it.
    Keep(GetFeature<CardPurchaseFeature>()->OnAnswered.Subscribe([this] {
        if (std::exchange(_leavesAfterPurchase, false)) return SendLeaveRequest();
        if (std::exchange(_hasStateToAnnounce, false)) OnChangeStateCompleted.Raise(*_data);
    }));
    const auto actions = GetService<IActionService>();
    for (const BingoActions action : {BingoActions::JoinRoom, BingoActions::GoToRoom})
        actions->BindAction(
            action, [this](int roomId, ResultCallback done) { ForceJoinRoom(roomId, std::move(done)); });
    // Reports success at once, even if LeaveRoom refuses. Handing `done` to LeaveRoom would change
    // where the player ends up: OnLeftRoom normally leaves the choice of the next screen to its
    // callbacks if there are any.
    actions->BindAction(BingoActions::LeaveRoom, [this](const ResultCallback& done) {
        LeaveRoom();
        done({});
    });
}

void RoomFeature::OnDispose() {
    StopInterMissionTimer();
    StopInitialDelay();
}

// Fetches prices and rewards again: they depend on the player's tier, which has changed.
void RoomFeature::RefreshRoomInfo() {
    _roomInfos.clear();
    if (!_data) return;
    // The answer is written to the room it was requested for, even if the player has moved to
    // another one by then. If the request fails, the old prices stay in use.
    GetRoomInfo(_data->RoomId, InAnyCase([data = _data](const Result<>& result, RoomInfo info) {
        if (info) data->ServerRoomData = std::move(info);
        else
            Debugger::LogError(
                "[Feature][Room] An error occured while trying to update room info: " + result.ToString());
    }));
}

void RoomFeature::GetRoomInfo(int roomId, std::function<void(const Result<>&, RoomInfo)> onComplete) {
    // With a cached entry, `onComplete` runs before this function returns, so callers must be
    // ready for that.
    if (const auto known = _roomInfos.find(roomId); known != _roomInfos.end()) return onComplete({}, known->second);
    pellavo::RoomInfoRequest request;
    request.add_roomids(roomId);
    GetSocketService()->Emit<pellavo::RoomInfoResponse>(
        request, InAnyCase([this, roomId, onComplete = std::move(onComplete)](const auto& answer) {
            const auto& rooms = answer.Data().roomdata();
            const auto entry = rooms.find(std::to_string(roomId));
            // The answer maps rooms by their id as text, so room 7 is under "7". The stored
            // RoomInfo points at that entry but shares ownership of the whole answer, which keeps
            // the entry valid for as long as anyone holds it. Failures aren't cached, so the next
            // call asks again.
            if (answer.Success() && entry != rooms.end())
                return onComplete(answer, _roomInfos[roomId] = RoomInfo(answer.SharedData(), &entry->second));
            Debugger::LogError("[JoinRoom] GetRoomInfo: response failed");
            // Keeps the server's own error if there is one. An answer that succeeded but lacks the
            // room counts as a failure too.
            onComplete(answer.Failed() ? Result<>(answer)
                                       : Result<>::Failure("The server's answer lacks room " + std::to_string(roomId)),
                nullptr);
        }));
}

// Never leaves the current room by itself; ForceJoinRoom does that first. The checks of the room
// come before the check for an active room, so a client that is too old gets the update popup even
// while the player is in another room. Each refusal reaches `onComplete` before this function
// returns.
void RoomFeature::JoinRoom(int roomId, ResultCallback onComplete, const std::optional<std::string>& friendsInstance) {
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    if (!room) {
        Debugger::LogError("[Feature][Room] can't find rooom in ameContentModel.Rooms", std::to_string(roomId));
        return Refuse(onComplete);
    }
    if (room->IsSagaRoom && !_sagaRooms.IsKnown(room->CollectionId)) {
        Debugger::LogError("[Feature][Room] can't join saga room when CurrentTrack is null", std::to_string(roomId));
        return Refuse(onComplete);
    }
    if (!IsMinClientVersionValid(*room)) {
        GetPopupService()->Show(Create<UpdateRequiredPopupController>(), PopupDisplayMode::OnTopShowPrevious);
        Debugger::LogError("[Feature][Room] Failed to join room, Application need update",
            "Client version: " + std::to_string(ClientVersionUtils::VersionCode()) +
                "  RoomID: " + std::to_string(roomId));
        return Refuse(onComplete, "Failed to join room, Application need update");
    }
    if (_isActiveRoom) return Refuse(onComplete, "already in room", AlreadyInRoom);
    // `_joining` stays set until a failed attempt has also given up its seat, so a new attempt
    // can't overtake that request.
    if (_joining) return Refuse(onComplete, "Someone tries to join to room very quickly", AlreadyInRoom);

    GetService<BingoAnalyticsService>()->Emit(EventName::join_room, EventCategory::intent, FieldsOfRoom(roomId));
    if (!GetAssetBundlesService()->AssetExists("RoomId_" + std::to_string(roomId))) {
        GetService<BingoAnalyticsService>()->Emit(EventName::join_room, EventCategory::failed, FieldsOfRoom(roomId));
        Refuse(onComplete, "Room Under Construction");
        // A player who follows a friend gets no alert here; the caller still learns the reason
        // through `onComplete`.
        if (!friendsInstance)
            GetService<ISystemAlertsService>()->ShowAlertMessage("Coming soon...", "Room Under Construction", "Ok");
        return;
    }
    StartJoin(std::make_shared<Joining>(Joining{.RoomId = roomId, .FriendsInstance = friendsInstance.value_or("")}),
        std::move(onComplete));
}

bool RoomFeature::IsMinClientVersionValid(const GameContentRoom& room) const {
    if (GetService<DeviceService>()->CurrentPlatform() == PlatformType::WebGL) return true;
    const std::optional<int> last = stage::ReadNumber(room.MinClientVersions.upgrade());
    // The content names the last version that is too old, so the comparison is strict: with 120,
    // version 120 is refused and 121 may enter. If the text holds no readable number, every
    // version may enter.
    return !last || ClientVersionUtils::VersionCode() > *last;
}

void RoomFeature::StartJoin(std::shared_ptr<Joining> joining, ResultCallback onComplete) {
    _joining = joining;
    // Listen before the request is sent; otherwise changes that arrive between the server's
    // acceptance and the creation of `_data` would be lost. The callback holds a weak pointer
    // because the attempt owns these subscriptions: a shared one would make the attempt own
    // itself.
    joining->Pushes = ListenToInstance([held = std::weak_ptr(joining)](std::function<void()> apply) {
        if (const auto joining = held.lock()) joining->HeldBack.push_back(std::move(apply));
    });

    const auto loadConfig = [this, joining](const ResultCallback& done) {
        GetAssetBundlesService()->LoadAsset<RoomIdConfigNew>(
            "RoomId_" + std::to_string(joining->RoomId), stage::InAnyCase([joining, done](const auto& config) {
                joining->Config = config.SharedData();
                done(config);
            }));
    };
    const auto getInfo = [this, joining](const ResultCallback& done) {
        GetRoomInfo(joining->RoomId, [joining, done](const Result<>& result, RoomInfo info) {
            joining->Info = std::move(info);
            done(result);
        });
    };
    const auto send = [this, joining](const ResultCallback& done) {
        pellavo::JoinRoomRequest request;
        request.set_roomid(joining->RoomId);
        request.set_instanceid(joining->FriendsInstance);
        GetSocketService()->Emit<pellavo::JoinRoomResponse>(
            request, InAnyCase([this, joining, done](const auto& answer) {
                // Store the answer and the seat before calling `done`, since that call may end the
                // attempt, and EndJoin reads both. The answer is kept on failure as well, because
                // EndJoin takes the instance id for analytics from it.
                joining->Answer = answer;
                joining->HasSeat = answer.Success();
                // Raised before `_data` describes this room, and while the attempt can still fail.
                if (answer.Success()) OnSeated.Raise(answer.Data().instance_id());
                else Debugger::LogError("[JoinRoom] JoinRoom: response failed");
                done(answer);
            }));
    };
    OperationsQueue::Do(loadConfig)
        .And(getInfo)
        .And(send)
        .EnableLogs()
        .Finally(InAnyCase([this, joining, onComplete = std::move(onComplete)](
                               const Result<>& result) { EndJoin(joining, result, onComplete); }))
        .Run("Join room");
}

void RoomFeature::EndJoin(
    const std::shared_ptr<Joining>& joining, const Result<>& result, const ResultCallback& onComplete) {
    // Stop holding messages back before OnJoinedRoom registers the listeners that apply them
    // directly. Otherwise a new message would both be applied and be added to the list that
    // CompleteJoin replays.
    joining->Pushes.End();
    GetService<BingoAnalyticsService>()->Emit(EventName::join_room,
        result.Success() ? EventCategory::completed : EventCategory::failed,
        FieldsOfRoom(joining->RoomId, joining->Answer.Data().instance_id()));
    if (result.Success()) CompleteJoin(*joining);
    else GetService<ISystemAlertsService>()->ShowAlertMessage(std::nullopt);
    // `_joining` is cleared before the callback runs, so the callback may start another join.
    // `self` keeps this feature alive while GiveUpSeat waits for its answer.
    const auto finish = [this, self = shared_from_this(), joining, onComplete, result] {
        if (_joining == joining) _joining.reset();
        if (onComplete) onComplete(result);
    };
    // Only a failed attempt that got a seat has to leave first; its callback then waits for the
    // server. In the other cases the callback runs right away, after CompleteJoin if the join
    // succeeded.
    result.Failed() && joining->HasSeat ? GiveUpSeat(*GetSocketService(), finish) : finish();
}

void RoomFeature::CompleteJoin(const Joining& joining) {
    const auto content = GetFeature<GameContentFeature>();
    const GameContentRoom* const room = content->GetGameContentModel().Rooms.Find(joining.RoomId);
    const auto& rows = content->GameContent().rooms();
    // The catalogue may lack this room. The null pointer that results makes RoomData use the
    // server's length of the intermission.
    const auto row =
        std::find_if(rows.begin(), rows.end(), [&](const pellavo::Room& row) { return row.id() == joining.RoomId; });
    // Joined refers to the answer without copying it, which works because `joining` owns the
    // answer throughout this call. IsSaga can be true only if the content room was found, and
    // LeaveRoomScreen relies on that.
    OnJoinedRoom({.RoomId = joining.RoomId,
        .Answer = joining.Answer.Data(),
        .Info = joining.Info,
        .Config = joining.Config,
        .ContentRoom = room,
        .CatalogueRoom = row == rows.end() ? nullptr : &*row,
        .IsSaga = room && room->IsSagaRoom,
        .ShadowTier = GetFeature<ShadowTierFeature>()->GetLastShadowTier(joining.RoomId)});
    // Replays the messages in their order of arrival. This must follow OnJoinedRoom, which creates
    // the `_data` that they update.
    for (const auto& push : joining.HeldBack) push();
}

void RoomFeature::OnJoinedRoom(const RoomData::Joined& joined) {
    _isActiveRoom = true;
    _data = std::make_shared<RoomData>(joined);
    GetFeature<RoomLeaderBoardFeature>()->OnJoinedRoom(joined.Answer);
    const auto balls = GetFeature<BallsLineFeature>();
    balls->JoinRoom(joined.Answer, *_data);
    // If the round is already running, the wait for the first ball starts when no ball has come
    // yet, shown by an index below 0, or when ShouldBeInitialDelayNow says so. An intermission
    // continues from the seconds left that RoomData has worked out.
    if (_data->ServerRoomState == ServerRoomState::Game) {
        const bool isFirstBallToCome = balls->Data() && balls->Data()->CurrentBallIndex < 0;
        if (isFirstBallToCome || ShouldBeInitialDelayNow()) StartInitialDelay();
    } else if (_data->ServerRoomState == ServerRoomState::InterMission) {
        RunInterMissionTimer(_data->IntermissionTimer);
    }
    GetSocketService()->StartSequence();
    _pushes = ListenToInstance([](const std::function<void()>& apply) { apply(); });
    // Raised while the old screen is still showing: EnterRoom starts the change of screen
    // afterwards, or waits for its chance to do so.
    OnJoinRoomCompleted.Raise(*_data);
    EnterRoom();
}

void RoomFeature::EnterRoom() {
    // Each wait below ends by calling this function anew, so one join can raise this event more
    // than once.
    if (_data->GcContinentRoom) OnEnteringRoom.Raise(*_data->GcContinentRoom);
    const auto fsm = GetService<ClientFSM>();
    // The ride of an earlier round may still be on the screen, because its summary arrived late. Let the ride finish:
    // after it, the player can buy cards for this room.
    if (const auto popups = GetPopupService();
        fsm->CurrentState()->Is(StateId::EndGame) && popups->IsActiveAnyPopup()) {
        _stateReached = popups->OnNoMorePopupsToShow.Subscribe([this, fsm] {
            _stateReached.End();
            // The closing of the last popup may already have moved the player on, so go ahead only
            // if the summary is still the settled state and the room hasn't been left.
            if (_isActiveRoom && !fsm->IsInTransition() && fsm->CurrentState()->Is(StateId::EndGame)) EnterRoom();
        });
        return;
    }
    if (!fsm->IsInTransition()) return fsm->PerformTransition(StateTransitionId::ToCardsPurchasing);
    // Another transition is under way. Enter the room when it has ended.
    _stateReached = fsm->OnStateChange.Subscribe([this](const FSMState&) {
        // End this wait before calling EnterRoom, which may store a new one in the same variable.
        // In the reverse order, the new wait would be cancelled and the player would never enter.
        _stateReached.End();
        if (_isActiveRoom) EnterRoom();
    });
}

// Registers one listener for each kind of message about the instance. A message isn't handled
// directly: it is copied into a function without arguments and given to `onPush`, which decides
// when to run it. StartJoin stores these functions for later; OnJoinedRoom runs them at once. The
// caller keeps the returned subscriptions and ends them.
stage::Subscriptions RoomFeature::ListenToInstance(const std::function<void(std::function<void()> apply)>& onPush) {
    stage::Subscriptions pushes;
    const auto listen = [&]<class T>(void (RoomFeature::*apply)(const ApiResponse<T>&)) {
        pushes += GetSocketService()->Register<T>(
            [this, onPush, apply](const auto& push) { onPush([this, apply, push] { (this->*apply)(push); }); });
    };
    listen(&RoomFeature::OnInstanceStateChanged);
    listen(&RoomFeature::OnInstanceInfoChange);
    listen(&RoomFeature::OnInstanceBingoChange);
    listen(&RoomFeature::OnInstanceAboutToClose);
    return pushes;
}

void RoomFeature::ForceJoinRoom(int roomId, ResultCallback onComplete) {
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    // Don't leave the current room if the next one needs a newer client. JoinRoom refuses to enter that room, and tells
    // the player why.
    if (!_isActiveRoom || (room && !IsMinClientVersionValid(*room))) return JoinRoom(roomId, std::move(onComplete));
    if (_data->RoomId == roomId) {
        // The player is already in this room: only close the popups that cover it. Mark the player as busy until then,
        // so that no popup with `.WaitsWhileBusy` opens.
        GetPopupService()->CloseAllPopups(PopupCloseCommand::CloseIfActive,
            [busy = std::make_shared<stage::Subscription>(GetPopupService()->MarkBusy())](const Result<>&) {});
        if (onComplete) onComplete({});
        return;
    }
    // Store the new target before refusing the former one, so that the former's callback already
    // finds the new state. If the player picks room 7 and then room 9 while still leaving, the
    // request for 7 fails and OnLeftRoom goes on to 9.
    const auto former = std::exchange(_nextRoom, NextRoom{roomId, std::move(onComplete)});
    if (former) Refuse(former->OnComplete, "the player has chosen another room in the meantime");
    // After a successful departure there is nothing to do here, as OnLeftRoom has already taken
    // `_nextRoom` and started the join. A failure can only be a refusal by LeaveRoom itself: when
    // the server's answer fails, the application restarts without running the callbacks.
    LeaveRoom([this](const Result<>& left) {
        // If the player can't leave now, forget the next room. Otherwise they would be taken there after their round.
        if (left.Failed())
            Refuse(std::exchange(_nextRoom, std::nullopt)->OnComplete, "the player can't leave the current room now");
    });
}

void RoomFeature::AskBeforeLeavingFor(int roomId, const std::function<void()>& go) {
    const bool isPlaying =
        GetService<ClientFSM>()->CurrentState()->Is(StateId::Room) && _roomSubState == RoomSubState::Game;
    // `_data` is read only if a round is being played, so it may be null otherwise. Going to the
    // same room needs no question, because ForceJoinRoom doesn't leave it.
    !isPlaying || _data->RoomId == roomId ? go() : AskToLeave(go);
}

void RoomFeature::StayWhile(std::function<bool()> isBusy, std::function<void()> explain) {
    // The condition is stored and asked anew at every attempt to leave, so whatever it captures
    // must remain valid.
    _reasonsToStay.push_back({std::move(isBusy), std::move(explain)});
}

bool RoomFeature::MustStay() const {
    return std::ranges::any_of(_reasonsToStay, [](const ReasonToStay& reason) { return reason.IsBusy(); });
}

void RoomFeature::LeaveRoom(ResultCallback onComplete) {
    // A second request during a departure doesn't send anything. It only adds its callback to
    // those that OnLeftRoom will run.
    if (_isLeavingRoom) {
        if (onComplete) _onLeftRoom.push_back(std::move(onComplete));
        return;
    }
    // With a limit of 2, the player must stay at 2, 1 and 0 seconds but may leave at 3. The lower
    // bound lets them leave at -1, when there is no countdown.
    const bool isAboutToStart = _roomSubState == RoomSubState::PreGame && _data && _data->IntermissionTimer >= 0 &&
                                _data->IntermissionTimer <= PreventExitRoomBeforeRoundTime;
    // Every busy reason explains itself, not just the first, so several explanations can follow
    // one attempt.
    for (const ReasonToStay& reason : _reasonsToStay)
        if (reason.IsBusy()) reason.Explain();
    if (!_isActiveRoom || isAboutToStart || MustStay()) return Refuse(onComplete);
    // A callback also takes over the choice of the next screen: unless the instance is closing,
    // OnLeftRoom then doesn't leave the room's screen itself.
    if (onComplete) _onLeftRoom.push_back(std::move(onComplete));
    OnLeavingRoom.Raise();
    GetService<BingoAnalyticsService>()->Emit(EventName::leave_room, EventCategory::intent);
    SendLeaveRequest();
}

// Unlike LeaveRoom, this asks no reason to stay and doesn't raise OnLeavingRoom. The Closing state
// tells OnLeftRoom to bring the player back into the same room. If a departure is already under
// way, the state stays as it is, so a player who chose to leave isn't brought back.
void RoomFeature::LeaveInstance() {
    if (_isLeavingRoom) return;
    _instanceClosingState = Engine::InstanceClosingState::Closing;
    SendLeaveRequest();
}

void RoomFeature::SendLeaveRequest() {
    // Set this even if the request has to wait for a purchase, so that further attempts to leave
    // join this one.
    _isLeavingRoom = true;
    // If a purchase of cards is under way, wait for its answer before leaving. Otherwise the purchase might reach the
    // server when the player is already back in the room, and they would pay for cards that are never shown.
    _leavesAfterPurchase = GetFeature<CardPurchaseFeature>()->IsPurchasingCards();
    // The handler of OnAnswered in Initialize calls this function again once the purchase has been
    // answered.
    if (_leavesAfterPurchase) return;
    _leaving = GetService<LoadingScreenService>()->CreateLoadingScreen();
    _leaving->ShowLoadingScreen();
    // Send the daubs made since the last ball, so that the server pays for them too.
    GetFeature<DaubFeature>()->RequestDaub();
    GetSocketService()->Emit<pellavo::LeaveRoomResponse>(
        pellavo::LeaveRoomRequest(), InAnyCase([this](const auto& answer) { OnLeftRoom(answer); }));
}

void RoomFeature::OnLeftRoom(const Result<>& answer) {
    GetService<BingoAnalyticsService>()->Emit(
        EventName::leave_room, answer.Success() ? EventCategory::completed : EventCategory::failed);
    // After a failure it is unclear whether the server still counts the player as being in the
    // room, so the client starts afresh. None of the cleanup below runs, and the waiting callbacks
    // aren't called.
    if (answer.Failed()) {
        Debugger::LogError("[Feature][Room] OnLeftRoom: response failed", "Response = " + answer.ToString());
        return Client::RestartApplication("Failed to leave room - needs restart");
    }
    std::exchange(_leaving, nullptr)->HideLoadingScreen({}, true);
    GetSocketService()->StopSequence();
    _pushes.End();
    StopInterMissionTimer();
    GetFeature<BallsLineFeature>()->StopBallsLineTimer();
    StopInitialDelay();
    GetFeature<PregameShopFeature>()->LeaveRoom();
    GetFeature<DaubFeature>()->ClearDaubsCache();
    _isLeavingRoom = false;
    _isActiveRoom = false;
    _hasStateToAnnounce = false;

    // `_data` isn't cleared here, and RejoinRoom still reads it. The copy keeps the departed room
    // available even after a new join has replaced `_data`.
    const auto left = _data;
    // Take everything that is pending out of the members before any event or callback runs. Those
    // may start a new join or departure, which fills the same members again.
    const auto callbacks = std::exchange(_onLeftRoom, {});
    const bool wasClosing = std::exchange(_instanceClosingState, Engine::InstanceClosingState::Idle) ==
                            Engine::InstanceClosingState::Closing;
    const auto nextRoom = std::exchange(_nextRoom, std::nullopt);
    if (nextRoom) {
        // The join can fail before JoinRoom returns, or much later. Either way the player is still
        // on the screen of the old room, and has to be taken away from it.
        JoinRoom(nextRoom->RoomId, InAnyCase([this, left, done = nextRoom->OnComplete](const auto& joined) {
            if (joined.Failed()) LeaveRoomScreen(left);
            if (done) done(joined);
        }));
    }
    // A mere change of instance isn't announced as leaving the room. It is if another room was
    // chosen in the meantime, since that choice takes precedence over rejoining.
    if (nextRoom || !wasClosing) OnRoomLeft.Raise(*left);
    for (const ResultCallback& callback : callbacks) callback(answer);
    // Whoever asked to leave with a callback decides where to go next, and a next room brings its
    // own screen. A closing instance is different: the player returns to the room even if
    // callbacks were waiting.
    if (nextRoom || (!callbacks.empty() && !wasClosing)) return;
    wasClosing ? RejoinRoom(left->RoomId) : LeaveRoomScreen(left);
}

void RoomFeature::LeaveRoomScreen(const std::shared_ptr<RoomData>& left) {
    const auto fsm = GetService<ClientFSM>();
    // The current transition may lead to a screen of the room that the player has just left. Wait until it has ended,
    // and then leave that screen.
    if (fsm->IsInTransition()) {
        _stateReached = fsm->OnStateChange.Subscribe([this, left](const FSMState& state) {
            _stateReached.End();
            const bool isStillThere = state.Is(StateId::Room) || state.Is(StateId::EndGame);
            // Do nothing if the transition has led elsewhere, or if a newer join has begun, as
            // that join will change the screen itself.
            if (isStillThere && !_isActiveRoom && !_joining) LeaveRoomScreen(left);
        });
        return;
    }
    // GcContinentRoom can't be null for a saga room, because CompleteJoin sets IsSaga only if it
    // has found the content room.
    if (left->IsSaga) _sagaRooms.ShowSaga(left->GcContinentRoom->CollectionId);
    else fsm->PerformTransition(StateTransitionId::ToLobby);
}

// Takes the player back into the same room, on a new instance, by way of the lobby.
void RoomFeature::RejoinRoom(int roomId) {
    const auto fsm = GetService<ClientFSM>();
    // The player may still be on the way back from a round. Wait until that transition has ended before starting
    // another.
    if (fsm->IsInTransition()) {
        _stateReached = fsm->OnStateChange.Subscribe([this, roomId](const FSMState&) {
            _stateReached.End();
            RejoinRoom(roomId);
        });
        return;
    }
    // Subscribe before starting the transition below, so that its end can't be missed.
    // PassThroughLobby is called here, not in the callback, so the player counts as busy before
    // the lobby appears.
    _stateReached = fsm->OnStateChange.Subscribe([this, roomId, onJoined = PassThroughLobby()](const FSMState& state) {
        _stateReached.End();
        const GameContentRoom* const room = _data->GcContinentRoom;
        // Don't rejoin the room of a saga that has ended in the meantime.
        const bool isOver = room && room->IsSagaRoom && _sagaRooms.IsOver(room->CollectionId);
        // Refusing calls `onJoined` with a failure, which ends the busy state. This also covers a
        // transition that didn't reach the lobby.
        !state.Is(StateId::Lobby) || isOver ? Refuse(onJoined) : JoinRoom(roomId, onJoined);
    });
    fsm->PerformTransition(StateTransitionId::ToLobby);
}

// Marks the player as busy for the short stay in the lobby, and returns the callback to pass to
// the join. The callback owns the busy state through `way`, so it has to be called with the
// outcome even if no join is tried.
ResultCallback RoomFeature::PassThroughLobby() const {
    const auto fsm = GetService<ClientFSM>();
    const auto way = std::make_shared<stage::Subscriptions>();
    *way += GetPopupService()->MarkBusy();
    // End the busy state if the player leaves the lobby before the server has answered. `way` owns this subscription,
    // so it is captured as a plain pointer.
    *way += fsm->OnStateChange.Subscribe([way = way.get()](const FSMState& state) {
        if (!state.Is(StateId::Lobby)) way->End();
    });
    return [way, fsm](const Result<>& result) {
        // EndJoin enters the room before it calls this, so after a success the transition to the
        // purchase of cards is usually still running. If it isn't, there is nothing left to wait
        // for.
        if (result.Failed() || !fsm->IsInTransition()) return way->End();
        // End the busy state when the transition has ended, even if it has failed and the player stays in the lobby.
        *way += fsm->OnStateChange.Subscribe([way](const FSMState&) { way->End(); });
    };
}

void RoomFeature::ChangeRoomState(RoomSubState state) {
    // Store the state before raising the event, so that handlers who ask this feature see the new
    // one. The event is raised even if the state is the same as before.
    _roomSubState = state;
    OnRoomStateChanged.Raise(state);
}

void RoomFeature::ChangeSubState(GameSubState state) {
    _gameSubState = state;
    OnGameSubStateChanged.Raise(state);
}

}  // namespace Engine
