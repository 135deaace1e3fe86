// What two friends have written to each other, and a field to go on in. One at a time, inside the friends' popup.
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

// Whether a line begins something new: nobody has spoken before, somebody else has, or it was long ago.
bool OpensGroup(const PrivateMessage* previous, const PrivateMessage& message, int minutesBetween);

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

    // Empty while no chat is open.
    std::string _session;
    // Those that have come before it are among them.
    bool _hasHistory = false;
    // To be shown, a few in each frame.
    std::deque<Message> _waiting;
    Message _last;
    std::vector<stage::Ref<PrivateMessageView>> _lines;
};

}  // namespace Engine
