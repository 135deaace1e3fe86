// One line of the room's chat.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/chat/chat_message.h"
#include "framework/ui/widgets/sprite_animator.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Engine {

struct ChatModel;

// How lines look in one theme of the room.
struct ThemeChatMessageObjects {
    std::string ThemeName;
    stage::Color ThemeTextColor;
    stage::Ref<stage::Object> UserBgImage, OtherBgImage;
    STAGE_DESCRIBE(ThemeChatMessageObjects, (), ThemeName, ThemeTextColor, UserBgImage, OtherBgImage)
};

class RoomChatMessageView final : public BaseChatMessageView {
public:
    const stage::Ref<stage::Button>& MessageButton() const { return _messageButton; }
    // Null for a line of text.
    SpriteAnimator* PlayingGif() const { return _gif && _gif->GetObject().IsActive() ? _gif.Get() : nullptr; }

    // Call this before SetMassage.
    void InitChatMessage(const ChatModel& model);
    void SetMassage(const std::string& userName, const std::string& message, bool isUserOwnMessage,
        stage::UtcTime messageTime) override;
    void UpdateTheme(const std::string& newTheme) override;

private:
    stage::Ref<stage::Button> _messageButton;
    stage::Ref<stage::Text> _timeText;
    stage::Ref<stage::Image> _colorDot;
    stage::Ref<SpriteAnimator> _gif;
    std::vector<ThemeChatMessageObjects> _themeChatMessageObjects;

    STAGE_DESCRIBE(RoomChatMessageView, (BaseChatMessageView), _messageButton, _timeText, _colorDot, _gif,
        _themeChatMessageObjects)
};

// Shortens a player's name for the chat. The result still has to be escaped.
std::string PrettifyUserName(const std::string& name);

}  // namespace Engine
