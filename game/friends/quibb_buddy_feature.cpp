/*
 * Runs a tutorial with a built-in friend, the Messenger, who asks for friendship, greets the
 * player, goes to a room and leads on to the guides about two switches. GetInitialData picks the
 * first step whose guide is still available and prepares the letter, the friend or the room for
 * it. OnTutorialStarted and OnSwitchTutorialStarted announce that a guide can begin, and ShowGuide
 * shows it. The waits for a level, for mail and friends, for closed popups and for an opened chat
 * share _waiting, so only one of them is kept at a time.
 */
#include "game/friends/quibb_buddy_feature.h"

#include <chrono>

#include "framework/core/ab_testing_service.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/friends/friends_feature.h"
#include "game/friends/private_chat_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/mail/mail_message.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

STAGE_REGISTER(QuibbBuddyConfig);

namespace {

constexpr const char* GuideOf(QuibbStep step) {
    // The step's number is the index, so the names must stay in the order of QuibbStep, and a new
    // step needs a name at its place.
    constexpr const char* Guides[] = {"tooltip_lobby_quibb_request", "tooltip_quibb_request", "tooltip_quibb_joined",
        "tooltip_quibb_join_room", "tooltip_quibb_hide_location", "tooltip_quibb_invisible"};
    return Guides[static_cast<int>(step)];
}

}  // namespace

void QuibbBuddyFeature::Initialize() { _config = GetConfig<QuibbBuddyConfig>(); }

bool QuibbBuddyFeature::IsTutorialAvailable(QuibbStep step) const {
    return _isOn && GetFeature<UserLevelFeature>()->Userlevel() >= _config->MinLevelForTutorial &&
           GetFeature<TooltipFeature>()->CheckShowTooltip(GuideOf(step));
}

void QuibbBuddyFeature::GetInitialData() {
    const auto flags = GetService<ABTestingService>();
    // This must be set before the steps are checked: IsTutorialAvailable returns false for each of
    // them while it is false.
    _isOn = _config->IsEnabled && flags->FlagEnabled("quibbbot") && flags->FlagEnabled("new_friends");
    if (!_isOn) return;
    if (GetFeature<UserLevelFeature>()->Userlevel() < _config->MinLevelForTutorial) return WaitForLevel();
    if (IsTutorialAvailable(QuibbStep::LobbyRequest)) return AskToBeFriends();
    if (IsTutorialAvailable(QuibbStep::Request)) {
        CreateRequest();
        return ShowFriends();
    }
    // Add the friend only after the two request steps have been ruled out, because AddQuibbBot
    // marks their guides as completed.
    AddQuibbBot();
    if (IsTutorialAvailable(QuibbStep::Joined)) return ShowFriends();
    if (IsTutorialAvailable(QuibbStep::JoinRoom)) {
        SetInRoom(true);
        return ShowFriends();
    }
    for (const QuibbStep step : {QuibbStep::HideLocation, QuibbStep::Invisible})
        if (IsTutorialAvailable(step)) return ShowSwitch(step);
}

// Checks the level again at each change to the lobby. If the least level is 5, a player who
// returns with level 4 keeps waiting, and one who returns with level 5 starts the tutorial.
void QuibbBuddyFeature::WaitForLevel() {
    const auto fsm = GetService<ClientFSM>();
    _waiting = fsm->OnStateChange.Subscribe([this](const FSMState& state) {
        if (!state.Is(StateId::Lobby) || GetFeature<UserLevelFeature>()->Userlevel() < _config->MinLevelForTutorial)
            return;
        // End this wait first: GetInitialData may store a new one in _waiting, which would
        // otherwise be ended in its place. The other handlers keep the same order.
        _waiting.End();
        GetInitialData();
    });
}

// Waits for one thing at a time and then starts again from the top. So the request is created only
// when mail, friends and popups are all ready at the same moment, even if a popup has opened
// during an earlier wait. The step is checked again too, as it may have been completed meanwhile.
void QuibbBuddyFeature::AskToBeFriends() {
    if (!IsTutorialAvailable(QuibbStep::LobbyRequest)) return;
    const auto onceItHasCome = [this](stage::Event<>& event) {
        _waiting = event.Subscribe([this] {
            _waiting.End();
            AskToBeFriends();
        });
    };
    const auto inbox = GetFeature<InboxFeature>();
    const auto buddies = GetFeature<BuddyFeature>();
    const auto popups = GetPopupService();
    if (!inbox->IsInitialMailFetched()) return onceItHasCome(inbox->OnIntroFetched);
    if (!buddies->IsInitialised()) return onceItHasCome(buddies->OnBuddiesFetched);
    if (popups->IsActiveAnyPopup() || popups->IsLoadingAnyPopup()) return onceItHasCome(popups->OnNoMorePopupsToShow);
    CreateRequest(WhileAlive([this](const Result<>&) { PointAtRequest(); }));
}

// Begins the tutorial if the player is in the lobby. Otherwise tries again each time all popups have closed.
void QuibbBuddyFeature::PointAtRequest() {
    if (GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby)) return OnTutorialStarted.Raise();
    _waiting = GetPopupService()->OnNoMorePopupsToShow.Subscribe([this] {
        _waiting.End();
        PointAtRequest();
    });
}

void QuibbBuddyFeature::CreateRequest(ResultCallback onShown) {
    const auto letter = std::make_shared<MailMessage>();
    letter->id = _config->FirstMessageId;
    letter->type = "buddy";
    letter->senderId = GetQuibbId();
    letter->senderName = _config->QuibbName;
    letter->senderLevel = _config->QuibbLevel;
    letter->profilePicture = "messenger";
    // The time is in milliseconds: ten hours add 36,000,000 to the server's time.
    letter->expiresAt =
        GetService<ServerTimeService>()->Timestamp() + std::chrono::milliseconds(std::chrono::hours{10}).count();
    GetFeature<InboxFeature>()->AddQuibbBotRequestMessage(letter, std::move(onShown));
}

void QuibbBuddyFeature::AddQuibbBot() {
    if (!_isOn) return;
    GetFeature<BuddyFeature>()->AddBuddy({.UserId = GetQuibbId(),
        .Name = _config->QuibbName,
        .ProfilePicture = "messenger",
        .IsOnline = IsTutorialActive(),
        .Level = _config->QuibbLevel,
        .ChatSessionId = _config->SessionId});
    // The friend must have been added by now: AddMessage passes the unread number to the friends
    // and looks up the sender for its note.
    SendGreeting();
    // The player may have found the friend request without these guides. Mark the guides as seen, so that the Messenger
    // doesn't send another request at the next start.
    Skip({QuibbStep::LobbyRequest, QuibbStep::Request});
}

void QuibbBuddyFeature::SendGreeting() {
    const std::string& name = GetFeature<UserStateFeature>()->UserStateBefore().base_info().name();
    const PrivateMessage greeting{.Id = _config->FirstMessageId,
        .SessionId = _config->SessionId,
        .SenderUserId = GetQuibbId(),
        .Message = _config->FirstGreeting + name + _config->NiceToMeet,
        .CreatedAt = GetService<ServerTimeService>()->Timestamp()};
    // Once the Messenger has joined, the greeting is added silently, so that it doesn't count as
    // unread again.
    GetFeature<PrivateChatFeature>()->AddMessage(greeting, IsQuibbJoined());
    // When the player opens the chat, the Messenger gives them time to read before he goes to his room.
    _waiting = GetFeature<PrivateChatFeature>()->OnTryOpenPrivateChat.Subscribe([this](const BuddyUser& buddy) {
        if (!IsQuibb(buddy.UserId)) return;
        _waiting.End();
        SendQuibbToRoom();
    });
}

// Holds the player back for the reading time with a loading screen that has neither background nor
// image, then moves the Messenger to his room. Does nothing if the guide for that step isn't
// available.
void QuibbBuddyFeature::SendQuibbToRoom() {
    if (!IsTutorialAvailable(QuibbStep::JoinRoom)) return;
    _pause = GetService<LoadingScreenService>()->CreateLoadingScreen();
    _pause->ShowBlockerBg = false;
    _pause->ShowLoadingImg = false;
    _pause->ShowLoadingScreen();
    GetTimerService()->StartTimer(_config->TooltipMessageReadDelay, WhileAlive([this] {
        std::exchange(_pause, nullptr)->HideLoadingScreen({}, true);
        SetInRoom(true);
    }),
        TimeMode::RealTime);
}

// Outside the room, the instance id is empty, but the room's own id is still passed.
void QuibbBuddyFeature::SetInRoom(bool isInRoom) {
    GetFeature<BuddyFeature>()->SetBuddyRoom(
        GetQuibbId(), BuddyRoom(GetQuibbRoomId(), isInRoom ? _config->RoomInstanceId : "", isInRoom));
}

void QuibbBuddyFeature::PlayWithQuibb() {
    GetFeature<RoomLeaderBoardFeature>()->CreateQuibbRecord(GetQuibbLeaderboardRecord());
    GetFeature<RoomFeature>()->ForceJoinRoom(GetQuibbRoomId());
    // This wait has its own subscription, so it doesn't displace one in _waiting. It stays active
    // through each change of state until the lobby is reached with no other guides pending.
    _untilLobby = GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState& state) {
        // Let other guides go first, such as guides about things that the last round has unlocked. The Messenger's
        // guides then wait until the player returns to the lobby again.
        if (!state.Is(StateId::Lobby) || GetFeature<TooltipFeature>()->HasPendingGuides()) return;
        _untilLobby.End();
        ShowSwitch(QuibbStep::HideLocation);
    });
}

// Takes the Messenger out of his room before the popup opens. The guide is announced only if the
// popup was really shown.
void QuibbBuddyFeature::ShowSwitch(QuibbStep step) {
    SetInRoom(false);
    ShowFriends(WhileAlive([this, step](const Result<>& shown) {
        if (shown.Success()) OnSwitchTutorialStarted.Raise(step);
    }));
}

void QuibbBuddyFeature::ShowFriends(ResultCallback onComplete) {
    GetFeature<FriendsFeature>()->ShowFriendsPopup(std::move(onComplete));
}

void QuibbBuddyFeature::ShowGuide(QuibbStep step, std::vector<stage::Ref<stage::RectTransform>> targets) {
    ResultCallback next;
    // The two switch guides form a chain: completing the first announces the second, which has no
    // successor.
    if (step == QuibbStep::HideLocation)
        next = WhileAlive([this](const Result<>&) { OnSwitchTutorialStarted.Raise(QuibbStep::Invisible); });
    // Only the guide for the request in the lobby is shown outside a popup. That guide and the two
    // switch guides are restricted by state; the comparison relies on the switches being the last
    // steps.
    GetFeature<TooltipFeature>()->ShowTooltip(
        {.TooltipId = GuideOf(step),
            .UseArrow = true,
            .Priority = 1,
            .HighlightedElements = std::move(targets),
            .OnComplete = std::move(next),
            .DisplayOnPopup = step != QuibbStep::LobbyRequest,
            .StateRestriction = step == QuibbStep::LobbyRequest || step >= QuibbStep::HideLocation},
        IsTutorialAvailable(step));
}

void QuibbBuddyFeature::SkipSwitches() { Skip({QuibbStep::HideLocation, QuibbStep::Invisible}); }

void QuibbBuddyFeature::Skip(std::initializer_list<QuibbStep> steps) {
    for (const QuibbStep step : steps) GetFeature<TooltipFeature>()->MarkGuideCompleted(GuideOf(step));
}

// Name, level, picture and user id are the same as in AddQuibbBot, so that the leaderboard and the
// friends' list agree. Change them in both places.
pellavo::NewPlayerJoin QuibbBuddyFeature::GetQuibbLeaderboardRecord() const {
    pellavo::NewPlayerJoin record;
    record.set_name(_config->QuibbName);
    record.set_level(_config->QuibbLevel);
    record.set_profilepicture("messenger");
    record.set_sessionid(_config->SessionId);
    record.mutable_setting()->set_user_id(GetQuibbId());
    record.mutable_setting()->mutable_cosmetics()->set_caravatar("tin_runabout");
    return record;
}

}  // namespace Engine
