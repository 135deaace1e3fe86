// Private chats with friends: the messages, and how many of them the player hasn't read yet.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace pellavo {
class ChatSessionsFetchResponse;
class SharedChatMessage;
}  // namespace pellavo

namespace Engine {

struct BuddyUser;

class PrivateChatFeatureConfig final : public BaseFeatureConfig {
public:
    // Minutes after which a message begins a new group.
    int TimegapToConsiderNew = 10;
    STAGE_DESCRIBE(PrivateChatFeatureConfig, (BaseFeatureConfig), TimegapToConsiderNew)
};

struct PrivateMessage {
    static PrivateMessage Of(const pellavo::SharedChatMessage& message);

    std::string Id, SessionId;
    int SenderUserId = 0;
    std::string Message;
    // Milliseconds since 1970.
    std::int64_t CreatedAt = 0;
};

class PrivateChatFeature final : public BaseFeature {
public:
    using Messages = std::vector<std::shared_ptr<const PrivateMessage>>;

    stage::Event<> OnUnreadCountChange;
    stage::Event<const BuddyUser&> OnTryOpenPrivateChat;
    stage::Event<const PrivateMessage&> OnPrivateMessageReceived;
    stage::Event<> OnCompanionChanged;

    bool IsEnabled() const { return _config->IsEnabled; }
    const PrivateChatFeatureConfig& ChatConfig() const { return *_config; }

    // Asks the friends' popup to open the chat with this friend.
    void OpenPrivateChat(int userId);
    // Sets the friend whose chat is open, or 0. While a chat is open, there are no notes about new messages.
    void SetCompanion(int userId) {
        if (std::exchange(_companion, userId) != userId) OnCompanionChanged.Raise();
    }
    int Companion() const { return _companion; }

    void FetchHistory(const std::string& sessionId, ResultCallback onComplete = {});
    // Sends a message to the friend. The chat shows the message when the server sends it back to the player.
    void SendMessage(const std::string& message, const std::string& sessionId, ResultCallback onComplete);
    void ReadMessage(const std::string& messageId, const std::string& sessionId, ResultCallback onComplete = {});
    // Returns the messages of a chat, the oldest first.
    const Messages& GetSessionMessages(const std::string& sessionId) const;
    // Adds a message as if the server had sent it. With `isSilent`, the message counts as read.
    void AddMessage(const PrivateMessage& message, bool isSilent);

    // Returns the number of friends with unread messages.
    int GetNewMessagesUserCount() const;

    // Fetches the number of unread messages in each chat.
    void FetchSessions();

private:
    void Initialize() override;
    void ApplySessions(const pellavo::ChatSessionsFetchResponse& answer, int requestNumber);
    // Returns false if the message is already known, or has no chat.
    bool Cache(const PrivateMessage& message);
    void MarkRead(const std::string& sessionId, const std::string& lastId);
    void CountUnread();
    void ShowMessageNote(const PrivateMessage& message);

    std::shared_ptr<const PrivateChatFeatureConfig> _config;
    std::map<std::string, int> _unread;
    RequestTracker _requestTracker;
    // True while the numbers of unread messages, and then the messages themselves, are being fetched.
    bool _isCounting = false;
    std::map<std::string, Messages> _messages;
    int _companion = 0;
    TimerPtr _quietPeriod;
};

}  // namespace Engine
