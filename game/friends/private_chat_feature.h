// Conversations between two friends: what was said, and what the player has not read yet.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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
    // Minutes after which a line stands apart from the one before.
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

    // Whoever shows chats is asked for the one with this friend.
    void OpenPrivateChat(int userId);
    // Nobody, or the friend whose chat the player looks at. Meanwhile no note tells of new lines.
    void SetCompanion(int userId) {
        if (std::exchange(_companion, userId) != userId) OnCompanionChanged.Raise();
    }
    int Companion() const { return _companion; }

    void FetchHistory(const std::string& sessionId, ResultCallback onComplete = {});
    // The line comes back as a message, also to whoever wrote it.
    void SendMessage(const std::string& message, const std::string& sessionId, ResultCallback onComplete);
    void ReadMessage(const std::string& messageId, const std::string& sessionId, ResultCallback onComplete = {});
    // The oldest first.
    const Messages& GetSessionMessages(const std::string& sessionId) const;
    // As if it had been pushed. A silent one counts as read.
    void AddMessage(const PrivateMessage& message, bool isSilent);

    // Friends who have written and wait.
    int GetNewMessagesUserCount() const;

    // Who has written, and how much of it is unread.
    void FetchSessions();

private:
    void Initialize() override;
    void ApplySessions(const pellavo::ChatSessionsFetchResponse& answer, int question);
    // False when it is here already.
    bool Cache(const PrivateMessage& message);
    void MarkRead(const std::string& sessionId, const std::string& lastId);
    void CountUnread();
    void ShowMessageNote(const PrivateMessage& message);

    std::shared_ptr<const PrivateChatFeatureConfig> _config;
    std::map<std::string, int> _unread;
    Questions _questions;
    // Until the answer and the lines that belong to it are here.
    bool _isCounting = false;
    std::map<std::string, Messages> _messages;
    int _companion = 0;
    TimerPtr _quietPeriod;
};

}  // namespace Engine
