/*
 * Connects a chat's input to whoever sends the messages, and prepares the window after its view
 * has loaded. The controller first loads the emojis, then gives them to the view together with a
 * send callback, and finally calls InitRoomChat. From then on, a pressed button or a submitted
 * field passes its text through the view to the controller. The full-screen chat gets the same
 * callback, so its texts arrive in the same place.
 */
#include "framework/ui/chat/chat_view.h"

#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/ui/chat/chat_service.h"

namespace Foundation {

STAGE_REGISTER(ChatWindowView);

void ChatWindowView::OnWake() {
    if (_sendBtn) _pressed += _sendBtn->OnClick.Subscribe([this] { OnSendBtnClicked(); });
    if (!_tmpInputField) return;
    _pressed += _tmpInputField->OnSubmitted.Subscribe([this](const std::string&) { OnSendBtnClicked(); });
    _pressed += _tmpInputField->OnSelected.Subscribe([this](const std::string&) {
        if (_fullScreenChatView && IsFullScreenChatPlatform()) _fullScreenChatView->Show();
    });
    // When the full-screen chat closes, copy the unsent text from its field into the field of this small chat.
    if (_fullScreenChatView)
        _pressed +=
            _fullScreenChatView->OnHidden.Subscribe([this](const std::string& text) { _tmpInputField->SetText(text); });
}

bool ChatWindowView::IsFullScreenChatPlatform() const {
    const auto device = GetService<DeviceService>();
    // Without a device service, the platform counts as one with a full-screen chat.
    return !device || device->CurrentPlatform() != PlatformType::WebGL;
}

void ChatWindowView::Initialize(std::shared_ptr<const stage::Atlas> emojis, SendCallback onSendMessage) {
    // Copied here and moved only below, because the full-screen chat needs the atlas too.
    if (_tmpInputField) _tmpInputField->SetEmojis(emojis);
    _onSendMessage = std::move(onSendMessage);
    if (_fullScreenChatView && IsFullScreenChatPlatform()) _fullScreenChatView->Init(_onSendMessage, std::move(emojis));
}

void ChatWindowView::OnSendBtnClicked() {
    if (_onSendMessage) _onSendMessage(std::string(_tmpInputField->GetText()));
    _tmpInputField->SetText("");
}

void ChatWindowView::OnBaseMonoDestroy() {
    // Destroy the full-screen chat too: it may be below another object, and wouldn't disappear with this view.
    if (_fullScreenChatView && _fullScreenChatView->IsShown()) _fullScreenChatView->GetObject().Destroy();
    BaseView::OnBaseMonoDestroy();
}

void ChatWindowController::OnViewLoaded() {
    auto& view = static_cast<ChatWindowView&>(*GetView());
    // The load may finish after this method has returned, so both steps share ownership of the
    // place for its result.
    const auto emojis = std::make_shared<std::shared_ptr<const stage::Atlas>>();
    OperationsQueue queue = CreateOperationQueue();
    queue.Then([this, &view, emojis](ResultCallback done) {
        if (view.EmojiAssetName().empty()) return done({});
        GetService<IChatService>()->LoadEmojiAsset(
            view.EmojiAssetName(), [emojis, done = std::move(done)](const Result<stage::Atlas>& result) {
                if (result.Failed())
                    Debugger::Log("[Controller][Chat] the emojis could not be loaded; the chat opens without them",
                        result.ToString());
                else *emojis = result.SharedData();
                // Reports success even after a failed load. The atlas then stays null, and the
                // chat opens anyway.
                done({});
            });
    });
    queue.Finally([this, &view, emojis](const Result<>&) {
        // The view keeps this callback, so it holds the controller only weakly. Text that arrives
        // after the controller is gone or disposed is dropped.
        view.Initialize(*emojis, [this, controller = weak_from_this()](const std::string& message) {
            if (const auto self = controller.lock(); self && !IsDisposed()) OnSendBtnClicked(message);
        });
        InitRoomChat(*emojis);
    });
    queue.Run("chat initialization");
}

}  // namespace Foundation
