// The chat of a room: what its players say, a field to answer in, and a menu for each of them.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/chat/chat_view.h"
#include "framework/ui/lists/pull_to_refresh.h"
#include "game/chat/room_chat_feature.h"

namespace Engine {

class PlayerMenuController;
class RoomChatMessageView;
class RoomChatView;

class RoomChatController final : public BaseChatController<RoomChatView> {
public:
    void UpdateMassagesTheme();

private:
    using Line = RoomChatFeature::Line;
    struct ShownLine {
        Line line;
        stage::Ref<RoomChatMessageView> view;
        // The same, in the large chat.
        stage::Ref<RoomChatMessageView> largeView;
        stage::Subscriptions pressed;
    };

    std::string DefaultAssetName() const override { return "ChatView"; }
    void InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) override;
    void OnSendBtnClicked(const std::string& message) override;
    void InitHeader();
    void InitEmojis();
    void InitPlayerMenu();
    void Send(const std::string& message) const;

    // The lines before those that are shown, a few in each frame.
    void ShowOlderLines();
    void ShowNextOldLines();
    void EndRefreshing(bool correctPosition);
    // Of many that come at once, those that are forgotten again are never made.
    void OnLiveLine(const Line& line);
    void ShowNewLines();
    std::optional<ShownLine> MakeLine(const Line& line, bool isOld);
    stage::Ref<RoomChatMessageView> MakeLargeLine(const Line& line, bool isOld);
    void ForgetOldLines();
    void ScrollToBottom();
    void PauseHiddenGifs(const stage::ScrollView& list, stage::Ref<RoomChatMessageView> ShownLine::*view);

    void OnMessageClicked(const RoomChatMessageView& place, const BaseChatMessageData& line);
    void OnReportUser(const BaseChatMessageData& data);
    void OnBlockUser(const BaseChatMessageData& data);
    void OnFilterUser(const BaseChatMessageData& data);
    void OnCloseUserFilterMode();
    // While only one player's lines are shown, he still sees what he writes himself.
    bool PassesFilter(const BaseChatMessageData& line) const;
    void ToggleVisibility();
    int GetCooldownSeconds(int userId) const;
    void AddTestMessages(int count);

    std::shared_ptr<const stage::Atlas> _emojis;
    // The oldest first.
    std::deque<ShownLine> _lines;
    // Still to be shown, the newest first.
    std::deque<Line> _oldLines;
    // Still to be shown, the oldest first.
    std::deque<Line> _newLines;
    // How far back the list goes.
    Line _oldestLine;
    stage::Subscription _showingOldLines, _showingNewLines;
    // New lines are on their way into view.
    int _scrolls = 0;
    bool _hasBegun = false;
    std::optional<int> _filteredUserId;
    // Until when somebody need not be reported again.
    std::map<int, stage::UtcTime> _reportJournal;
    // Of both lists: whichever is pulled.
    std::vector<std::shared_ptr<UIRefreshController>> _refreshes;
    std::shared_ptr<PlayerMenuController> _playerMenu;
};

}  // namespace Engine
