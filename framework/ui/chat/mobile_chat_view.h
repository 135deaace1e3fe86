// A chat that fills the screen, so that the keyboard of a phone leaves room for it. It opens when the small chat's
// field is selected. Its field stands above the lines, the newest first; on devices with real keys below them, the
// newest last.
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

    // With what is still written in it.
    stage::Event<const std::string&> OnHidden;

    // Closed until somebody shows it. The callback gets what is written here.
    void Init(
        std::function<void(const std::string&)> onMobileSendBtnClicked, std::shared_ptr<const stage::Atlas> emojis);
    // Ready to write in.
    void Show();
    void Hide();
    // What is written here.
    void Send();
    bool IsShown() const { return _isKeyboardActive; }

    stage::Ref<BaseChatMessageView> CreateNewMessage(Message data, stage::UtcTime messageTime, bool isFirst);
    // For a view that somebody else made below ContentRect. What comes first is new: who reads the newest lines, or has
    // written this one, sees it, and who reads old ones goes on reading.
    void AddMessage(BaseChatMessageView& view, Message data, stage::UtcTime messageTime, bool isFirst);
    // Nothing for an unknown message.
    stage::RectTransform* TryGetMessageRect(const Message& data) const;
    void RemoveMessagesFromUser(int userId);
    void ChangeMessagesTheme(const std::string& newTheme);
    // Only what this user wrote, until UnFilterUser.
    void FilterUser(int userId);
    void UnFilterUser();

    void OnWake() override;
    void OnUpdate() override;

private:
    void TurnOver();
    void ScrollToNewest() { _scrollRect->SetVerticalPosition(_isFieldBelow ? 0.0f : 1.0f); }
    void EnableChat(bool enable);
    // How far the player has gone back.
    float ReadBack() const;

    stage::Ref<stage::RectTransform> _contentParentTransform;
    stage::Ref<stage::ScrollView> _scrollRect;
    stage::Ref<stage::RectTransform> _contentRect;
    stage::Ref<BaseChatMessageView> _fullScreenMessagePrefab;
    stage::Ref<stage::Image> _fullScreenBgImage;
    stage::Ref<stage::InputField> _tmpInputField;
    stage::Ref<stage::Button> _closeButton;
    stage::Ref<stage::Object> _filterActiveGroup;
    stage::Ref<stage::Text> _filteredUserNameText;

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
        _filteredUserNameText)
};

}  // namespace Foundation
