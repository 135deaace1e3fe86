/*
 * Runs the full-screen chat: opening and closing it, sending its text, and keeping the list of its
 * messages. Init must come before Show, since it sets the callback and the emojis and decides
 * where the field is. That choice, `_isFieldBelow`, then determines which end of the list is the
 * newest, and so how views are ordered and how scrolling is measured. `_massages` pairs each
 * message with its view, and the methods that find, remove, recolor or filter messages work
 * through it.
 */
#include "framework/ui/chat/mobile_chat_view.h"

#include "framework/core/mono_service.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/lists/pull_to_refresh.h"
#include "framework/ui/lists/scroll_helpers.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/narrow_place.h"

namespace Foundation {

STAGE_REGISTER(MobileChatView);

namespace {

// The number of frames until the screen is in place. A phone's keyboard can't open before that.
constexpr int FramesUntilWriting = 5;
// If the player has scrolled back by less than this, they are still reading the newest messages.
constexpr float NearestOldLine = 60;

// Mirrors a rectangle within its parent. Anchors from 0.8 to 1 become 0 to 0.2, a pivot at 1 moves
// to 0, and an offset of -20 becomes 20, so something 20 below the top edge ends up 20 above the
// bottom edge.
void FlipVertically(stage::RectTransform& rect) {
    const stage::Vector2 min = rect.AnchorMin(), max = rect.AnchorMax(), pivot = rect.Pivot();
    const stage::Vector2 position = rect.AnchoredPosition(), size = rect.SizeDelta();
    rect.SetAnchors({min.x, 1 - max.y}, {max.x, 1 - min.y});
    rect.SetPivot({pivot.x, 1 - pivot.y});
    // The size and the position were read before the anchors and the pivot changed, and are
    // written last so that those changes can't alter them.
    rect.SetSizeDelta(size);
    rect.SetAnchoredPosition({position.x, -position.y});
}

}  // namespace

void MobileChatView::OnWake() {
    if (_tmpInputField) _pressed += _tmpInputField->OnSubmitted.Subscribe([this](const std::string&) { Send(); });
    if (_closeButton) _pressed += _closeButton->OnClick.Subscribe([this] { Hide(); });
}

void MobileChatView::Init(
    std::function<void(const std::string&)> onMobileSendBtnClicked, std::shared_ptr<const stage::Atlas> emojis) {
    _onMobileSendBtnClicked = std::move(onMobileSendBtnClicked);
    _emojis = std::move(emojis);
    if (_tmpInputField) _tmpInputField->SetEmojis(_emojis);
    // The exchange lets the rearrangement happen only once. A second Init would otherwise flip
    // everything back to the top.
    if (!stage::Get<stage::Device>().HasScreenKeyboard() && !std::exchange(_isFieldBelow, true)) AdaptToKeyboard();
    _scrollRect->GetObject().Show();
    _contentParentTransform->GetObject().Hide();
    if (_fullScreenBgImage) _fullScreenBgImage->GetObject().Hide();
}

// Arranges the chat for a real keyboard: the field is at the bottom, and the newest message is above it.
void MobileChatView::AdaptToKeyboard() {
    auto* const place = GetObject().Find<stage::NarrowPlace>();
    if (place && _placeWithKeyboard) place->SetPlace(*_placeWithKeyboard);
    const stage::Object& whole = _contentParentTransform->GetObject();
    for (std::size_t i = 0; i < whole.ChildCount(); ++i) Foundation::FlipVertically(*whole.Child(i)->GetRect());
    stage::Object& lines = _scrollRect->GetObject();
    lines.Add<KeepsEndInView>();
    if (auto* const refresh = lines.Find<UIRefreshView>()) refresh->SetIsBottom(false);
}

void MobileChatView::Show() {
    if (_isKeyboardActive) return;
    EnableChat(true);
    ScrollToNewest();
    // With a real keyboard, the player can write immediately.
    const int frames = stage::Get<stage::Device>().HasScreenKeyboard() ? FramesUntilWriting : 1;
    GetMonoService()->WaitForUpdateFrames(frames, stage::InAnyCase([field = _tmpInputField] {
        // The click goes through the captured field, not through this chat, and is skipped if the
        // field is gone by then.
        if (field) stage::Get<stage::Pointers>().Click(field->GetObject());
    }));
}

void MobileChatView::Hide() {
    if (!_isKeyboardActive) return;
    // Close first, then raise the event, so that listeners already see IsShown return false.
    EnableChat(false);
    if (_tmpInputField) OnHidden.Raise(_tmpInputField->GetText());
}

// Lets the back key close this chat, and not the screen behind it.
void MobileChatView::OnUpdate() {
    auto& input = stage::Get<stage::Input>();
    // While a popup is open, the key is left untaken for it.
    if (!_isKeyboardActive || !input.WasPressed(stage::Key::Escape) || GetPopupService()->IsActiveAnyPopup()) return;
    input.Take(stage::Key::Escape);
    Hide();
}

void MobileChatView::EnableChat(bool enable) {
    GetObject().SetActive(enable);
    _contentParentTransform->GetObject().SetActive(enable);
    SetShown(_fullScreenBgImage, enable);
    _isKeyboardActive = enable;
}

void MobileChatView::Send() {
    if (_onMobileSendBtnClicked) _onMobileSendBtnClicked(std::string(_tmpInputField->GetText()));
    _tmpInputField->SetText("");
}

stage::Ref<BaseChatMessageView> MobileChatView::CreateNewMessage(
    Message data, stage::UtcTime messageTime, bool isFirst) {
    auto view = ShowCopy(*_fullScreenMessagePrefab, &_contentRect->GetObject());
    view->Init(_emojis);
    AddMessage(*view, std::move(data), messageTime, isFirst);
    return view;
}

// The normalized position is 0 at the bottom and 1 at the top. With a content height of 1000 and a
// viewport of 600, 400 is hidden: position 0.25 means 100 back when the field is below, and 300
// when it is at the top.
float MobileChatView::ScrolledBackBy() const {
    const float hidden = _scrollRect->Content()->Height() - _scrollRect->Viewport().Height();
    const float position = _scrollRect->NormalizedPosition().y;
    return hidden * (_isFieldBelow ? position : 1 - position);
}

void MobileChatView::AddMessage(BaseChatMessageView& view, Message data, stage::UtcTime messageTime, bool isFirst) {
    std::erase_if(_massages, [](const Entry& entry) { return !entry.view; });
    // Measure this and the height before the layout is rebuilt, because both describe the list as
    // the player still sees it.
    const bool readsOldLines = isFirst && _isKeyboardActive && ScrolledBackBy() > NearestOldLine;
    const float height = _contentRect->Height();
    // Two cases belong at the top: a new message when the field is at the top, and an old one when
    // the field is below. In the other two, the view keeps the place where it was created.
    if (isFirst != _isFieldBelow) view.GetObject().SetAsFirstSibling();
    view.SetMassage(data->UserName, data->Message, data->IsUserOwnMessage, messageTime);
    // Read this before `data` is moved into the entry.
    const bool isOwn = data->IsUserOwnMessage;
    // Entries follow the order of the calls, not the order on the screen: an older message that is
    // loaded later is also appended.
    _massages.push_back({std::move(data), &view});
    if (!readsOldLines) return;
    if (isOwn) return ScrollToNewest();
    // With the field below, the new message is at the end, so nothing was inserted above the lines
    // being read.
    if (_isFieldBelow) return;
    stage::Get<stage::Layouts>().Rebuild(*_contentRect);
    // The new message pushed the old lines down. If the content grew from 1000 to 1040, scrolling
    // by 40 keeps them in place.
    _scrollRect->FollowGrowth({0, _contentRect->Height() - height});
}

stage::RectTransform* MobileChatView::TryGetMessageRect(const Message& data) const {
    // Compares pointers, not contents, so two messages with the same text stay distinct. The
    // caller has to pass the pointer that it added.
    for (const Entry& entry : _massages)
        if (entry.data == data) return entry.view ? entry.view->GetRect() : nullptr;
    return nullptr;
}

void MobileChatView::RemoveMessagesFromUser(int userId) {
    // The entry goes even if its view has already disappeared.
    std::erase_if(_massages, [&](const Entry& entry) {
        if (entry.data->UserId != userId) return false;
        if (entry.view) entry.view->GetObject().Destroy();
        return true;
    });
}

void MobileChatView::ChangeMessagesTheme(const std::string& newTheme) {
    for (const Entry& entry : _massages)
        if (entry.view) entry.view->UpdateTheme(newTheme);
}

void MobileChatView::FilterUser(int userId) {
    if (_filterActiveGroup) _filterActiveGroup->Show();
    for (const Entry& entry : _massages) {
        if (!entry.view) continue;
        const bool isFromUser = entry.data->UserId == userId;
        entry.view->GetObject().SetActive(isFromUser);
        if (!isFromUser || !_filteredUserNameText) continue;
        // Runs for each message of the user, so the label ends up with the name and the color of
        // the one added last.
        _filteredUserNameText->SetText(NameUtils::ForLabel(entry.data->UserName, std::string::npos));
        _filteredUserNameText->SetColor(entry.view->MessageColor);
    }
}

void MobileChatView::UnFilterUser() {
    if (_filterActiveGroup) _filterActiveGroup->Hide();
    for (const Entry& entry : _massages)
        if (entry.view) entry.view->GetObject().Show();
}

}  // namespace Foundation
