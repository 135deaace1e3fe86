/*
 * Runs the chat with one friend at a time. Opening a chat clears the old one, sets the session and
 * the companion, and requests the history. The history and later messages go into one queue, from
 * which each frame turns a few into bubbles. Once the queue is empty, the last message is reported
 * as read. The session id ties late answers to their chat, and an empty one means that no chat is
 * open.
 */
#include "game/friends/popup/private_chat.h"

#include "framework/core/mono_service.h"
#include "framework/core/time_utils.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/friends/friends_feature.h"
#include "game/friends/popup/side_panel.h"
#include "game/friends/private_chat_feature.h"
#include "game/player/blocked_user.h"
#include "game/player/user_state_feature.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/system/dates.h"
#include "stage/widgets/input.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

// A message in a bubble. Only the last message of a group has a tail on its bubble.
class PrivateMessageView final : public BaseView<> {
public:
    stage::Ref<stage::Text> _message, _time;
    stage::Ref<stage::Object> _tail;
    STAGE_DESCRIBE(PrivateMessageView, (BaseView<>), _message, _time, _tail)
};
STAGE_REGISTER(PrivateMessageView);

class PrivateChatView final : public SubView<> {
public:
    stage::Ref<SidePanel> _panel;
    stage::Ref<ProfilePictureView> _profilePicture;
    stage::Ref<stage::Text> _friendName, _friendStatus;
    stage::Ref<stage::InputField> _messageInput;
    stage::Ref<ExtendedButton> _backButton, _sendButton;
    stage::Ref<stage::ScrollView> _scrollArea;
    // Templates for the player's own messages and for the friend's. They stay hidden, and each
    // message gets a copy of one of them.
    stage::Ref<PrivateMessageView> _mine, _senders;
    STAGE_DESCRIBE(PrivateChatView, (SubView<>), _panel, _profilePicture, _friendName, _friendStatus, _messageInput,
        _backButton, _sendButton, _scrollArea, _mine, _senders)
};
REGISTER_SCREEN(PrivateChatView, PrivateChatController);

// The gap has to be exceeded: with 5 minutes, a message 300,000 ms after the previous one still
// belongs to its group, and one after 300,001 ms begins a new group.
bool BeginsNewGroup(const PrivateMessage* previous, const PrivateMessage& message, int minutesBetween) {
    constexpr std::int64_t Minute = 60'000;
    return !previous || previous->SenderUserId != message.SenderUserId ||
           message.CreatedAt - previous->CreatedAt > minutesBetween * Minute;
}

void PrivateChatController::OnViewLoaded() {
    for (const auto& line : {View()->_mine, View()->_senders}) line->GetObject().Hide();
    Keep(View()->_backButton->OnClick.Subscribe([this] { CloseChat(); }));
    Keep(View()->_sendButton->OnClick.Subscribe([this] { Send(); }));
    Keep(View()->_messageInput->OnSubmitted.Subscribe([this](const std::string&) { OnReturn(); }));

    const auto chat = GetFeature<PrivateChatFeature>();
    Keep(chat->OnTryOpenPrivateChat.Subscribe([this](const BuddyUser& buddy) { OpenChat(buddy); }));
    Keep(chat->OnPrivateMessageReceived.Subscribe([this](const PrivateMessage& message) {
        // Ignores messages until the history is there, because ShowHistory() replaces the whole
        // queue and would drop them.
        if (message.SessionId == _session && _hasHistory)
            _waiting.push_back(std::make_shared<const PrivateMessage>(message));
    }));
    const auto buddies = GetFeature<BuddyFeature>();
    const auto showStatus = [this, chat](int userId) {
        if (userId == chat->Companion()) ShowStatus();
    };
    Keep(buddies->OnBuddyOnlineChangedEvent.Subscribe(showStatus));
    Keep(buddies->OnBuddyRoomChangedEvent.Subscribe(showStatus));
    Keep(buddies->OnBuddyDeletedEvent.Subscribe([this, chat](int userId) {
        if (userId == chat->Companion()) CloseChat();
    }));
    Keep(buddies->OnUserBlocked.Subscribe([this, chat](const BlockedUser& blocked) {
        if (blocked.UserId == chat->Companion()) CloseChat();
    }));
    // The friends are fetched again after a lost connection. Reload the open chat then, because it may have missed
    // messages.
    Keep(buddies->OnBuddiesFetched.Subscribe([this, buddies, chat] {
        // The companion stays the same, so OpenChat() keeps the text that the player is typing.
        if (const BuddyUser* const companion = buddies->TryGetBuddy(chat->Companion())) OpenChat(*companion);
    }));
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) {
        AddLines();
        // Let the Return key send the message even if the field has lost the focus. The field reports the key only
        // while it has the focus.
        const auto& input = stage::Get<stage::Input>();
        const bool isReturn = input.WasPressed(stage::Key::Return) || input.WasPressed(stage::Key::KeypadEnter);
        if (isReturn && !View()->_messageInput->IsFocused()) OnReturn();
    }));
}

// Without resetting the companion, the friends list would still mark this friend's chat as open.
void PrivateChatController::OnChildrenDisposed() {
    ReadLastMessage();
    GetFeature<PrivateChatFeature>()->SetCompanion(0);
}

void PrivateChatController::OpenChat(const BuddyUser& buddy) {
    const auto chat = GetFeature<PrivateChatFeature>();
    // Has to come before SetCompanion(), because it compares with the previous companion. A draft
    // for one friend must not end up in the chat with another.
    if (chat->Companion() != buddy.UserId) View()->_messageInput->SetText("");
    Clear();
    _session = buddy.ChatSessionId;
    chat->SetCompanion(buddy.UserId);
    PlayerPicture face = buddy.Picture();
    face.UserId = buddy.UserId;
    View()->_profilePicture->Show(face);
    View()->_friendName->SetText(buddy.Name);
    // Needs the new companion, whose status it looks up.
    ShowStatus();
    View()->_panel->Open();
    // The answer may arrive after the player has switched to another chat. The copied session id
    // then differs from the current one, and the answer is ignored.
    chat->FetchHistory(_session, WhileAlive([this, session = _session](const Result<>&) {
        if (session == _session) ShowHistory();
    }));
}

void PrivateChatController::CloseChat() {
    Clear();
    // Send() does nothing while this is empty, and a late history answer no longer matches.
    _session.clear();
    GetFeature<PrivateChatFeature>()->SetCompanion(0);
    View()->_messageInput->SetText("");
    View()->_panel->Close();
}

// The order matters: the last message has to be reported as read before it is forgotten. The lines
// and the last message are reset together, because AddLine() relies on a line being there whenever
// there is a last message.
void PrivateChatController::Clear() {
    ReadLastMessage();
    for (const auto& line : std::exchange(_lines, {})) line->GetObject().Destroy();
    _waiting.clear();
    _last = nullptr;
    _hasHistory = false;
}

// Shows the latest messages. If the history couldn't be fetched, shows those that the client already has.
void PrivateChatController::ShowHistory() {
    constexpr std::ptrdiff_t Shown = 20;
    const auto& messages = GetFeature<PrivateChatFeature>()->GetSessionMessages(_session);
    _hasHistory = true;
    // Of 35 messages, this takes those from index 15 on; of 7, all of them. The minimum keeps the
    // start from going before the beginning of the list.
    _waiting.assign(messages.end() - std::min(std::ssize(messages), Shown), messages.end());
}

// Creates at most four bubbles in a frame, so 20 messages are spread over five frames.
void PrivateChatController::AddLines() {
    constexpr int InAFrame = 4;
    // Without this, each idle frame would report the last message again and reset the scroll
    // position, so the player couldn't read older messages.
    if (_waiting.empty()) return;
    for (int i = 0; i < InAFrame && !_waiting.empty(); ++i) {
        AddLine(_waiting.front());
        _waiting.pop_front();
    }
    // Waits for the rest of the queue, so that reading and scrolling happen once for the batch.
    if (!_waiting.empty()) return;
    ReadLastMessage();
    GetMonoService()->WaitForLateUpdateFrames(2, WhileAlive([this] { View()->_scrollArea->SetVerticalPosition(0); }));
}

void PrivateChatController::AddLine(const Message& message) {
    const bool isMine = message->SenderUserId == GetFeature<UserStateFeature>()->GetUserId();
    const int gap = GetFeature<PrivateChatFeature>()->ChatConfig().TimegapToConsiderNew;
    const bool beginsNewGroup = BeginsNewGroup(_last.get(), *message, gap);
    // The message continues the group, so the bubble before it is no longer the last one and loses
    // its tail. There is such a bubble, because the first message of a chat begins a new group.
    if (!beginsNewGroup) _lines.back()->_tail->Hide();
    const auto line = ShowCopy(isMine ? *View()->_mine : *View()->_senders);
    line->_message->SetText(message->Message);
    // Only the first message of a group shows its time.
    line->_time->GetObject().SetActive(beginsNewGroup);
    // Treats the local clock time as if it were UTC, so that the text shows local time: 12:05 UTC
    // is printed as 14:05 for a player two hours ahead.
    line->_time->SetText(stage::DateText(
        stage::UtcTime(stage::ToLocalTime(TimeUtils::LongToDateTime(message->CreatedAt)).time_since_epoch()), "H:mm"));
    _lines.push_back(line);
    _last = message;
}

void PrivateChatController::ReadLastMessage() {
    // There is no last message before the first bubble appears, nor after Clear().
    if (_last) GetFeature<PrivateChatFeature>()->ReadMessage(_last->Id, _last->SessionId);
}

void PrivateChatController::ShowStatus() {
    const auto* const buddy = GetFeature<BuddyFeature>()->TryGetBuddy(GetFeature<PrivateChatFeature>()->Companion());
    // If the companion isn't among the friends, the previous status stays.
    if (!buddy) return;
    const FriendStatus status = GetFeature<FriendsFeature>()->GetFriendStatus(*buddy);
    View()->_friendStatus->SetText(status.Status);
    View()->_friendStatus->SetColor(status.StatusColor);
}

// Sends the message if the player could also press the send button now. If something covers that button, the Return key
// is meant for what covers it.
void PrivateChatController::OnReturn() {
    // Looks at what is in front at the centre of the send button. Only something inside this
    // chat's view lets the message through.
    const stage::RectTransform& button = *View()->_sendButton->GetRect();
    const stage::Object* const front = stage::Get<stage::Pointers>().ObjectAt(
        stage::Camera::WorldToScreen(button.PointToWorld(button.LocalRect().Center())));
    if (front && front->IsChildOf(View()->GetObject())) Send();
}

void PrivateChatController::Send() {
    const std::string text = View()->_messageInput->GetText();
    // Refuses text of spaces and line breaks only. Other text is sent as typed, including spaces
    // at its ends.
    if (_session.empty() || text.find_first_not_of(" \r\t\n") == std::string::npos) return;
    // Empties the field before the answer is known, so the callback keeps copies of the text and
    // the session in case sending fails.
    View()->_messageInput->SetText("");
    View()->_messageInput->Focus();
    GetFeature<PrivateChatFeature>()->SendMessage(
        text, _session, WhileAlive([this, text, session = _session](const Result<>& sent) {
            if (sent.Success()) return GetSoundService()->LoadAndPlaySound("sfx_send_msg");
            // The message couldn't be sent. Put its text back into the field, unless the player has begun another
            // message.
            if (session == _session && View()->_messageInput->GetText().empty()) View()->_messageInput->SetText(text);
        }));
}

}  // namespace Engine
