/*
 * Opens the list of friends, words a friend's status, takes the player to a friend's room and
 * changes two privacy settings. A join first stores its destination, because the steps after it
 * run in later callbacks. From the lobby it joins directly; from elsewhere it leaves the current
 * room if there is one, goes to the lobby and then joins. Once the lobby step has begun, success
 * and failure both end in FinishJoining, which clears the loading screen and reports the result.
 */
#include "game/friends/friends_feature.h"

#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/friends/popup/friends_popup.h"
#include "game/friends/private_chat_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/mail/mail_message.h"
#include "game/player/user_state_feature.h"
#include "game/round/join_refusal.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPassportUpdateHidePlaying.pb.h"
#include "protocol/cmdDataPassportUpdateIsInvisible.pb.h"
#include "stage/system/format.h"

namespace Engine {

STAGE_REGISTER(FriendsFeatureConfig);

void FriendsFeature::Initialize() {
    _config = GetConfig<FriendsFeatureConfig>();
    GetService<IActionService>()->BindAction(
        BingoActions::ShowFriendsList, [this](const ResultCallback& done) { ShowFriendsPopup(done); });
    // The server sends this letter to switch on the separate popup for friends. Until then, friends are in the inbox.
    Keep(GetFeature<InboxFeature>()->OnFeatureFlagReceived.Subscribe([this](const MailMessage& letter) {
        // Letters about other features are ignored here. The flag switched on below is the one
        // that ShowFriendsPopup reads to choose between the popup and the inbox.
        if (letter.featureType != "new_friends") return;
        GetService<ABTestingService>()->SwitchOn(letter.featureType);
        GetFeature<InboxFeature>()->CountChanged();
        GetFeature<PrivateChatFeature>()->FetchSessions();
    }));
}

// onComplete is moved to whichever of the two popups is shown, so it is handed over once.
void FriendsFeature::ShowFriendsPopup(ResultCallback onComplete) {
    constexpr int BuddiesTab = 2;
    if (!GetService<ABTestingService>()->FlagEnabled("new_friends"))
        return GetFeature<InboxFeature>()->ShowInboxPopup(BuddiesTab, std::move(onComplete));
    GetPopupService()->Show(Create<FriendsPopupController>(), PopupDisplayMode::Regular, std::move(onComplete),
        PopupOptions{.AllowedStates = {StateId::Lobby, StateId::Room, StateId::Saga}, .AllowedClosingByHotkey = false});
}

// The order of the checks matters. A friend in a room is also online, so testing IsOnline first
// would hide the room. For example, an online friend with State true and RoomId 5 gets the room
// text, but with RoomId 0 gets "ONLINE".
FriendStatus FriendsFeature::GetFriendStatus(const BuddyUser& buddy) const {
    if (buddy.IsMessageRequest()) return {"Sent Friend request", _config->FriendDescription};
    if (buddy.IsInTheRoom()) {
        const auto room = GetFeature<RoomFeature>()->Data();
        const bool isTogether = GetService<ClientFSM>()->CurrentState()->Is(StateId::Room) && room &&
                                room->RoomId == buddy.BuddyRoom.RoomId;
        // A room named "Paris" gives "Playing in Paris". If the name is empty, the text becomes
        // "Playing in the room now".
        const std::string name = GetRoomName(buddy.BuddyRoom.RoomId);
        return {(isTogether ? "Playing together in " : "Playing in ") + (name.empty() ? "the room now" : name),
            _config->FriendInRoom};
    }
    if (buddy.IsOnline) return {"ONLINE", _config->FriendOnline};
    // A last login of 0 is not known and gives an empty text. GetLastLoginString also returns an
    // empty text if the login was a day ago or longer.
    return {buddy.LastLoginAt ? GetFeature<BuddyFeature>()->GetLastLoginString(buddy.LastLoginAt) : std::string(),
        _config->FriendDescription};
}

// Returns an empty string if the catalogue has no such room, which GetFriendStatus replaces with
// general words.
std::string FriendsFeature::GetRoomName(int roomId) const {
    const auto* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    return room ? room->Name : std::string();
}

// In the lobby, the join starts at once. In a room, the player is asked before leaving, except
// while they are still buying cards. From other states, the way leads through the lobby without a
// question.
void FriendsFeature::JoinRoomInstance(int roomId, const std::string& instanceId) {
    // A room that the catalogue doesn't have passes the check below. JoinRoom looks it up again
    // and reports the failure.
    const auto* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    // A room of a saga that has closed can't be joined, but friends may still be playing there.
    if (room && room->IsSagaRoom && !SagaRooms.IsOpen(*room))
        return GetService<ISystemAlertsService>()->ShowAlertMessage(
            "Not right now", room->Name + " is closed right now. Meet your friend in another room.", "Ok");
    // JoinRoom reads this after the callbacks have run. It must be set before any of the paths
    // below starts.
    _destination = {roomId, instanceId};
    const auto state = GetService<ClientFSM>()->CurrentState();
    if (state->Is(StateId::Lobby)) {
        ShowLoadingScreen();
        return JoinRoom();
    }
    if (!state->Is(StateId::Room) || GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PurchaseCards)
        return GoThroughLobby();
    GetFeature<RoomFeature>()->AskToLeave(WhileAlive([this] { GoThroughLobby(); }));
}

// The screen stays up across several callbacks. A path that shows it must end in FinishJoining, or
// hide it itself as GoThroughLobby does when leaving fails.
void FriendsFeature::ShowLoadingScreen() {
    _loadingScreen = GetService<LoadingScreenService>()->CreateLoadingScreen();
    _loadingScreen->ShowBlockerBg = false;
    _loadingScreen->ShowLoadingScreen();
}

void FriendsFeature::GoThroughLobby() {
    ShowLoadingScreen();
    // Leave the room if the player is in one. Even after their round, they keep their seat until they leave.
    const auto room = GetFeature<RoomFeature>();
    if (!room->IsActiveRoom()) return GoToLobby();
    // FinishJoining isn't used when leaving fails, because it could add its general alert to the
    // specific message shown here.
    room->LeaveRoom(WhileAlive([this](const Result<>& left) {
        if (left.Success()) return GoToLobby();
        std::exchange(_loadingScreen, nullptr)->HideLoadingScreen({}, true);
        // If a minigame keeps the player in the room, LeaveRoom has already told them. Otherwise, their round is about
        // to begin.
        if (GetFeature<RoomFeature>()->MustStay()) return;
        GetService<ISystemAlertsService>()->ShowAlertMessage(
            "Not right now", "Your round is about to start. Join your friend after it.", "Ok");
    }));
}

void FriendsFeature::GoToLobby() {
    const auto fsm = GetService<ClientFSM>();
    // If the round ended while the player was leaving the room, a transition is still running. Wait for it, because the
    // game would ignore a new one.
    if (fsm->IsInTransition()) {
        // Each state change runs GoToLobby again. It returns here while a transition is still
        // running, and goes on below once there is none.
        _untilLobby = fsm->OnStateChange.Subscribe([this](const FSMState&) { GoToLobby(); });
        return;
    }
    // Subscribe before the transition starts, so that a state change during PerformTransition
    // isn't missed.
    _untilLobby = fsm->OnStateChange.Subscribe([this](const FSMState& state) { OnStateReached(state); });
    // The returned callback is kept for FinishJoining, which passes it the result of the join.
    _onJoined = GetFeature<RoomFeature>()->PassThroughLobby();
    fsm->PerformTransition(StateTransitionId::ToLobby);
}

// Stops listening first. Otherwise, the state changes that the join itself causes would start
// another join. The saga state is accepted as well as the lobby; any other state ends the join as
// a failure.
void FriendsFeature::OnStateReached(const FSMState& state) {
    _untilLobby.End();
    if (state.Is(StateId::Lobby) || state.Is(StateId::Saga)) JoinRoom();
    else FinishJoining(Result<>::Failure("the friend's room was not joined: the game has not returned to the lobby"));
}

// Looks the room up by its id, because the destination holds no pointer to it. A saga room is
// shown through SagaRooms, a lobby room that isn't open is shown in the lobby, and an open one is
// joined.
void FriendsFeature::JoinRoom() {
    const int roomId = _destination.RoomId;
    const auto* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    if (!room) return FinishJoining(Result<>::Failure("the catalogue has no room " + std::to_string(roomId)));
    if (room->IsSagaRoom) {
        SagaRooms.Show(*room, WhileAlive([this](const Result<>& shown) { FinishJoining(shown); }));
    } else if (!LobbyRooms.IsOpen(*room)) {
        // Show the room in the lobby, where the player sees what they need to enter it.
        FinishJoining({});
        // The callback below does nothing when called. It exists to own the block, which lasts as
        // long as a copy of the callback does.
        const auto popups = GetPopupService();
        // Keep popups blocked until all of them are closed. Otherwise, news and rewards that the lobby has just shown
        // would count as seen.
        popups->CloseAllPopups(PopupCloseCommand::CloseIfActive,
            [block = std::make_shared<stage::Subscription>(popups->Block())](const Result<>&) {});
        LobbyRooms.Show(*room, {});
    } else {
        // Passing the instance id asks for the friend's own instance, since players see each other
        // only within the same one.
        GetFeature<RoomFeature>()->JoinRoom(
            roomId, WhileAlive([this](const Result<>& joined) { FinishJoining(joined); }), _destination.InstanceId);
    }
}

// Both members are emptied before they are used, so a second call finds nothing left to hide or to
// call. _onJoined is empty if the player was in the lobby from the start.
void FriendsFeature::FinishJoining(const Result<>& joined) {
    if (const auto loadingScreen = std::exchange(_loadingScreen, nullptr)) loadingScreen->HideLoadingScreen({}, true);
    if (const auto onJoined = std::exchange(_onJoined, {})) onJoined(joined);
    // AlreadyInRoom raises no alert, because the player is where they wanted to be. The callback
    // above still receives it as a failure.
    if (joined.Failed() && joined.ErrorCode() != AlreadyInRoom)
        GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
}

// The client's own state changes only after the server has accepted the request, so a failure
// leaves the old setting in place. onComplete runs after that change and receives the answer in
// both cases.
void FriendsFeature::SetInvisible(bool isInvisible, ResultCallback onComplete) {
    pellavo::PassportUpdateIsInvisibleRequest request;
    request.set_isinvisible(isInvisible);
    _invisibility.Emit<pellavo::PassportUpdateIsInvisibleResponse>(
        *this, request, [this, isInvisible, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Success()) GetFeature<UserStateFeature>()->SetInvisible(isInvisible);
            else
                Debugger::Log("[Feature][Friends] PrivateChat feature Trying to go invisible failed!",
                    stage::Format("is invisible: {0} Error code: {1}", isInvisible, answer.ErrorCode()));
            if (onComplete) onComplete(answer);
        });
}

// Works like SetInvisible, but sends through its own member, _hiding, so the two settings don't
// share a request channel. With hidePlaying true and a failed answer, SetHidePlaying isn't called
// and onComplete gets the failure.
void FriendsFeature::HideInRoom(bool hidePlaying, ResultCallback onComplete) {
    pellavo::PassportUpdateHidePlayingRequest request;
    request.set_hideplaying(hidePlaying);
    _hiding.Emit<pellavo::PassportUpdateHidePlayingResponse>(
        *this, request, [this, hidePlaying, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Success()) GetFeature<UserStateFeature>()->SetHidePlaying(hidePlaying);
            else
                Debugger::Log("[Feature][Friends] PrivateChat feature Trying to enable hide room Failed!",
                    stage::Format("Hide room: {0}  Error code: {1}", hidePlaying, answer.ErrorCode()));
            if (onComplete) onComplete(answer);
        });
}

}  // namespace Engine
