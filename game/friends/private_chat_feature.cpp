/*
 * Keeps the messages of each chat in memory, sorted by time, with an unread number for each chat.
 * Server pushes, fetched histories and AddMessage all go through Cache, which drops duplicates.
 * The unread numbers come from FetchSessions and are then adjusted by AddMessage, MarkRead and
 * FetchHistory; CountUnread passes them on to the friends and to the button. Pushes and read
 * answers can arrive while the numbers are being fetched. _isCounting marks that time, and a
 * change during it can start a new fetch, whose request number makes older answers void.
 */
#include "game/friends/private_chat_feature.h"

#include <algorithm>

#include "framework/core/ab_testing_service.h"
#include "framework/core/operations_queue.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/sound_service.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_toaster.h"
#include "game/friends/buddy_user.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "protocol/cmdDataChatHistoryFetch.pb.h"
#include "protocol/cmdDataChatMessage.pb.h"
#include "protocol/cmdDataChatMessageRead.pb.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataChatSessionsFetch.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

STAGE_REGISTER(PrivateChatFeatureConfig);

namespace {

constexpr double SecondsUntilNextTry = 10;

}  // namespace

// The sender's id arrives as text. If it can't be read as a number, it becomes 0.
PrivateMessage PrivateMessage::Of(const pellavo::SharedChatMessage& message) {
    return {.Id = message.id(),
        .SessionId = message.sessionid(),
        .SenderUserId = stage::ReadNumber<int>(message.senderuserid()).value_or(0),
        .Message = message.message(),
        .CreatedAt = message.createdat()};
}

void PrivateChatFeature::Initialize() {
    _config = GetConfig<PrivateChatFeatureConfig>();
    Keep(GetSocketService()->Register<pellavo::ChatMessage>([this](const auto& push) {
        const PrivateMessage message = PrivateMessage::Of(push.Data().message());
        // The server also pushes the player's own messages. They are added silently, so that they
        // don't count as unread.
        AddMessage(message, message.SenderUserId == GetFeature<UserStateFeature>()->GetUserId());
    }));
    const auto buddies = GetFeature<BuddyFeature>();
    Keep(buddies->OnBuddiesFetched.Subscribe([this] { FetchSessions(); }));
    // Fetch the chats when a friend is added: the two players may have been friends before, and messages from that time
    // may still be unread.
    Keep(buddies->OnBuddyAddedEvent.Subscribe([this](int) { FetchSessions(); }));
    // The three events pass different arguments. The lambda takes and ignores them, because the
    // whole count is made anew each time.
    const auto count = [this](auto&&...) { CountUnread(); };
    Keep(buddies->OnBuddyDeletedEvent.Subscribe(count));
    Keep(buddies->OnUserBlocked.Subscribe(count));
    Keep(buddies->OnUserUnblocked.Subscribe(count));
}

void PrivateChatFeature::FetchSessions() {
    const auto ids = GetFeature<BuddyFeature>()->GetSessionIds();
    if (!GetService<ABTestingService>()->FlagEnabled("new_friends") || ids.empty()) return;
    pellavo::ChatSessionsFetchRequest request;
    request.mutable_sessionids()->Add(ids.begin(), ids.end());
    // If two fetches overlap, only the answer to the later one is applied. The earlier one returns
    // at once, without touching _isCounting, which by then belongs to the later fetch.
    const int requestNumber = _requestTracker.BeginRequest();
    _isCounting = true;
    GetSocketService()->Emit<pellavo::ChatSessionsFetchResponse>(request, WhileAlive([this, requestNumber](
                                                                                         const auto& answer) {
        if (!_requestTracker.IsLatest(requestNumber)) return;
        if (answer.Success()) return ApplySessions(answer.Data(), requestNumber);
        _isCounting = false;
        Debugger::Log("[Feature][PrivateChat] ChatSessionsFetchResponse response failed");
        GetTimerService()->StartTimer(SecondsUntilNextTry, WhileAlive([this] { FetchSessions(); }), TimeMode::RealTime);
    }));
}

// Replaces the stored numbers with the server's, then fetches the history of each chat that has
// unread messages. The histories are needed because GetNewMessagesUserCount leaves out friends
// whose messages aren't in memory.
void PrivateChatFeature::ApplySessions(const pellavo::ChatSessionsFetchResponse& answer, int requestNumber) {
    OperationsQueue histories;
    for (const auto& session : answer.usersessions()) {
        _unread[session.sessionid()] = session.unreadcount();
        if (session.unreadcount() > 0)
            histories.AndOptional(
                [this, id = session.sessionid()](ResultCallback done) { FetchHistory(id, std::move(done)); });
    }
    histories
        .Finally(WhileAlive([this, requestNumber](const Result<>&) {
            // If a newer fetch has begun meanwhile, the flag stays set until that one ends. The
            // count is still updated with what has arrived so far.
            if (_requestTracker.IsLatest(requestNumber)) _isCounting = false;
            CountUnread();
        }))
        .Run("Fetch private chats");
}

void PrivateChatFeature::OpenPrivateChat(int userId) {
    if (const BuddyUser* const buddy = GetFeature<BuddyFeature>()->TryGetBuddy(userId))
        return OnTryOpenPrivateChat.Raise(*buddy);
    Debugger::LogError("[Feature][PrivateChat] Can't find friend!", " Sender id: " + std::to_string(userId));
}

// Adds the fetched messages to those already in memory, so fetching the same history twice does no
// more than the first time. The test for an empty history looks at the memory, not at the answer:
// a message that was pushed earlier keeps the unread number as it is.
void PrivateChatFeature::FetchHistory(const std::string& sessionId, ResultCallback onComplete) {
    pellavo::ChatHistoryFetchRequest request;
    request.set_sessionid(sessionId);
    GetSocketService()->Emit<pellavo::ChatHistoryFetchResponse>(
        request, WhileAlive([this, sessionId, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Success())
                for (const auto& message : answer.Data().messages()) Cache(PrivateMessage::Of(message));
            else Debugger::Log("[Feature][PrivateChat] Chat history fetch failed", "Session:" + sessionId);
            // If the history is empty, the unread messages have been deleted: set their number to 0.
            if (answer.Success() && GetSessionMessages(sessionId).empty() && std::exchange(_unread[sessionId], 0) > 0)
                CountUnread();
            if (onComplete) onComplete(answer);
        }));
}

void PrivateChatFeature::SendMessage(
    const std::string& message, const std::string& sessionId, ResultCallback onComplete) {
    pellavo::ChatMessageSendRequest request;
    request.set_sessionid(sessionId);
    request.set_message(message);
    GetSocketService()->Emit<pellavo::ChatMessageSendResponse>(
        request, stage::InAnyCase([sessionId, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Failed())
                Debugger::Log("[Feature][PrivateChat] ChatMessageSendResponse error", "Session:" + sessionId);
            onComplete(answer);
        }));
}

// The unread number changes only when the answer arrives, not when the request is sent. onComplete
// gets the answer as it came, so it sees a refusal even where the refusal is ignored here.
void PrivateChatFeature::ReadMessage(
    const std::string& messageId, const std::string& sessionId, ResultCallback onComplete) {
    pellavo::ChatMessageReadRequest request;
    request.set_sessionid(sessionId);
    request.set_messageid(messageId);
    GetSocketService()->Emit<pellavo::ChatMessageReadResponse>(
        request, WhileAlive([this, messageId, sessionId, onComplete = std::move(onComplete)](const auto& answer) {
            // Ignore a refusal for the Messenger's chat: the server may not know of it.
            const BuddyUser* const mascot =
                GetFeature<BuddyFeature>()->TryGetBuddy(GetFeature<QuibbBuddyFeature>()->GetQuibbId());
            if (answer.Success() || (mascot && mascot->ChatSessionId == sessionId)) MarkRead(sessionId, messageId);
            else
                Debugger::Log("[Feature][PrivateChat] Message read failed! ",
                    "Message id: " + messageId + " Session: " + sessionId);
            if (onComplete) onComplete(answer);
        }));
}

// Marks messages as read, up to and including `lastId`. Later ones stay unread.
void PrivateChatFeature::MarkRead(const std::string& sessionId, const std::string& lastId) {
    const Messages& messages = GetSessionMessages(sessionId);
    const auto last = std::ranges::find(messages, lastId, [](const auto& message) { return message->Id; });
    const int player = GetFeature<UserStateFeature>()->GetUserId();
    // Counting starts at the last read message, which is itself left out, as are the player's own
    // messages. With messages a, b, c and d, where b is the last read and d is the player's, only
    // c is left and the number becomes 1.
    const auto left = std::count_if(last, messages.end(),
        [&](const auto& message) { return message->Id != lastId && message->SenderUserId != player; });
    const auto unread = _unread.find(sessionId);
    // The number must not grow: the player may have read more before this answer arrived.
    if (unread != _unread.end() && left < unread->second) {
        unread->second = static_cast<int>(left);
        CountUnread();
    }
    // The fetch that is under way may bring a number from before this reading. A new one replaces
    // it.
    if (_isCounting) FetchSessions();
}

// An unknown chat gives a shared empty list and isn't added to the map. The result is a reference
// to the live list: Cache may insert into it, so don't keep iterators across calls that can add
// messages.
const PrivateChatFeature::Messages& PrivateChatFeature::GetSessionMessages(const std::string& sessionId) const {
    static const Messages none;
    const auto found = _messages.find(sessionId);
    return found == _messages.end() ? none : found->second;
}

bool PrivateChatFeature::Cache(const PrivateMessage& message) {
    if (message.SessionId.empty()) {
        Debugger::LogError(
            "[Feature][PrivateChat] CacheMessage Failed", "Message sessionId is empty message ID: " + message.Id);
        return false;
    }
    Messages& messages = _messages[message.SessionId];
    if (std::ranges::any_of(messages, [&](const auto& other) { return other->Id == message.Id; })) return false;
    // The search goes from the right place in time, not from the order of arrival. With times 100
    // and 200 in memory, a message from 150 goes between them, and another one from 200 goes after
    // the first.
    const auto place =
        std::ranges::upper_bound(messages, message.CreatedAt, {}, [](const auto& other) { return other->CreatedAt; });
    messages.insert(place, std::make_shared<const PrivateMessage>(message));
    return true;
}

void PrivateChatFeature::AddMessage(const PrivateMessage& message, bool isSilent) {
    // Cache comes first, because CountUnread below counts a friend only if the chat already has a
    // message in memory.
    const bool isNew = Cache(message);
    // Fetch the numbers of unread messages again if it is unclear whether they include this message: it was already in
    // a fetched history, or the numbers are being fetched right now.
    if (!isSilent && (!isNew || _isCounting)) FetchSessions();
    // A known message raises no event and shows no note. This keeps a push from being reported
    // twice after its history has been fetched.
    if (!isNew) return;
    if (!isSilent) {
        ++_unread[message.SessionId];
        CountUnread();
    }
    OnPrivateMessageReceived.Raise(message);
    ShowMessageNote(message);
}

void PrivateChatFeature::CountUnread() {
    const auto buddies = GetFeature<BuddyFeature>();
    // The friends must get their numbers before the next line, since GetNewMessagesUserCount reads
    // them from the friends and not from _unread.
    for (const auto& [sessionId, count] : _unread) buddies->SetBuddieUnreadCount(sessionId, count);
    const int count = IsEnabled() ? GetNewMessagesUserCount() : 0;
    GetFeature<ButtonCounts>()->Set(BingoActions::ShowFriendsList, *this, count);
    OnUnreadCountChange.Raise();
}

// Counts friends, not messages: two friends with 5 and 1 unread messages give 2. Blocked friends
// are left out, which is why blocking and unblocking lead to a new count.
int PrivateChatFeature::GetNewMessagesUserCount() const {
    const auto player = GetFeature<UserStateFeature>();
    const auto friends = GetFeature<BuddyFeature>()->Friends();
    return static_cast<int>(std::ranges::count_if(friends, [&](const auto& buddy) {
        return buddy->UnreadCount > 0 && !GetSessionMessages(buddy->ChatSessionId).empty() &&
               !player->IsUserBlocked(buddy->UserId);
    }));
}

void PrivateChatFeature::ShowMessageNote(const PrivateMessage& message) {
    const auto buddies = GetFeature<BuddyFeature>();
    const BuddyUser* const sender = buddies->TryGetBuddy(message.SenderUserId);
    const bool isQuiet = _quietPeriod && _quietPeriod->IsActive();
    if (!sender || isQuiet || _companion || !BuddyFeature::BuddyNotifications()) return;
    const auto quibb = GetFeature<QuibbBuddyFeature>();
    if (quibb->IsQuibb(sender->UserId) && quibb->IsQuibbOn() && quibb->IsQuibbJoined()) return;
    // The timer has nothing to do when it ends; only whether it is active matters. It starts only
    // when a note is shown, so messages that arrive during the quiet period don't prolong it.
    _quietPeriod = GetTimerService()->StartTimer(buddies->Duration(), {}, TimeMode::RealTime);
    ShowBuddyToaster(*GetService<ToasterService>(), "ToasterBuddyMessage", sender->Name, sender->Picture());
    GetSoundService()->LoadAndPlaySound("sfx_msg_received_chatClosed");
}

}  // namespace Engine
