#include "game/quests/quest_feature.h"

#include <limits>

#include "framework/core/action_service.h"
#include "framework/core/operations_queue.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/toaster_service.h"
#include "game/inventory/trade_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_level_feature.h"
#include "game/quests/quest_board_popup.h"
#include "game/quests/quest_progress_toaster.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataQuestComplete.pb.h"
#include "protocol/cmdDataQuestForfeit.pb.h"
#include "stage/core/stage.h"
#include "stage/system/dates.h"
#include "stage/system/numbers.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

using std::chrono::days;
using std::chrono::hours;

constexpr const char* LastDisplayKey = "questsLastDisplay";
constexpr hours ShortestPause{2};
constexpr std::int64_t AfterCooldownMs = 1000;

int DayOfTheYear(stage::UtcTime time) {
    const auto day = std::chrono::floor<days>(time);
    const std::chrono::year_month_day date(day);
    return static_cast<int>((day - std::chrono::sys_days(date.year() / 1 / 1)).count());
}

// Updates the progress of a quest, and its reward if that has changed.
void ApplyProgress(QuestModel& quest, const pellavo::QuestProgress::Progress& told) {
    quest.Message.set_currentprogress(told.currentprogress());
    if (told.has_rewarditems()) *quest.Message.mutable_rewarditems() = told.rewarditems().items();
}

}  // namespace

void QuestFeature::Initialize() {
    GetService<IActionService>()->BindAction(
        BingoActions::ShowQuestPopup, [this](ResultCallback done) { ShowQuestBoard(std::move(done)); });
    Keep(GetSocketService()->Register<pellavo::QuestProgress>(
        [this](const auto& push) { OnQuestProgress(push.Data()); }));
    Keep(GetSocketService()->OnConnected.Subscribe([this] {
        if (_areBoardsFetched) FetchAllQuests();
    }));
    Keep(GetFeature<InboxFeature>()->OnFeatureFlagReceived.Subscribe([this](const MailMessage& message) {
        if (message.featureType != "questsPopup") return;
        _isOpeningDue = true;
        OpenByItself();
    }));
}

void QuestFeature::OnDispose() {
    if (_timer) _timer->StopTimer();
}

// The boards

void QuestFeature::FetchAllQuests() {
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    const int requestNumber = _requestTracker.BeginRequest();
    _isFetching = true;
    OperationsQueue::Do(
        [this, requestNumber](ResultCallback done) { Fetch("daily", _daily, requestNumber, std::move(done)); })
        .And([this, requestNumber](
                 ResultCallback done) { Fetch("cooldown", _cooldown, requestNumber, std::move(done)); })
        .Finally(WhileAlive([this, requestNumber](const Result<>& result) {
            if (_requestTracker.IsLatest(requestNumber)) OnAllFetched(result);
        }))
        .Run("Fetch all quest boards");
}

void QuestFeature::Fetch(const char* type, QuestBoardModel& board, int requestNumber, ResultCallback onComplete) {
    pellavo::QuestFetchRequest request;
    request.set_questboardtype(type);
    GetSocketService()->Emit<pellavo::QuestFetchResponse>(request,
        WhileAlive([this, type, &board, requestNumber, onComplete = std::move(onComplete)](const auto& answer) {
            if (answer.Failed())
                Debugger::LogError(
                    std::string("[Feature][Quests] Failed to fetch ") + type + " quests!", answer.ToString());
            else if (_requestTracker.IsLatest(requestNumber)) board.Apply(answer.Data());
            onComplete(answer);
        }));
}

void QuestFeature::OnAllFetched(const Result<>& result) {
    Debugger::Log("All quest boards fetched!");
    _isFetching = false;
    ApplyPendingProgress();
    _areBoardsFetched = result.Success();
    // If the boards could not be fetched, the old ones stay available.
    if (_areBoardsFetched)
        _isQuestsAvailable = _daily.MinLevel > 0 || GetService<ServerTimeService>()->Timestamp() < _daily.EndsAt;
    FetchLater();
    WatchLevel();
    if (result.Success() && !_isQuestsAvailable) OnQuestsUnavailable.Raise();
    OnQuestsFetched.Raise();
    QuestsChanged();
    if (result.Success() && !std::exchange(_isInitialized, true)) _isOpeningDue |= IsDueToday();
    if (_isOpeningDue) OpenByItself();
}

// Schedules the next fetch: shortly after a board ends or a cooldown is over, whichever comes first. After a failure,
// no later than a minute from now.
void QuestFeature::FetchLater() {
    const std::int64_t now = GetService<ServerTimeService>()->Timestamp();
    std::int64_t next = _areBoardsFetched ? std::numeric_limits<std::int64_t>::max() : now + TimeGapMs;
    for (const QuestBoardModel* const board : {&_daily, &_cooldown}) {
        if (const std::int64_t newOnes = board->EndsAt + TimeGapMs; now < newOnes) next = std::min(next, newOnes);
        for (const QuestPtr& quest : board->Quests)
            if (quest->IsOnCooldown(now)) next = std::min(next, quest->Message.cooldownexpiresat() + AfterCooldownMs);
    }
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    if (next == std::numeric_limits<std::int64_t>::max()) return;
    _timer = GetTimerService()->StartTimerMs(next - now, WhileAlive([this] { FetchAllQuests(); }), TimeMode::RealTime);
}

void QuestFeature::WatchLevel() {
    _levels.End();
    const auto levels = GetFeature<UserLevelFeature>();
    if (levels->Userlevel() >= _daily.MinLevel) return;
    _levels = levels->OnUserLevelChanged.Subscribe([this](int level) {
        if (level >= _daily.MinLevel) FetchAllQuests();
    });
}

int QuestFeature::GetMinLevel() const {
    return _daily.MinLevel > 0 || _daily.EndsAt > 0 ? _daily.MinLevel : std::numeric_limits<int>::max();
}

int QuestFeature::GetCompletedQuestsAmount() const {
    int count = 0;
    for (const QuestBoardModel* const board : {&_daily, &_cooldown})
        for (const QuestPtr& quest : board->Quests)
            count += quest->CanClaim(GetService<ServerTimeService>()->Timestamp());
    return count;
}

QuestPtr QuestFeature::Find(const std::string& playerQuestId) const {
    const QuestPtr quest = _daily.Find(playerQuestId);
    return quest ? quest : _cooldown.Find(playerQuestId);
}

void QuestFeature::QuestsChanged() {
    GetFeature<ButtonCounts>()->Set(BingoActions::ShowQuestPopup, *this, GetCompletedQuestsAmount());
    OnQuestsCompleted.Raise(HasCompletedQuests());
}

// Progress

void QuestFeature::OnQuestProgress(const pellavo::QuestProgress& push) {
    for (const auto& progress : push.progress()) {
        const QuestPtr quest = Find(progress.playerquestid());
        // Store the progress if its quest isn't known yet, or if the boards are being fetched: the fetched quests may
        // lack this progress.
        if (!quest || _isFetching) {
            auto& pending = _pendingProgress[progress.playerquestid()];
            pending.set_currentprogress(progress.currentprogress());
            // Keep the earlier reward if this message doesn't contain one.
            if (progress.has_rewarditems()) *pending.mutable_rewarditems() = progress.rewarditems();
        }
        if (!quest) continue;
        const std::int64_t before = quest->CurrentProgress();
        ApplyProgress(*quest, progress);
        ShowQuestProgress(*GetService<ToasterService>(), *quest, before);
    }
    QuestsChanged();
}

void QuestFeature::ApplyPendingProgress() {
    // Wait until the boards have been fetched: the fetched quests may lack the stored progress.
    if (_isFetching) return;
    std::erase_if(_pendingProgress, [this](const auto& told) {
        const auto& [id, progress] = told;
        const QuestPtr quest = Find(id);
        if (quest && quest->CurrentProgress() <= progress.currentprogress()) ApplyProgress(*quest, progress);
        return quest != nullptr;
    });
}

// Claims and swaps

void QuestFeature::CompleteQuest(const QuestModel& quest, RewardCallback onComplete) {
    if (!_claims.Begin(quest.PlayerQuestId(), std::move(onComplete))) return;
    pellavo::QuestCompleteRequest request;
    request.set_playerquestid(quest.PlayerQuestId());
    GetFeature<TradeFeature>()->Claim<pellavo::QuestCompleteResponse>(
        request, InAnyCase([this, id = quest.PlayerQuestId()](const auto& answer, const auto& reward) {
            if (reward) OnQuestCompleted(id, answer.Data());
            _claims.End(id, reward);
        }));
}

void QuestFeature::OnQuestCompleted(const std::string& id, const pellavo::QuestCompleteResponse& answer) {
    // Do nothing if a new board has arrived in the meantime: it no longer contains the claimed quest.
    if (!Find(id)) return;
    QuestBoardModel& board = _cooldown.Find(id) ? _cooldown : _daily;
    // Adds the quest that follows the claimed one, unless it is on the board already: a repeatable quest at the
    // beginning of its board, a daily one at the end.
    const auto hang = [&](const pellavo::Quest& quest) {
        if (Find(quest.playerquestid())) return;
        board.Quests.insert(
            &board == &_cooldown ? board.Quests.begin() : board.Quests.end(), std::make_shared<QuestModel>(quest));
    };
    if (answer.has_newquest()) hang(answer.newquest());
    if (answer.has_nextstage()) hang(answer.nextstage());
    bool rests = false;
    for (const auto& cooldown : answer.cooldowns()) {
        const QuestPtr quest = _cooldown.Find(cooldown.playerquestid());
        if (!quest) continue;
        quest->Message.set_cooldownstartedat(cooldown.cooldownstartedat());
        quest->Message.set_cooldownexpiresat(cooldown.cooldownexpiresat());
        quest->Message.set_currentprogress(0);
        rests |= quest->PlayerQuestId() == id;
    }
    if (!rests) std::erase_if(board.Quests, [&](const QuestPtr& quest) { return quest->PlayerQuestId() == id; });
    _pendingProgress.erase(id);
    ApplyPendingProgress();
    // If the boards are being fetched, fetch them again: the first answer may still contain the claimed quest.
    _isFetching ? FetchAllQuests() : FetchLater();
    QuestsChanged();
}

void QuestFeature::ForfeitQuest(const QuestModel& quest) {
    GetPopupService()->Show(
        Create<ForfeitQuestPopupController>(ForfeitQuestion{.Quest = quest.Message.title(),
            .OnForfeitQuest = WhileAlive([this, id = quest.PlayerQuestId()] { RequestForfeit(id); })}),
        PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room, StateId::EndGame}});
}

void QuestFeature::RequestForfeit(const std::string& playerQuestId) {
    pellavo::QuestForfeitRequest request;
    request.set_playerquestid(playerQuestId);
    _isSwapping = true;
    QuestsChanged();
    GetSocketService()->Emit<pellavo::QuestForfeitResponse>(
        request, WhileAlive([this, playerQuestId](const auto& answer) {
            _isSwapping = false;
            if (answer.Failed()) {
                QuestsChanged();
                // Fetch the boards if there was no answer: the server may have swapped the quest anyway, or may still
                // do so.
                if (answer.ErrorCode() == NoAnswer) {
                    FetchAllQuests();
                    GetTimerService()->StartTimerMs(
                        TimeGapMs, WhileAlive([this] { FetchAllQuests(); }), TimeMode::RealTime);
                }
                return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            }
            // Don't count the swap if a new board has arrived in the meantime: that board already includes the swap.
            if (!Find(playerQuestId)) return QuestsChanged();
            ++_daily.ForfeitCount;
            _daily.Quests.push_back(std::make_shared<QuestModel>(answer.Data().quest()));
            ApplyPendingProgress();
            RemoveQuest(playerQuestId);
            if (_isFetching) FetchAllQuests();
        }));
}

void QuestFeature::RemoveQuest(const std::string& playerQuestId) {
    for (QuestBoardModel* const board : {&_daily, &_cooldown})
        std::erase_if(board->Quests, [&](const QuestPtr& quest) { return quest->PlayerQuestId() == playerQuestId; });
    QuestsChanged();
}

// Taking the player to a quest's room or continent

void QuestFeature::Play(const pellavo::Quest::Location& location) {
    if (location.destination() != "room" && location.destination() != "continent")
        return Debugger::LogError("[Controller][QuestCard] Location destination is not supported yet",
            "Location destination: " + location.destination());
    GetPopupService()->CloseCurrent(
        PopupCloseCommand::Close, WhileAlive([this, location](const Result<>&) { GoTo(location); }));
}

void QuestFeature::GoTo(const pellavo::Quest::Location& location) {
    const auto rooms = GetFeature<RoomFeature>();
    if (rooms->IsActiveRoom() && rooms->CurrentRoomSubState() == RoomSubState::Game) return;
    if (location.destination() == "continent") return GetFeature<LobbyRoomFeature>()->GoToLobbyContinent(location.id());
    if (rooms->IsActiveRoom() && rooms->Data()->RoomId == location.id()) return;
    // Cover the screen until the room opens, or until another state begins if the player can't enter the room.
    _joining = GetService<LoadingScreenService>()->CreateLoadingScreen();
    _joining->ShowLoadingScreen();
    _untilJoined += rooms->OnRoomStateChanged.Subscribe([this](auto) { EndJoining(); });
    _untilJoined += GetService<ClientFSM>()->OnStateChange.Subscribe([this](FSMState&) { EndJoining(); });
    rooms->ForceJoinRoom(location.id(), WhileAlive([this](const Result<>& result) {
        // Uncover the screen if the player isn't entering the room yet. They may first have to claim the rewards of an
        // earlier round, which are in a letter.
        if (result.Failed() || !GetService<ClientFSM>()->IsInTransition()) EndJoining();
    }));
}

void QuestFeature::EndJoining() {
    _untilJoined.End();
    if (_joining) std::exchange(_joining, nullptr)->HideLoadingScreen({}, true);
}

// Opening the board

// Returns false for players who have just reached the level that unlocks the quests: a letter in the inbox invites them
// to the board.
bool QuestFeature::IsDueToday() const {
    if (_daily.Quests.empty() || GetFeature<UserLevelFeature>()->Userlevel() <= _daily.MinLevel) return false;
    const auto stored = stage::ReadNumber<std::int64_t>(stage::Get<stage::Preferences>().GetString(LastDisplayKey));
    if (!stored) return true;
    const stage::UtcTime last = stage::YearOne + stage::Ticks(*stored & ~stage::UtcMark);
    const stage::UtcTime now = GetService<ServerTimeService>()->GetUtcTime();
    return DayOfTheYear(last) != DayOfTheYear(now) && now - last > ShortestPause;
}

void QuestFeature::OpenByItself() {
    const bool areToCome =
        _isFetching || !_areBoardsFetched || GetFeature<UserLevelFeature>()->Userlevel() < GetMinLevel();
    if (_daily.Quests.empty() && areToCome) return;
    _isOpeningDue = false;
    if (!_currentBoard.expired()) return;
    const stage::UtcTime now = GetService<ServerTimeService>()->GetUtcTime();
    stage::Get<stage::Preferences>().SetString(
        LastDisplayKey, std::to_string(stage::TicksSinceYearOne(now) | stage::UtcMark));
    ShowQuestBoard({}, {.AllowedStates = {StateId::Lobby}, .WaitsWhileBusy = true, .Priority = BoardPriority});
}

void QuestFeature::ShowQuestBoard(ResultCallback onComplete) {
    ShowQuestBoard(std::move(onComplete),
        {.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room, StateId::EndGame}, .Priority = BoardPriority});
}

void QuestFeature::ShowQuestBoard(ResultCallback onComplete, PopupOptions options) {
    const auto board = Create<QuestBoardPopupController>();
    _currentBoard = board;
    GetPopupService()->Show(board, PopupDisplayMode::Regular, std::move(onComplete), std::move(options));
}

}  // namespace Engine
