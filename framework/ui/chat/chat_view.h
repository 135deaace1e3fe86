// The window of a chat: its messages, a field to write in, and a button that sends.
//
//     class RoomChatView final : public BaseChatView<RoomChatMessageView> { … };
//     class RoomChatController final : public BaseChatController<RoomChatView> {
//         void InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) override;     // the window stands: fill it
//         void OnSendBtnClicked(const std::string& message) override;                 // also an empty one
//     };
#pragma once

#include "framework/ui/chat/mobile_chat_view.h"

namespace Foundation {

// All that does not depend on the look of a message.
class ChatWindowView : public BaseView<> {
public:
    using SendCallback = std::function<void(const std::string&)>;

    const std::string& EmojiAssetName() const { return _emojiAssetName; }
    const std::string& MessageAssetName() const { return _messageAssetName; }
    const stage::Ref<MobileChatView>& FullScreenChat() const { return _fullScreenChatView; }
    const stage::Ref<stage::RectTransform>& MassageContent() const { return _massagesContent; }

    void Initialize(std::shared_ptr<const stage::Atlas> emojis, SendCallback onSendMessage);
    // What stands in the field goes out, and the field is empty again.
    void OnSendBtnClicked();
    // Pages in a browser keep the small chat.
    virtual bool IsFullScreenChatPlatform() const;

    void OnWake() override;

protected:
    void OnBaseMonoDestroy() override;

    stage::Ref<stage::Button> _sendBtn;
    stage::Ref<stage::InputField> _tmpInputField;
    stage::Ref<stage::RectTransform> _massagesContent;
    stage::Ref<MobileChatView> _fullScreenChatView;

private:
    // The sheet that this chat asks for. Without a name it has no emojis.
    std::string _emojiAssetName;
    std::string _messageAssetName = "MessageView";
    SendCallback _onSendMessage;
    stage::Subscriptions _pressed;

    STAGE_DESCRIBE(ChatWindowView, (BaseView<>), OnSendBtnClicked, _sendBtn, _tmpInputField, _massagesContent,
        _fullScreenChatView, _emojiAssetName, _messageAssetName)
};

template <class TMessageView>
class BaseChatView : public ChatWindowView {
public:
    const stage::Ref<TMessageView>& Prefab() const { return _baseChatMessagePrefab; }

private:
    stage::Ref<TMessageView> _baseChatMessagePrefab;
    STAGE_DESCRIBE(BaseChatView, (ChatWindowView), _baseChatMessagePrefab)
};

class ChatWindowController : public ViewControllerBase {
protected:
    // The window stands. The sheet is empty when there is none, or when it could not be loaded.
    virtual void InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) = 0;
    virtual void OnSendBtnClicked(const std::string& message) = 0;
    void OnViewLoaded() override;
};

template <class TView>
class BaseChatController : public BaseViewController<TView, NoModel, NoModel, ChatWindowController> {};

}  // namespace Foundation
