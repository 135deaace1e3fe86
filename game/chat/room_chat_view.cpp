#include "game/chat/room_chat_view.h"

#include "framework/texts/player_texts.h"
#include "framework/ui/shown.h"
#include "stage/system/text.h"

namespace Engine {

namespace {

// Whether the letter is an emoji that was typed on a keyboard. Most emojis have code points above 0xFFFF.
bool IsKeyboardEmoji(char32_t letter) { return letter > 0xFFFF || stage::IsPictureOrAccent(letter); }

}  // namespace

void RoomChatView::OnWake() {
    BaseChatView::OnWake();
    // Selecting the input field can open the large chat. If so, make this chat narrow: a wide chat's input field would
    // be visible beside the large chat, and take over the typing as soon as the mouse button is released.
    if (_tmpInputField)
        _writing = _tmpInputField->OnSelected.Subscribe([this](const std::string&) {
            if (FullScreenChat() && FullScreenChat()->IsShown()) MakeNarrow();
        });
}

void RoomChatView::InitRoomChatInfo(const std::string& roomName, const std::string& instance) {
    if (_roomNameText) _roomNameText->SetText(stage::EscapeRichText(roomName));
    if (_roomInstanceText) _roomInstanceText->SetText(stage::EscapeRichText(instance));
    CloseFilterActiveGroup();
}

void RoomChatView::BlockKeyboardEmojis() {
    if (!_fullScreenInput) return;
    _fullScreenInput->SetValidator(
        [](const std::string&, char32_t typed) { return IsKeyboardEmoji(typed) ? U'\0' : typed; });
}

void RoomChatView::SetChatVisibility(bool isCovered) {
    SetShown(_visibiltyToggleOn, !isCovered);
    SetShown(_visibiltyToggleOff, isCovered);
    SetShown(_chatBlocker, isCovered);
    _tmpInputField->SetInteractable(!isCovered);
    if (_sendBtn) _sendBtn->SetInteractable(!isCovered);
    _tmpInputField->SetText("");
    if (isCovered && FullScreenChat()) FullScreenChat()->Hide();
}

void RoomChatView::ExpandChatWindow() {
    const bool isWide = !_widePaper->IsActive();
    const float width = _chatContainer->Width();
    _chatContainer->SetSizeDelta(
        isWide ? stage::Vector2{width * (_expandeChatWindowRange - 1), -_lowerWhenWide} : stage::Vector2{});
    for (const auto& part : {_widePaper, _expandToggleClose}) part->SetActive(isWide);
    _expandToggleOpen->SetActive(!isWide);
}

void RoomChatView::MakeNarrow() {
    // On a portrait screen, the chat always has its usual width. Do nothing there, so that the chat is wide again when
    // the screen is turned back.
    if (_widePaper && _widePaper->IsActive() && _chatContainer->SizeDelta().x > 0) ExpandChatWindow();
}

void RoomChatView::UncoverCards() {
    MakeNarrow();
    if (_playerMenuView) _playerMenuView->GetObject().Hide();
    const bool isWriting = _fullScreenInput && !_fullScreenInput->GetText().empty();
    if (FullScreenChat() && !isWriting) FullScreenChat()->Hide();
}

void RoomChatView::ShowFilterActiveGroup(const std::string& userName, stage::Color color) {
    if (!_filterActiveGroup) return;
    _filterActiveGroup->Show();
    _filteredUserNameText->SetText(NameUtils::ForLabel(userName, std::string::npos));
    _filteredUserNameText->SetColor(color);
}

void RoomChatView::CloseFilterActiveGroup() {
    if (_filterActiveGroup) _filterActiveGroup->Hide();
}

void RoomChatView::PrintEmoji(const std::string& emoji) {
    const bool isFullScreen = FullScreenChat() && FullScreenChat()->IsShown() && _fullScreenInput;
    stage::InputField& field = isFullScreen ? *_fullScreenInput : *_tmpInputField;
    field.SetText(std::string(field.GetText()) + emoji);
    field.MoveCaretToEnd();
    field.Focus();
}

bool RoomChatView::IsAtBottom() const {
    constexpr float Near = 60;
    const float hidden = _scrollRect->Content()->Height() - _scrollRect->Viewport().Height();
    return hidden <= 0 || _scrollRect->NormalizedPosition().y * hidden < Near;
}

}  // namespace Engine
