// The chat of a room: the players' lines, a field to write in, and a menu for the author of each line.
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
    // Sets the colours of all lines: "Dark" or "Light".
    void UpdateMassagesTheme(std::string theme);

private:
    using Line = RoomChatFeature::Line;
    struct ShownLine {
        Line line;
        stage::Ref<RoomChatMessageView> view;
        // The view of the line in the large chat.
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

    // Adds lines before those that are already shown, a few in each frame.
    void ShowOlderLines();
    void ShowNextOldLines();
    void EndRefreshing(bool correctPosition);
    // Queues a new line. ShowNewLines adds a few lines in each frame.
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
    // Whether the filter shows this line. It always shows the player's own lines.
    bool PassesFilter(const BaseChatMessageData& line) const;
    void ToggleVisibility();
    int GetCooldownSeconds(int userId) const;
    void AddTestMessages(int count);

    std::string _theme;
    std::shared_ptr<const stage::Atlas> _emojis;
    // The lines in the list, the oldest first.
    std::deque<ShownLine> _lines;
    // Older lines that are still to be shown, the newest first.
    std::deque<Line> _oldLines;
    // New lines that are still to be shown, the oldest first.
    std::deque<Line> _newLines;
    // The oldest of all lines that are shown or still have to be shown.
    Line _oldestLine;
    stage::Subscription _showingOldLines, _showingNewLines;
    // The number of pending scrolls to the newest line. Each waits until the line has been laid out.
    int _scrolls = 0;
    // Whether to scroll to the newest line when older lines have been loaded. True for the first lines, and if the list
    // was about to scroll there, for example because the player has written something.
    bool _scrollsWhenLoaded = true;
    std::optional<int> _filteredUserId;
    // The time when each reported player can be reported again.
    std::map<int, stage::UtcTime> _reportJournal;
    // The controllers that load older lines when the player pulls a list, one for each list.
    std::vector<std::shared_ptr<UIRefreshController>> _refreshes;
    std::shared_ptr<PlayerMenuController> _playerMenu;
};

}  // namespace Engine
