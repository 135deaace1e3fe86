// The chat with a friend, inside the friends' popup: the messages, and a field to write in. Only one chat is open at a
// time.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class PrivateChatView;
class PrivateMessageView;
struct BuddyUser;
struct PrivateMessage;

// Whether a message begins a new group. It does if it is the first message, if the previous message is from another
// sender, or if the two are more than `minutesBetween` minutes apart.
bool BeginsNewGroup(const PrivateMessage* previous, const PrivateMessage& message, int minutesBetween);

class PrivateChatController final : public BaseViewController<PrivateChatView> {
    using Message = std::shared_ptr<const PrivateMessage>;

    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void OpenChat(const BuddyUser& buddy);
    void CloseChat();
    void Clear();
    void ShowHistory();
    void AddLines();
    void AddLine(const Message& message);
    void ReadLastMessage();
    void ShowStatus();
    void OnReturn();
    void Send();

    // The id of the open chat. Empty while no chat is open.
    std::string _session;
    // Whether the history is being shown. Messages that arrive earlier aren't added one by one: the history contains
    // them.
    bool _hasHistory = false;
    // Messages that are still to be shown, a few in each frame.
    std::deque<Message> _waiting;
    Message _last;
    std::vector<stage::Ref<PrivateMessageView>> _lines;
};

}  // namespace Engine
