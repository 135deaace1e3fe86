// A chat message and its view. Each kind of chat has its own view, derived from BaseChatMessageView.
#pragma once

#include <string>

#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "stage/core/clock.h"
#include "stage/screen/text.h"

namespace Foundation {

struct BaseChatMessageData {
    int UserId = 0;
    std::string UserName;
    std::string Message;
    bool IsUserOwnMessage = false;
    std::string ProfilePictureId;
    // The sender's id in the social network.
    std::string Fbuid;
    int Level = 0;
};

class BaseChatMessageView : public BaseView<> {
public:
    stage::Color MessageColor;

    // Sets the emojis that messages can contain. Null for a chat without emojis.
    void Init(std::shared_ptr<const stage::Atlas> emojis) { _emojis = std::move(emojis); }
    const std::string& Text() const { return _messageText->GetText(); }

    virtual void SetMassage(const std::string& /*userName*/, const std::string& /*message*/, bool /*isUserOwnMessage*/,
        stage::UtcTime /*messageTime*/) {}
    virtual void UpdateTheme(const std::string& /*newTheme*/) {}

protected:
    // Converts a player's text for a label with rich text. Emojis become images, and tags appear as they were typed.
    std::string EscapeChatText(std::string_view text) const;

    stage::Ref<stage::Text> _messageText;

private:
    std::shared_ptr<const stage::Atlas> _emojis;

    STAGE_DESCRIBE(BaseChatMessageView, (BaseView<>), MessageColor, _messageText)
};

template <class TView>
class BaseChatMessageController : public BaseViewController<TView> {
public:
    void Init(std::shared_ptr<const stage::Atlas> emojis) { this->View()->Init(std::move(emojis)); }

protected:
    void OnViewLoaded() override {}
};

}  // namespace Foundation
