/*
 * Shows the lines of RoomChatFeature in the room's list and, where the platform uses it, in a
 * large chat. Lines take two paths: ShowOlderLines walks back through the stored lines and queues
 * a step of them, while OnLiveLine queues each new one. Both queues are drained over several
 * updates through MakeLine, and the results go into _lines. _oldestLine marks how far back the
 * stored lines have been taken, so the next step starts just before it.
 */
#include "game/chat/room_chat.h"

#include "framework/core/mono_service.h"
#include "framework/core/socket_service.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/chat/chat_service.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/catalogue/room.h"
#include "game/chat/emoji_panel.h"
#include "game/chat/player_menu.h"
#include "game/chat/room_chat_view.h"
#include "game/friends/block_buddy_controller.h"
#include "game/friends/buddy_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_data.h"
#include "game/round/room_feature.h"
#include "game/sagas/saga_feature.h"
#include "protocol/cmdDataBuddyReport.pb.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"
#include "stage/system/text.h"

namespace Engine {

REGISTER_SCREEN(RoomChatView, RoomChatController);

namespace {

constexpr std::size_t LinesInAStep = 15;
// The list keeps only this many lines while the newest ones are in view. Players can pull it to load older lines again.
constexpr std::size_t MostLinesShown = 200;
constexpr int LinesInAFrame = 4, NewLinesInAFrame = 20;
// Frames until a new line is laid out in the list.
constexpr int FramesUntilLaidOut = 3;
constexpr std::chrono::seconds ReportCooldown{10};

// Returns the message without the game's own emojis.
std::string WithoutTags(std::string_view text) {
    constexpr std::string_view Emoji = "<sprite=";
    std::string words;
    while (!text.empty()) {
        // This is npos for ordinary text and also for an emoji that is never closed, so the text
        // after it is kept one character at a time instead of being lost.
        const std::size_t end = text.starts_with(Emoji) ? text.find('>') : std::string_view::npos;
        if (end == std::string_view::npos) words += text.front();
        text.remove_prefix(end == std::string_view::npos ? 1 : end + 1);
    }
    return words;
}

}  // namespace

// The refresh controllers must exist before ShowOlderLines runs at the end, because with no stored
// lines it calls EndRefreshing on them at once.
void RoomChatController::InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) {
    _emojis = std::move(emojis);
    const auto chat = GetFeature<RoomChatFeature>();
    const auto room = GetFeature<RoomFeature>();
    InitHeader();
    InitEmojis();
    InitPlayerMenu();
    for (const auto& list : {View()->RefreshView(), View()->RefreshFullscreenView()}) {
        if (!list) continue;
        _refreshes.push_back(Create<UIRefreshController>());
        _refreshes.back()->Initialize(*list, false);
        _refreshes.back()->SetRefreshAction([this] { ShowOlderLines(); });
    }
    Keep(chat->OnChatMsgReceived.Subscribe([this](const Line& line) { OnLiveLine(line); }));
    Keep(chat->OnGifSent.Subscribe([this](const std::string& gif) { Send(gif); }));
    Keep(chat->OnEmojiSent.Subscribe([this](const std::string& emoji) { View()->PrintEmoji(emoji); }));
    // The member pointer tells PauseHiddenGifs which of a line's two views belongs to this list.
    const auto watch = [this](stage::ScrollView& list, auto view) {
        Keep(list.OnValueChanged.Subscribe([this, &list, view](stage::Vector2) { PauseHiddenGifs(list, view); }));
    };
    watch(*View()->ScrollRect(), &ShownLine::view);
    if (View()->FullScreenChat()) watch(*View()->FullScreenChat()->Scroll(), &ShownLine::largeView);
    Keep(room->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::Game) View()->UncoverCards();
    }));
    Keep(chat->OnCreateTestMessages.Subscribe([this](int count) { AddTestMessages(count); }));
    if (View()->CanvasGroup())
        View()->CanvasGroup()->SetInteractable(!GetFeature<TutorialFeature>()->IsTutorialUILock());
    ShowOlderLines();
}

void RoomChatController::InitHeader() {
    const auto chat = GetFeature<RoomChatFeature>();
    const bool isLive = chat->GetConfigResolver()->GetEnvironment() == ConfigResolver::Environment::production;
    const auto& room = GetFeature<RoomFeature>()->Data();
    const auto sagas = GetFeature<SagaFeature>();
    const SagaEpisode* const stop =
        room && room->IsSaga ? sagas->TryGetCurrentEpisode(room->GcContinentRoom->CollectionId) : nullptr;
    if (stop) View()->InitRoomChatInfo(sagas->TryGetEpisodeStory(*stop->Track, *stop)->Name, stop->Name);
    else if (room)
        View()->InitRoomChatInfo(
            room->GcContinentRoom ? room->GcContinentRoom->Name : "", isLive ? "" : room->InstanceId);
    View()->SetChatVisibility(chat->IsVisibilityOn);
    if (View()->VisibilityButton())
        Keep(View()->VisibilityButton()->OnClick.Subscribe(IgnoringDoubleTaps([this] { ToggleVisibility(); })));
    Keep(View()->OnCloseFilter.Subscribe([this] { OnCloseUserFilterMode(); }));
}

void RoomChatController::InitEmojis() {
    const ChatPlatformParams& platform = GetFeature<RoomChatFeature>()->PlatformParams();
    const auto& panel = View()->EmojiPanelView();
    // With the game's own emojis turned off, the keyboard's emojis are not blocked here, even if
    // BlockNonBingoEmojis is set.
    if (platform.EnableEmojis && platform.BlockNonBingoEmojis) View()->BlockKeyboardEmojis();
    // Create the emoji panel even without emojis and gifs: it then hides the button that opens it.
    if (panel) Create<EmojiPanelController>()->Initialize(*panel, false);
}

void RoomChatController::InitPlayerMenu() {
    // The file with the menu for a line's author may be missing. The chat works without this menu.
    if (!View()->PlayerMenuView()) return;
    _playerMenu = Create<PlayerMenuController>();
    _playerMenu->Initialize(*View()->PlayerMenuView(), false);
    _playerMenu->OnBlockUser = [this](const BaseChatMessageData& data) { OnBlockUser(data); };
    _playerMenu->OnReportUser = [this](const BaseChatMessageData& data) { OnReportUser(data); };
    _playerMenu->OnAddUser = [this](const BaseChatMessageData& data) {
        GetFeature<BuddyFeature>()->RequestAddBuddy(
            {.UserId = data.UserId, .Name = data.UserName, .FbId = data.Fbuid, .PictureId = data.ProfilePictureId});
    };
    _playerMenu->OnFilterUser = [this](const BaseChatMessageData& data) { OnFilterUser(data); };
    _playerMenu->OnCloseUserFilterMode = [this] { OnCloseUserFilterMode(); };
}

void RoomChatController::OnSendBtnClicked(const std::string& message) {
    if (!stage::Trim(message).empty()) Send(message);
}

// Sends a line. It appears in the chat when the server sends it back.
void RoomChatController::Send(const std::string& message) const {
    pellavo::ChatMsgRequest request;
    request.set_msg(message);
    GetSocketService()->Emit<pellavo::ChatMsgResponse>(request, {});
}

// Takes one step back through the stored lines. With 40 of them and a step of 15, the first call
// queues indices 39 to 25, the next 24 to 10, then 9 to 0, and a fourth finds nothing left. A call
// while a step is still being shown does nothing.
void RoomChatController::ShowOlderLines() {
    if (!_oldLines.empty()) return;
    const auto& all = GetFeature<RoomChatFeature>()->GetChatsModel();
    // The search compares pointers, so another line with the same text doesn't match.
    const auto end = _oldestLine ? std::ranges::find(all, _oldestLine) : all.end();
    auto left = static_cast<std::size_t>(end - all.begin());
    if (left == 0) {
        // No step follows that would use up the flag. Left true, it would make a later pull jump
        // to the newest line.
        _scrollsWhenLoaded = false;
        return EndRefreshing(false);
    }
    // The configured number serves as the size of a step here. Without a config, or with zero or
    // less, LinesInAStep applies.
    const int configured =
        GetService<IChatService>()->Config() ? GetService<IChatService>()->Config()->MaxCachedMessages() : 0;
    const std::size_t step = configured > 0 ? static_cast<std::size_t>(configured) : LinesInAStep;
    // Newest first, because ShowNextOldLines puts each line in front of the previous one.
    for (std::size_t i = 0; i < step && left > 0; ++i) _oldLines.push_back(all[--left]);
    _oldestLine = _oldLines.back();
    _showingOldLines = GetMonoService()->OnUpdate.Subscribe([this](double) { ShowNextOldLines(); });
}

void RoomChatController::ShowNextOldLines() {
    // The list can't scroll to the newest line until the older ones have been added.
    _scrollsWhenLoaded |= _scrolls > 0;
    for (int i = 0; i < LinesInAFrame && !_oldLines.empty(); ++i) {
        // A blocked author's line gives no view but still uses up one of this update's turns.
        if (auto shown = MakeLine(_oldLines.front(), true)) _lines.push_front(std::move(*shown));
        _oldLines.pop_front();
    }
    if (!_oldLines.empty()) return;
    _showingOldLines.End();
    EndRefreshing(true);
    // The flag is cleared as it is read, so that it doesn't make the next pull scroll down too.
    if (std::exchange(_scrollsWhenLoaded, false)) ScrollToBottom();
}

void RoomChatController::EndRefreshing(bool correctPosition) {
    for (const auto& refresh : _refreshes) refresh->EndRefreshing(correctPosition);
}

void RoomChatController::OnLiveLine(const Line& line) {
    // In an empty chat the first live line becomes the mark. Otherwise a pull would start at the
    // end of the stored lines and add this line a second time.
    if (!_oldestLine) _oldestLine = line;
    _newLines.push_back(line);
    // Only a line that enters an empty queue subscribes, and ShowNewLines unsubscribes when the
    // queue is empty again, so one subscription runs at a time.
    if (_newLines.size() == 1)
        _showingNewLines = GetMonoService()->OnUpdate.Subscribe([this](double) { ShowNewLines(); });
}

// Decides whether to follow before adding lines, since they move the end of the list away from the
// view. A pending scroll counts as being at the bottom. The player's own line scrolls down from
// anywhere.
void RoomChatController::ShowNewLines() {
    // Don't scroll while the player is reading older lines.
    bool follows = _scrolls > 0 || View()->IsAtBottom();
    for (int i = 0; i < NewLinesInAFrame && !_newLines.empty(); ++i) {
        const Line line = _newLines.front();
        _newLines.pop_front();
        follows |= line->IsUserOwnMessage;
        if (auto shown = MakeLine(line, false)) _lines.push_back(std::move(*shown));
    }
    if (_newLines.empty()) _showingNewLines.End();
    if (!follows) return;
    // Keep the oldest line while the lines before it load.
    if (_oldLines.empty()) ForgetOldLines();
    ScrollToBottom();
}

// Returns nothing for a blocked author. This is checked when the line leaves its queue, so a block
// that takes effect while it waits still counts. A line that fails the filter is made but hidden,
// so it can be shown later.
std::optional<RoomChatController::ShownLine> RoomChatController::MakeLine(const Line& line, bool isOld) {
    if (GetFeature<UserStateFeature>()->IsUserBlocked(line->UserId)) return std::nullopt;
    stage::Object& copy = View()->Prefab()->GetObject().Clone(&View()->MassageContent()->GetObject());
    RoomChatMessageView& view = *copy.Find<RoomChatMessageView>();
    if (isOld) copy.SetAsFirstSibling();
    view.Init(_emojis);
    view.InitChatMessage(*line);
    view.SetMassage(PrettifyUserName(line->UserName), line->Message, line->IsUserOwnMessage, line->MessageTime);
    view.UpdateTheme(_theme);
    copy.SetActive(PassesFilter(*line));

    ShownLine shown{.line = line, .view = &view, .largeView = MakeLargeLine(line, isOld), .pressed = {}};
    for (const auto& place : {shown.view, shown.largeView})
        if (place && place->MessageButton())
            shown.pressed +=
                place->MessageButton()->OnClick.Subscribe([this, place, line] { OnMessageClicked(*place, *line); });
    return shown;
}

// Returns null if there is no large chat or the platform doesn't use it, so users of largeView
// test it first.
stage::Ref<RoomChatMessageView> RoomChatController::MakeLargeLine(const Line& line, bool isOld) {
    const auto& chat = View()->FullScreenChat();
    if (!chat || !View()->IsFullScreenChatPlatform()) return {};
    stage::Object& copy = chat->FullScreenMessagePrefab()->GetObject().Clone(&chat->ContentRect()->GetObject());
    RoomChatMessageView& view = *copy.Find<RoomChatMessageView>();
    copy.Show();
    view.Init(_emojis);
    view.InitChatMessage(*line);
    if (!PassesFilter(*line)) copy.Hide();
    // The large chat adds a new line at the top if the device has a screen keyboard, otherwise at the bottom.
    chat->AddMessage(view, line, line->MessageTime, !isOld);
    view.UpdateTheme(_theme);
    return &view;
}

// Call this only while _oldLines is empty. With 203 lines it removes the first three and the
// fourth becomes _oldestLine, so a pull can load the three again. With a step still queued, the
// mark would move past the queued lines and they would be loaded twice.
void RoomChatController::ForgetOldLines() {
    while (_lines.size() > MostLinesShown) {
        for (const auto& view : {_lines.front().view, _lines.front().largeView})
            if (view) view->GetObject().Destroy();
        _lines.pop_front();
        _oldestLine = _lines.front().line;
    }
}

void RoomChatController::ScrollToBottom() {
    // A counter rather than a flag, because scrolls overlap: of two requests in successive
    // updates, the first to finish leaves one pending, and the list still counts as following.
    ++_scrolls;
    GetMonoService()->WaitForUpdateFrames(FramesUntilLaidOut, WhileAlive([this] {
        --_scrolls;
        View()->ScrollToBottom();
    }));
}

void RoomChatController::PauseHiddenGifs(
    const stage::ScrollView& list, stage::Ref<RoomChatMessageView> ShownLine::*view) {
    const stage::RectTransform& window = list.Viewport();
    const stage::Rect seen = window.LocalRect();
    for (const ShownLine& shown : _lines) {
        SpriteAnimator* const gif = shown.*view ? (shown.*view)->PlayingGif() : nullptr;
        if (!gif || !gif->AnimParams.InfiniteLoop) continue;
        // Both rectangles use the window's coordinates. With a window from 0 to 500, a gif from
        // -120 to -20 is paused, while one from -120 to 30 is partly in view and plays on.
        const stage::Rect place = gif->GetRect()->BoundsIn(window);
        if (place.Max().y < seen.y || place.y > seen.Max().y) gif->PauseAnimation();
        else gif->UnPauseAnimation();
    }
}

void RoomChatController::UpdateMassagesTheme(std::string theme) {
    _theme = std::move(theme);
    for (const ShownLine& shown : _lines)
        for (const auto& view : {shown.view, shown.largeView})
            if (view) view->UpdateTheme(_theme);
}

void RoomChatController::OnMessageClicked(const RoomChatMessageView& place, const BaseChatMessageData& line) {
    if (!_playerMenu || line.IsUserOwnMessage || line.UserId == -1) return;
    _playerMenu->InitPlayer(*place.GetRect(), line, GetCooldownSeconds(line.UserId), _filteredUserId.has_value());
}

int RoomChatController::GetCooldownSeconds(int userId) const {
    const auto entry = _reportJournal.find(userId);
    if (entry == _reportJournal.end()) return 0;
    const auto left = entry->second - stage::Get<stage::Clock>().UtcNow();
    // Rounds up, so 0.3 seconds left counts as 1 and OnReportUser still refuses. A time that has
    // passed gives zero or a negative number, which becomes 0.
    return std::max(0, static_cast<int>(std::chrono::ceil<std::chrono::seconds>(left).count()));
}

void RoomChatController::OnReportUser(const BaseChatMessageData& data) {
    // The journal is read again because the seconds given to the menu were worked out when the
    // line was clicked and may be out of date.
    if (GetCooldownSeconds(data.UserId) > 0) return;
    pellavo::BuddyReportRequest request;
    request.set_reporteduserid(data.UserId);
    // The feature empties the text of a gif, so the report of a gif has an empty message.
    request.set_message(WithoutTags(data.Message));
    GetSocketService()->Emit<pellavo::BuddyReportResponse>(request, {});
    _reportJournal[data.UserId] = stage::Get<stage::Clock>().UtcNow() + ReportCooldown;
    const std::string name = NameUtils::ForLabel(PrettifyUserName(data.UserName), std::string::npos);
    GetService<ToasterService>()->ShowResult("DefaultToaster", name + " has been reported. Thank you.");
}

void RoomChatController::OnBlockUser(const BaseChatMessageData& data) {
    // Only the view in the ordinary list is destroyed here; the large chat is told to remove its
    // own below. _oldestLine may belong to this player, but it stays among the stored lines, so
    // the next step still finds its place.
    std::erase_if(_lines, [&](const ShownLine& shown) {
        if (shown.line->UserId != data.UserId) return false;
        if (shown.view) shown.view->GetObject().Destroy();
        return true;
    });
    if (View()->FullScreenChat()) View()->FullScreenChat()->RemoveMessagesFromUser(data.UserId);
    // A filter on the blocked player would leave only the player's own lines in view.
    if (_filteredUserId == data.UserId) OnCloseUserFilterMode();
    const BlockedUser known(data.Fbuid, "", data.UserName, data.UserId, data.ProfilePictureId, "");
    Create(std::make_shared<BlockBuddyController>(known))->Initialize();
}

void RoomChatController::OnFilterUser(const BaseChatMessageData& data) {
    _filteredUserId = data.UserId;
    if (View()->FullScreenChat()) View()->FullScreenChat()->FilterUser(data.UserId);
    for (const ShownLine& shown : _lines) {
        for (const auto& place : {shown.view, shown.largeView})
            if (place) place->GetObject().SetActive(PassesFilter(*shown.line));
        if (shown.line->UserId == data.UserId)
            View()->ShowFilterActiveGroup(PrettifyUserName(data.UserName), shown.line->MessageColor);
    }
}

// ToggleVisibility calls this even when no filter is set. The lines then stay as they are, but the
// list still scrolls to the newest one.
void RoomChatController::OnCloseUserFilterMode() {
    _filteredUserId.reset();
    View()->CloseFilterActiveGroup();
    if (View()->FullScreenChat()) View()->FullScreenChat()->UnFilterUser();
    for (const ShownLine& shown : _lines) shown.view->GetObject().Show();
    ScrollToBottom();
}

bool RoomChatController::PassesFilter(const BaseChatMessageData& line) const {
    return line.IsUserOwnMessage || !_filteredUserId || _filteredUserId == line.UserId;
}

void RoomChatController::ToggleVisibility() {
    bool& isCovered = GetFeature<RoomChatFeature>()->IsVisibilityOn;
    isCovered = !isCovered;
    if (isCovered) OnCloseUserFilterMode();
    View()->SetChatVisibility(isCovered);
}

void RoomChatController::AddTestMessages(int count) {
    if (!GetFeature<RoomChatFeature>()->GetConfigResolver()->IsDebug()) return;
    for (int i = 0; i < count; ++i) {
        std::string line = std::to_string(i + 1);
        // Range excludes its upper end, so a line gets 1 to 9 repeats.
        for (int words = stage::Get<stage::Random>().Range(1, 10); words > 0; --words) line += " MY MESSAGE";
        // The lines leave 0.1 seconds apart: the third is sent after 0.2 seconds.
        GetTimerService()->StartTimer(0.1 * i, WhileAlive([this, line] { Send(line); }), TimeMode::RealTime);
    }
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::RoomChatView);

}  // namespace stage
