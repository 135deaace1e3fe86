// A chat that fills the screen, because the keyboard of a phone would leave too little room for the small chat. It
// opens when the player selects the field of the small chat. On a phone, its field is at the top, with the newest
// message first. On a device with a real keyboard, the field is at the bottom, and the newest message is the last.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/ui/chat/chat_message.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

class MobileChatView : public BaseView<> {
public:
    using Message = std::shared_ptr<const BaseChatMessageData>;

    const stage::Ref<stage::ScrollView>& Scroll() const { return _scrollRect; }
    const stage::Ref<stage::RectTransform>& ContentRect() const { return _contentRect; }
    const stage::Ref<BaseChatMessageView>& FullScreenMessagePrefab() const { return _fullScreenMessagePrefab; }

    // Raised when the chat closes, with the text that is still in its field.
    stage::Event<const std::string&> OnHidden;

    // Sets up the chat, which stays closed until Show is called. `onMobileSendBtnClicked` is called with each text that
    // the player sends from this chat.
    void Init(
        std::function<void(const std::string&)> onMobileSendBtnClicked, std::shared_ptr<const stage::Atlas> emojis);
    // Opens the chat and selects its input field.
    void Show();
    void Hide();
    // Sends the text in the input field.
    void Send();
    bool IsShown() const { return _isKeyboardActive; }

    stage::Ref<BaseChatMessageView> CreateNewMessage(Message data, stage::UtcTime messageTime, bool isFirst);
    // Shows a message in a view that the caller has created below ContentRect. `isFirst` is true for a new message, and
    // false for one that is older than all others. While the player is reading old messages, the list stays where it
    // is, unless the new message is the player's own.
    void AddMessage(BaseChatMessageView& view, Message data, stage::UtcTime messageTime, bool isFirst);
    // Returns the rectangle of a message. Null if the message is unknown.
    stage::RectTransform* TryGetMessageRect(const Message& data) const;
    void RemoveMessagesFromUser(int userId);
    void ChangeMessagesTheme(const std::string& newTheme);
    // Hides the messages of all other users until UnFilterUser is called. If those users send new messages, the caller
    // has to hide them.
    void FilterUser(int userId);
    void UnFilterUser();

    void OnWake() override;
    void OnUpdate() override;

private:
    void AdaptToKeyboard();
    void ScrollToNewest() { _scrollRect->SetVerticalPosition(_isFieldBelow ? 0.0f : 1.0f); }
    void EnableChat(bool enable);
    // Returns how far the player has scrolled back from the newest message.
    float ScrolledBackBy() const;

    stage::Ref<stage::RectTransform> _contentParentTransform;
    stage::Ref<stage::ScrollView> _scrollRect;
    stage::Ref<stage::RectTransform> _contentRect;
    stage::Ref<BaseChatMessageView> _fullScreenMessagePrefab;
    stage::Ref<stage::Image> _fullScreenBgImage;
    stage::Ref<stage::InputField> _tmpInputField;
    stage::Ref<stage::Button> _closeButton;
    stage::Ref<stage::Object> _filterActiveGroup;
    stage::Ref<stage::Text> _filteredUserNameText;
    // The place on an upright screen, if the device has a real keyboard. The chat then needs less room.
    stage::Ref<stage::RectTransform> _placeWithKeyboard;

    struct Entry {
        Message data;
        stage::Ref<BaseChatMessageView> view;
    };
    std::vector<Entry> _massages;
    std::function<void(const std::string&)> _onMobileSendBtnClicked;
    std::shared_ptr<const stage::Atlas> _emojis;
    bool _isKeyboardActive = false;
    bool _isFieldBelow = false;
    stage::Subscriptions _pressed;

    STAGE_DESCRIBE(MobileChatView, (BaseView<>), Show, Hide, Send, UnFilterUser, _contentParentTransform, _scrollRect,
        _contentRect, _fullScreenMessagePrefab, _fullScreenBgImage, _tmpInputField, _closeButton, _filterActiveGroup,
        _filteredUserNameText, _placeWithKeyboard)
};

}  // namespace Foundation
