// One message of a chat, and how it shows. Each chat has its own look: a view derived from BaseChatMessageView.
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

    // Nothing for a chat without emojis.
    void Init(std::shared_ptr<const stage::Atlas> emojis) { _emojis = std::move(emojis); }
    const std::string& Text() const { return _messageText->GetText(); }

    virtual void SetMassage(const std::string& /*userName*/, const std::string& /*message*/, bool /*isUserOwnMessage*/,
        stage::UtcTime /*messageTime*/) {}
    virtual void UpdateTheme(const std::string& /*newTheme*/) {}

protected:
    // What somebody wrote, for a label that knows tags: his emojis are shown, all other tags as they were typed.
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
