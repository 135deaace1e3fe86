/*
 * Keeps the player's friends up to date from three sources: the full list fetched from the server,
 * the server's pushes, and the answers to the player's own requests. These can overlap, so
 * _requestTracker notes which friends have changed, and Apply doesn't let an older list undo such
 * a change. _presences stores online state, room and level by user id, also for people who aren't
 * friends yet, and is laid over friends that come from a fetch or a letter. Methods update this
 * state first and then raise their events, so subscribers can read the new values.
 */
#include "game/friends/buddy_feature.h"

#include <cmath>

#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/core/time_utils.h"
#include "framework/logs/debugger.h"
#include "framework/platform/facebook_service.h"
#include "framework/states/fsm.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/sound_service.h"
#include "game/friends/buddy_toaster.h"
#include "game/friends/buddy_user.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/player/blocked_user.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataBuddyAdd.pb.h"
#include "protocol/cmdDataBuddyDelete.pb.h"
#include "protocol/cmdDataBuddyFavorite.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataBuddyInRoom.pb.h"
#include "protocol/cmdDataBuddyIsOnline.pb.h"
#include "protocol/cmdDataBuddyLevelUp.pb.h"
#include "protocol/cmdDataBuddyRemove.pb.h"
#include "protocol/cmdDataBuddyUnblock.pb.h"
#include "protocol/cmdDataFacebookInvite.pb.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(BuddyFeatureConfig);

namespace {

// A player who comes back within this time is taken to have moved between servers, and no note is
// shown.
constexpr stage::Ticks ServerSwap = std::chrono::seconds{30};
constexpr float DefaultCooldown = 5;

}  // namespace

// What the server has pushed about a player. It is kept apart from the friend itself because a
// push can arrive before the player is in the list.
struct BuddyFeature::Presence {
    bool IsOnline = false;
    BuddyRoom Room;
    // Empty until the server reports a level, in which case the level from the fetched list
    // stands.
    std::optional<int> Level;
    // When this player last went offline, and when they last left a room. 1970 if the server hasn't reported it.
    stage::UtcTime WentOfflineAt{}, LeftRoomAt{};
};

// Defined here because the members need the complete Presence type, which is declared just above.
BuddyFeature::BuddyFeature() = default;
BuddyFeature::~BuddyFeature() = default;

void BuddyFeature::Initialize() {
    _config = GetConfig<BuddyFeatureConfig>();
    const auto socket = GetSocketService();
    Keep(socket->Register<pellavo::BuddyAdd>([this](const auto& push) { OnBuddyAdd(push.Data()); }));
    Keep(socket->Register<pellavo::BuddyDelete>([this](const auto& push) { Lose(push.Data().buddyuserid()); }));
    Keep(socket->Register<pellavo::BuddyIsOnline>([this](const auto& push) { OnBuddyIsOnline(push.Data()); }));
    Keep(socket->Register<pellavo::BuddyInRoom>([this](const auto& push) { OnBuddyInRoom(push.Data()); }));
    Keep(socket->Register<pellavo::BuddyLevelUp>(
        [this](const auto& push) { ChangeLevel(push.Data().userid(), push.Data().level()); }));
    // Fetch the friends again after a lost connection: the server reports no changes while the client is disconnected.
    // Forget the levels that it reported before, because the new list may contain higher ones.
    Keep(socket->OnConnected.Subscribe([this] {
        // Before the first FetchBuddies there is no list to refresh.
        if (!_isRequested) return;
        // Just the level is reset. The times have to survive the reconnection, because the checks
        // for a server swap compare against them.
        for (auto& [userId, presence] : _presences) presence.Level.reset();
        FetchBuddies();
    }));
    // Friend requests arrive as letters of the type "buddy".
    const auto inbox = GetFeature<InboxFeature>();
    inbox->Kind("buddy").Announce = [this](const MailMessage& letter, ResultCallback onShown) {
        ShowBuddyToaster(
            *GetService<ToasterService>(), "ToasterBuddyAsk", letter.senderName, letter.Sender(), std::move(onShown));
    };
    Keep(inbox->OnFriendRequestAccepted.Subscribe([this](const MailMessage& letter) { AddBuddyFromMessage(letter); }));
    GetService<IActionService>()->BindAction(
        BingoActions::Invite, [this](const ResultCallback& done) { RequestInviteFacebookFriends(done); });
}

void BuddyFeature::OnDispose() { _friends.Clear(); }

void BuddyFeature::FetchBuddies(ResultCallback onComplete) {
    // Fetching starts the quiet period too, so friends reported as online right after it don't
    // each bring up a note.
    StartQuietPeriod(_onlineNotes);
    _isRequested = true;
    GetSocketService()->Emit<pellavo::BuddyFetchResponse>(pellavo::BuddyFetchRequest(),
        WhileAlive([this, requestNumber = _requestTracker.BeginRequest(), onComplete = std::move(onComplete)](
                       const auto& answer) {
            // An answer that the tracker doesn't accept leaves the list untouched, but still
            // counts as an answer below.
            if (answer.Failed()) Debugger::Log("[Feature][BuddyFeature]Failed to fetch buddies");
            else if (_requestTracker.Accept(requestNumber)) Apply(answer.Data(), requestNumber);
            // The retry is started without `onComplete`, which gets the failed answer below and
            // must not be called a second time.
            if (answer.Failed()) _requestTracker.RetryLater(*this, requestNumber, [this] { FetchBuddies(); });
            // This flag is set after a failure as well, whereas _isInitialised needs a list that
            // was applied.
            _hasAnswer = true;
            OnFetchAnswered.Raise();
            if (onComplete) onComplete(answer);
        }));
}

void BuddyFeature::Apply(const pellavo::BuddyFetchResponse& answer, int requestNumber) {
    // True if this friend was changed after the request had been sent, so the answer may be out of
    // date about them. For example, a friend who was removed while the answer was on its way may
    // still be in it.
    const auto isNews = [&](int userId) {
        return _requestTracker.HasChangedSince(requestNumber, std::to_string(userId));
    };
    // Quibb counts as named from the start, so the loop at the end doesn't drop that friend when
    // the server's list lacks it.
    std::set<int> named{GetFeature<QuibbBuddyFeature>()->GetQuibbId()};
    for (const auto& buddy : answer.buddies()) {
        named.insert(buddy.id());
        BuddyUser news = BuddyUser::Of(buddy);
        // What was pushed takes precedence over the presence in the fetched list.
        ApplyPresence(news);
        if (BuddyUser* const known = Find(buddy.id())) {
            // The unread count is carried over from the known friend, because SetBuddieUnreadCount
            // sets it separately. The new data is then written into the existing object, so
            // pointers to the friend stay valid.
            news.UnreadCount = known->UnreadCount;
            // Keep a favourite mark that was set after the request was sent.
            if (isNews(buddy.id())) news.IsFavorite = known->IsFavorite;
            *known = std::move(news);
        } else if (!isNews(buddy.id())) {
            // A friend who isn't known is added unless they have changed since the request: in
            // that case they were removed meanwhile, and the old list must not bring them back.
            _friends.Add(buddy.id(), std::make_shared<BuddyUser>(std::move(news)));
        }
    }
    // Loop over a copy, because Forget removes entries from _friends. Friends added since the
    // request are missing from the answer and are kept. Forget is used instead of Lose because a
    // removal that comes from the list is not a newer change to be noted.
    for (const Buddy& buddy : Friends())
        if (!named.contains(buddy->UserId) && !isNews(buddy->UserId)) Forget(buddy->UserId);
    // Set before the event, so that its subscribers already find the list initialised.
    _isInitialised = true;
    OnBuddiesFetched.Raise();
}

// Lays the pushed presence over a friend built from other data. Without an entry the friend stays
// as it is, and the level is replaced just when one was reported.
void BuddyFeature::ApplyPresence(BuddyUser& buddy) const {
    const auto known = _presences.find(buddy.UserId);
    if (known == _presences.end()) return;
    buddy.IsOnline = known->second.IsOnline;
    buddy.BuddyRoom = known->second.Room;
    if (known->second.Level) buddy.Level = *known->second.Level;
}

// Returns a copy that shares the friends, so a caller can loop over it while the list itself
// changes.
std::vector<BuddyFeature::Buddy> BuddyFeature::Friends() const {
    std::vector<Buddy> friends;
    friends.reserve(_friends.Size());
    for (const auto& [userId, buddy] : _friends) friends.push_back(buddy);
    return friends;
}

// Null if the player isn't a friend. The list owns the object, so don't keep the pointer beyond a
// removal.
BuddyUser* BuddyFeature::Find(int userId) {
    const auto* const buddy = _friends.Find(userId);
    return buddy ? buddy->get() : nullptr;
}
// The cast just lets both lookups share Find, which changes nothing. The result is const again for
// the caller.
const BuddyUser* BuddyFeature::TryGetBuddy(int userId) const { return const_cast<BuddyFeature*>(this)->Find(userId); }

std::vector<int> BuddyFeature::GetOnlineIds() const {
    std::vector<int> ids;
    const auto player = GetFeature<UserStateFeature>();
    // Blocked players can still be in _friends, so they have to be filtered out here and in
    // GetUnblockedCount.
    for (const auto& [userId, buddy] : _friends)
        if (buddy->IsOnline && !player->IsUserBlocked(userId)) ids.push_back(userId);
    return ids;
}

int BuddyFeature::GetUnblockedCount() const {
    const auto player = GetFeature<UserStateFeature>();
    return static_cast<int>(
        std::ranges::count_if(_friends, [&](const auto& entry) { return !player->IsUserBlocked(entry.first); }));
}

std::vector<std::string> BuddyFeature::GetSessionIds() const {
    std::vector<std::string> ids;
    for (const auto& [userId, buddy] : _friends) ids.push_back(buddy->ChatSessionId);
    return ids;
}

void BuddyFeature::RequestAddBuddy(const BuddyData& buddy, ResultCallback onAsked) {
    // The id is inserted just if the player isn't a friend yet, and a failed insertion means that
    // they were already asked. Both cases report success to the caller without sending anything.
    if (IsYourBuddy(buddy.UserId) || !_pendingAddBuddyRequests.insert(buddy.UserId).second) {
        if (onAsked) onAsked({});
        return;
    }
    GetFeature<InboxFeature>()->SendRequest({.Type = "buddy", .Receivers = {buddy.UserId}, .Origin = "passport"},
        WhileAlive([this, buddy, onAsked = std::move(onAsked)](const Result<>& sent) {
            if (sent.Success()) {
                OnRequestToAddBuddyCompleted.Raise(buddy);
                // The setting decides about the note alone. The event is raised either way.
                if (BuddyNotifications())
                    ShowBuddyToaster(*GetService<ToasterService>(), "ToasterBuddy", buddy.Name,
                        {.PictureId = buddy.PictureId, .Fbuid = buddy.FbId, .FileName = buddy.ProfileImageName});
            } else {
                // After a refusal, the request stays marked as sent: the server refuses a second request to the same
                // player. If there was no answer, remove the mark, so that the player can ask again.
                if (sent.ErrorCode() == NoAnswer) _pendingAddBuddyRequests.erase(buddy.UserId);
                const std::string error =
                    stage::Format("Could not add friend user: {0}. Error code: {1}", buddy.UserId, sent.ErrorCode());
                Debugger::Log("[Feature][BuddyFeature]Could not add friend", error);
                OnRequestToAddBuddyCompleted.Raise(Result<BuddyData>::Failure(error, sent.ErrorCode()));
            }
            if (onAsked) onAsked(sent);
        }));
}

void BuddyFeature::RequestToRemoveBuddy(int userId, ResultCallback onRemoved) {
    pellavo::BuddyRemoveRequest request;
    request.set_userid(userId);
    GetSocketService()->Emit<pellavo::BuddyRemoveResponse>(
        request, WhileAlive([this, userId, onRemoved = std::move(onRemoved)](const auto& answer) {
            // The mark goes whatever the answer is, so the player can be asked again.
            _pendingAddBuddyRequests.erase(userId);
            if (answer.Success()) Lose(userId);
            if (onRemoved) onRemoved(answer);
        }));
}

void BuddyFeature::RequestBuddyFavorite(int userId, bool isFavorite, ResultCallback onComplete) {
    pellavo::BuddyFavoriteRequest request;
    request.set_state(isFavorite);
    request.set_userid(userId);
    _favoriteRequests[userId].Emit<pellavo::BuddyFavoriteResponse>(
        *this, request, [this, userId, isFavorite, onComplete = std::move(onComplete)](const auto& answer) {
            // After a failure, or if the friend has gone by now, the favourite mark stays as it
            // was.
            if (BuddyUser* const buddy = answer.Success() ? Find(userId) : nullptr) {
                // Tells Apply to keep this mark if the answer to an earlier fetch arrives later
                // with the old value.
                _requestTracker.NoteChange(std::to_string(userId));
                buddy->IsFavorite = isFavorite;
            }
            if (onComplete) onComplete(answer);
        });
}

void BuddyFeature::RequestToUnblockBuddy(int userId, ResultCallback onUnblocked) {
    pellavo::BuddyUnblockRequest request;
    request.set_userid(userId);
    GetSocketService()->Emit<pellavo::BuddyUnblockResponse>(
        request, WhileAlive([this, userId, onUnblocked = std::move(onUnblocked)](const auto& answer) {
            // Update the blocked list first, because both the callback and the event below may
            // read it.
            if (answer.Success()) GetFeature<UserStateFeature>()->RemoveFromBlockedList(userId);
            if (onUnblocked) onUnblocked(answer);
            if (answer.Success()) OnUserUnblocked.Raise();
        }));
}

void BuddyFeature::RequestInviteFacebookFriends(const ResultCallback& onComplete) {
    GetService<FacebookService>()->FacebookGameRequest("Come and play bingo with me!", "Invite friends",
        WhileAlive([this, onComplete](const std::string& requestId, const std::vector<std::string>& to) {
            // Without a request id there is no invitation to report, so the server hears nothing
            // and the caller gets a failure with an empty text.
            if (requestId.empty()) {
                if (onComplete) onComplete(Result<>::Failure(""));
                return;
            }
            pellavo::FacebookInviteRequest request;
            request.set_requestid(requestId);
            request.mutable_to()->Add(to.begin(), to.end());
            GetSocketService()->Emit<pellavo::FacebookInviteResponse>(request);
            // The caller is told right after the request has been emitted, without waiting for the
            // server's answer.
            if (onComplete) onComplete({});
        }));
}

// Doesn't take the player out of _friends; the getters for online ids and the unblocked count
// filter them out instead. Clearing the pending mark lets the player be asked again after an
// unblock. BlockBuddyController may call this twice for one player, so subscribers of
// OnUserBlocked have to cope with repeats.
void BuddyFeature::AddBlockedUser(const BlockedUser& blockedUser) {
    _pendingAddBuddyRequests.erase(blockedUser.UserId);
    GetFeature<UserStateFeature>()->TryAddBlockedUser(blockedUser);
    GetFeature<InboxFeature>()->RemoveFriendRequests(blockedUser.UserId);
    OnUserBlocked.Raise(blockedUser);
}

void BuddyFeature::AddBuddy(BuddyUser buddy) {
    // Copy the id now, because `buddy` is moved from before its last use.
    const int userId = buddy.UserId;
    // From now on, the answer to an earlier fetch that doesn't name this friend can't remove them.
    _requestTracker.NoteChange(std::to_string(userId));
    if (BuddyUser* const known = Find(userId)) *known = std::move(buddy);
    else _friends.Add(userId, std::make_shared<BuddyUser>(std::move(buddy)));
    // Their friend requests are settled now, so they leave the inbox.
    GetFeature<InboxFeature>()->RemoveFriendRequests(userId);
    OnBuddyAddedEvent.Raise(userId);
}

void BuddyFeature::AddBuddyFromMessage(const MailMessage& letter) {
    BuddyUser buddy = BuddyUser::Of(letter);
    // The new friend must not keep pointing to the letter that the request came in.
    buddy.MailMessageId.clear();
    ApplyPresence(buddy);
    AddBuddy(std::move(buddy));
}

void BuddyFeature::SetBuddyRoom(int userId, const BuddyRoom& room) {
    // Stored for strangers too, so that a player who becomes a friend later starts with the right
    // room. The event is raised for them as well.
    _presences[userId].Room = room;
    if (BuddyUser* const buddy = Find(userId)) buddy->BuddyRoom = room;
    OnBuddyRoomChangedEvent.Raise(userId);
}

// Finds the friend by chat session instead of user id and stops at the first match. An unknown
// session changes nothing.
void BuddyFeature::SetBuddieUnreadCount(const std::string& sessionId, int unreadCount) {
    for (const auto& [userId, buddy] : _friends)
        if (buddy->ChatSessionId == sessionId) {
            buddy->UnreadCount = unreadCount;
            return;
        }
}

void BuddyFeature::OnBuddyIsOnline(const pellavo::BuddyIsOnline& push) {
    const int userId = push.userid();
    const stage::UtcTime now = GetService<ServerTimeService>()->GetUtcTime();
    Presence& presence = _presences[userId];
    const stage::UtcTime wentAt = presence.WentOfflineAt;
    presence.IsOnline = push.state();
    presence.Room = BuddyRoom(push.buddyroom());
    // Just going offline sets the time, so the next push that reports the player as online can
    // tell how long they were away.
    if (!push.state()) presence.WentOfflineAt = now;
    BuddyUser* const buddy = Find(userId);
    if (buddy) {
        const bool wasOnline = buddy->IsOnline;
        buddy->IsOnline = presence.IsOnline;
        buddy->BuddyRoom = presence.Room;
        // Repeated offline reports don't move the last login: the time is set just when the friend
        // was online before.
        if (wasOnline && !push.state()) buddy->LastLoginAt = GetService<ServerTimeService>()->Timestamp();
    }
    OnBuddyOnlineChangedEvent.Raise(userId);
    // The event above is raised for strangers too, but a note needs a friend who has come online,
    // the setting turned on and the quiet period over.
    if (!buddy || !push.state() || !BuddyNotifications() || !_onlineNotes.IsOver()) return;
    // A friend who went offline at 12:00:00 and is back at 12:00:20 was away for 20 seconds, so no
    // note is shown. If no offline time was ever recorded, the gap counts from 1970 and the check
    // passes.
    if (now - wentAt < ServerSwap)
        return Debugger::Log("[Feature][BuddyFeature]", "Toaster not showed, assuming it was server swap");
    // Started just when a note is shown, so a suspected server swap doesn't hold back the next
    // friend's note.
    StartQuietPeriod(_onlineNotes);
    ShowNote("ToasterBuddyOnline", *buddy);
}

void BuddyFeature::OnBuddyInRoom(const pellavo::BuddyInRoom& push) {
    const int userId = push.userid();
    SetBuddyRoom(userId, BuddyRoom(push.buddyroom()));
    // A push without a room has replaced the stored room above, but it is no sign of joining one.
    if (!push.has_buddyroom()) return;
    const stage::UtcTime now = GetService<ServerTimeService>()->GetUtcTime();
    stage::UtcTime& leftAt = _presences[userId].LeftRoomAt;
    // Room id 0 or an empty instance id means that the player is in no room. Storing the current
    // time also makes the gap below zero, so leaving brings up no note.
    if (push.buddyroom().roomid() == 0 || push.buddyroom().instanceid().empty()) leftAt = now;

    const auto room = GetFeature<RoomFeature>()->Data();
    // The note is meant for a player who is in a room at this moment, and in the same one. Room
    // ids are compared, not instances.
    const bool isHere =
        GetService<ClientFSM>()->CurrentState()->Is(StateId::Room) && room && room->RoomId == push.buddyroom().roomid();
    const BuddyUser* const buddy = TryGetBuddy(userId);
    if (!isHere || !buddy || !_roomNotes.IsOver()) return;
    // Back after 25 seconds counts as a server swap; from 30 seconds on, the friend is announced.
    if (now - leftAt < ServerSwap)
        return Debugger::Log("[Feature][BuddyFeature]", "Toaster not showed, assuming it was server swap");
    GetSoundService()->LoadAndPlaySound("sfx_friendJoinedRoom");
    StartQuietPeriod(_roomNotes);
    ShowNote("ToasterBuddyInRoom", *buddy);
}

void BuddyFeature::OnBuddyAdd(const pellavo::BuddyAdd& push) {
    Debugger::Log("[Feature][BuddyFeature]", stage::Format("Buddy add event, userId: {0}", push.buddyuserid()));
    _pendingAddBuddyRequests.erase(push.buddyuserid());
    Presence& presence = _presences[push.buddyuserid()];
    // Record this in the presence as well as in the friend, because the next fetch lays the
    // presence over its own data and would otherwise show them as offline.
    presence.IsOnline = true;
    AddBuddy({.UserId = push.buddyuserid(),
        .Name = push.buddy_name(),
        .ProfilePicture = push.buddy_profilepicture(),
        .Fbuid = push.buddy_fbuid(),
        .IsOnline = true,
        .LastName = push.buddy_lastname(),
        .Level = push.buddy_level(),
        .ChatSessionId = push.chatsessionid(),
        // The server may have reported the player's room before they became a friend.
        .BuddyRoom = presence.Room});
    ShowNote("ToasterBuddyRequestAccepted", *TryGetBuddy(push.buddyuserid()));
}

// For removals that are newer than any running fetch: the noted change keeps an older answer from
// adding the friend again.
void BuddyFeature::Lose(int userId) {
    _requestTracker.NoteChange(std::to_string(userId));
    Forget(userId);
}

void BuddyFeature::Forget(int userId) {
    // Remember whether a request was pending, because that alone is reason enough for the event
    // below.
    const bool wasAsked = _pendingAddBuddyRequests.erase(userId) > 0;
    _presences.erase(userId);
    // Remove has to stay on the left: with the operands swapped, a pending request would skip the
    // removal. Nothing is raised for a player who was neither a friend nor asked.
    if (_friends.Remove(userId) || wasAsked) OnBuddyDeletedEvent.Raise(userId);
}

void BuddyFeature::ChangeLevel(int userId, int level) {
    // This level takes precedence over fetched ones until a reconnection resets it.
    _presences[userId].Level = level;
    if (BuddyUser* const buddy = Find(userId)) buddy->Level = level;
    OnBuddyLevelChangedEvent.Raise(userId);
}

std::string BuddyFeature::GetLastLoginString(std::int64_t lastLogin) const {
    const stage::UtcTime now = GetService<ServerTimeService>()->GetUtcTime();
    const stage::UtcTime then = TimeUtils::LongToDateTime(lastLogin);
    // A login a day or more ago gives an empty text.
    if (now - then >= std::chrono::days{1}) return {};
    const DateTimeSpan since = DateTimeSpan::CompareDates(then, now);
    // The units run from the largest to the smallest, and the first count of at least 1 is used.
    // Five hours give "5", the Hour text with an "s", and "ago"; one hour gets no "s"; 40 minutes
    // reach no unit and fall through to the last line.
    for (const auto& [count, unit] : {std::pair(since.Years, &_config->Year), std::pair(since.Months, &_config->Month),
             std::pair(since.Weeks(), &_config->Week), std::pair(since.Days, &_config->Day),
             std::pair(since.Hours, &_config->Hour)})
        if (count >= 1) return stage::Format("{0} {1}{2} ago", count, *unit, count >= 2 ? "s" : "");
    return _config->LessThanAnHour;
}

bool BuddyFeature::BuddyNotifications() {
    // An unset preference reads as -1, and the absolute value makes it count as on, just like 1. A
    // stored 0 turns the notes off.
    return std::abs(stage::Get<stage::Preferences>().GetInt("buddy_notifications", -1)) == 1;
}

float BuddyFeature::Duration() const {
    // The configured cooldown applies just while the configuration is enabled.
    return _config->IsEnabled ? _config->BuddyNotificationsCooldown : DefaultCooldown;
}

void BuddyFeature::StartQuietPeriod(QuietPeriod& period) {
    // Stop a timer that is still running, so that the period starts again at its full length and
    // isn't ended by the old timer.
    if (period.Timer) period.Timer->StopTimer();
    period.Timer = GetTimerService()->StartTimer(Duration(), {}, TimeMode::RealTime);
}

void BuddyFeature::ShowNote(const std::string& note, const BuddyUser& buddy) {
    ShowBuddyToaster(*GetService<ToasterService>(), note, buddy.Name, buddy.Picture());
}

}  // namespace Engine
