#pragma once

#include <functional>
#include <string>

#include "framework/engine.h"
#include "framework/ui/chat/chat_view.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/lists/pull_to_refresh.h"
#include "game/chat/emoji_panel_view.h"
#include "game/chat/player_menu_view.h"
#include "game/chat/room_chat_message_view.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class RoomChatView final : public BaseChatView<RoomChatMessageView> {
public:
    stage::Event<> OnCloseFilter;
    // Called by the button that ends the filter. The small chat and the large chat each have one.
    void CloseFilter() { OnCloseFilter.Raise(); }

    void InitRoomChatInfo(const std::string& roomName, const std::string& instance);
    // Lets the player write only the game's own emojis in the large chat.
    void BlockKeyboardEmojis();
    // While the chat is covered, its lines can't be read, and the player can't write.
    void SetChatVisibility(bool isCovered);
    void ShowFilterActiveGroup(const std::string& userName, stage::Color color);
    void CloseFilterActiveGroup();
    // Switches between the usual width and a wide chat, which covers the cards beside it.
    void ExpandChatWindow();
    // Called by the button that makes the chat wide or narrow. A double tap counts as one press.
    void ToggleWidth() { _toggleWidth(); }
    // Gives the chat its usual width. Also closes the separate chat that covers the whole screen, unless the player is
    // writing in it.
    void UncoverCards();
    // Adds the emoji to what the player is writing.
    void PrintEmoji(const std::string& emoji);

    // Whether the newest lines are in view.
    bool IsAtBottom() const;
    void ScrollToBottom() const { _scrollRect->SetVerticalPosition(0); }

    const stage::Ref<stage::ScrollView>& ScrollRect() const { return _scrollRect; }
    const stage::Ref<stage::CanvasGroup>& CanvasGroup() const { return _canvasGroup; }
    const stage::Ref<stage::Button>& VisibilityButton() const { return _visibilityButton; }
    // These views let the player pull a list to load older lines: one in the small chat, one in the large chat. The
    // large chat's view may be null.
    const stage::Ref<UIRefreshView>& RefreshView() const { return _refreshView; }
    const stage::Ref<UIRefreshView>& RefreshFullscreenView() const { return _refreshFullscreenView; }
    const stage::Ref<Engine::PlayerMenuView>& PlayerMenuView() const { return _playerMenuView; }
    const stage::Ref<Engine::EmojiPanelView>& EmojiPanelView() const { return _emojiPanelView; }

    void OnWake() override;

private:
    void MakeNarrow();

    stage::Ref<stage::ScrollView> _scrollRect;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ref<stage::Text> _roomNameText, _roomInstanceText;
    stage::Ref<stage::Button> _visibilityButton;
    stage::Ref<stage::Object> _visibiltyToggleOn, _visibiltyToggleOff, _chatBlocker;
    // When the chat becomes wide, `_chatContainer` grows to the left and `_widePaper` appears. `_expandToggleOpen` and
    // `_expandToggleClose` are the icons on the button that changes the width.
    stage::Ref<stage::RectTransform> _chatContainer;
    stage::Ref<stage::Object> _widePaper, _expandToggleOpen, _expandToggleClose;
    float _expandeChatWindowRange = 2;
    // How much lower the top of the chat is while the chat is wide. The countdown to the next round stays visible above
    // it.
    float _lowerWhenWide = 216;
    stage::Ref<UIRefreshView> _refreshView, _refreshFullscreenView;
    stage::Ref<stage::InputField> _fullScreenInput;
    stage::Ref<Engine::PlayerMenuView> _playerMenuView;
    stage::Ref<Engine::EmojiPanelView> _emojiPanelView;
    stage::Ref<stage::Object> _filterActiveGroup;
    stage::Ref<stage::Text> _filteredUserNameText;
    stage::Subscription _writing;
    std::function<void()> _toggleWidth = IgnoringDoubleTaps([this] { ExpandChatWindow(); });

    STAGE_DESCRIBE(RoomChatView, (BaseChatView<RoomChatMessageView>), CloseFilter, ToggleWidth, _scrollRect,
        _canvasGroup, _chatContainer, _widePaper, _expandToggleOpen, _expandToggleClose, _expandeChatWindowRange,
        _lowerWhenWide, _roomNameText, _roomInstanceText, _visibilityButton, _visibiltyToggleOn, _visibiltyToggleOff,
        _chatBlocker, _refreshView, _refreshFullscreenView, _fullScreenInput, _playerMenuView, _emojiPanelView,
        _filterActiveGroup, _filteredUserNameText)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::RoomChatView);

}  // namespace stage
