// The window of a chat: its messages, an input field, and a button that sends the text.
//
//     class RoomChatView final : public BaseChatView<RoomChatMessageView> { … };
//     class RoomChatController final : public BaseChatController<RoomChatView> {
//         void InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) override;     // the window is loaded: fill it
//         void OnSendBtnClicked(const std::string& message) override;                 // `message` may be empty
//     };
#pragma once

#include "framework/ui/chat/mobile_chat_view.h"

namespace Foundation {

// The part of a chat window that doesn't depend on the class of its messages.
class ChatWindowView : public BaseView<> {
public:
    using SendCallback = std::function<void(const std::string&)>;

    const std::string& EmojiAssetName() const { return _emojiAssetName; }
    const std::string& MessageAssetName() const { return _messageAssetName; }
    const stage::Ref<MobileChatView>& FullScreenChat() const { return _fullScreenChatView; }
    const stage::Ref<stage::RectTransform>& MassageContent() const { return _massagesContent; }

    void Initialize(std::shared_ptr<const stage::Atlas> emojis, SendCallback onSendMessage);
    // Sends the text in the input field and clears the field.
    void OnSendBtnClicked();
    // Whether the full-screen chat opens when the player selects the input field. False in a browser.
    virtual bool IsFullScreenChatPlatform() const;

    void OnWake() override;

protected:
    void OnBaseMonoDestroy() override;

    stage::Ref<stage::Button> _sendBtn;
    stage::Ref<stage::InputField> _tmpInputField;
    stage::Ref<stage::RectTransform> _massagesContent;
    stage::Ref<MobileChatView> _fullScreenChatView;

private:
    // The asset with this chat's emojis. Empty for a chat without emojis.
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
    // Called when the window has been loaded. `emojis` is null if the chat has none, or if they could not be loaded.
    virtual void InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) = 0;
    virtual void OnSendBtnClicked(const std::string& message) = 0;
    void OnViewLoaded() override;
};

template <class TView>
class BaseChatController : public BaseViewController<TView, NoModel, NoModel, ChatWindowController> {};

}  // namespace Foundation
