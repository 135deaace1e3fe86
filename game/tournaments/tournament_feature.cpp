/*
 * Holds the tournaments of the current sign-in, follows their periods with timers, and fetches
 * leaderboards and the hall of fame from the server. InitTournaments has to run first: without
 * tournaments, a leaderboard fetch calls back at once and sends nothing. `_fetched` marks the
 * display types whose leaderboards are current, and score messages, new periods and opening the
 * popup remove marks so that the next fetch asks the server again. Callers that arrive during a
 * request join its waiting list. UpdateRanks builds on such a fetch and turns the result into rank
 * events.
 */
#include "game/tournaments/tournament_feature.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/core/utilities.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/session/server_time_service.h"
#include "game/tournaments/tournaments_popup.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/cmdDataTournamentScore.pb.h"
#include "stage/system/text.h"

namespace Engine {

void TournamentFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::TournamentScore>([this](const auto& push) {
        if (push.Success()) OnTournamentScoreUpdated(push.Data());
    }));
    Keep(GetFeature<RoomFeature>()->OnChangeStateCompleted.Subscribe([this](const RoomData& room) {
        if (room.ServerRoomState != ServerRoomState::InterMission || GetPopupService()->IsActiveAnyPopup()) return;
        // Without this, FetchLeaderboard could take the marked leaderboard as current, and
        // UpdateRanks would compare the player's place with itself.
        _fetched.erase(TournamentDisplay::Daily);
        UpdateRanks();
    }));
    GetService<IActionService>()->BindAction(
        BingoActions::ShowTournamentsPopup, [this](ResultCallback done) { LoadTournamentsPopup(std::move(done)); });
}

void TournamentFeature::OnDispose() {
    StopTimers();
    // Drop the callbacks that are still waiting: they may keep this feature alive.
    _leaderboardCallbacks.clear();
    _hallOfFameCallbacks.clear();
}

void TournamentFeature::StopTimers() {
    // The member is emptied before any timer is stopped, so the loop runs over its own list.
    for (const TimerPtr& timer : std::exchange(_timers, {}))
        if (timer) timer->StopTimer();
}

// Returns the server's time, which doesn't depend on the clock of this device.
stage::UtcTime TournamentFeature::Now() const { return GetService<ServerTimeService>()->GetUtcTime(); }

RecurrenceStatus TournamentFeature::StatusOf(const TournamentData& tournament) const {
    return tournament.Status(Now());
}

// Rebuilds everything from the catalogue. Callbacks that wait for a running request are kept, and
// its answer finds the rebuilt tournament by id.
void TournamentFeature::InitTournaments() {
    StopTimers();
    _tournaments.clear();
    _fetched.clear();
    LastShownRank = _knownRank = -1;
    _isHallOfFameFetched = false;
    const auto content = GetFeature<GameContentFeature>();
    const int userId = GetFeature<UserStateFeature>()->GetUserId();
    for (const auto& row : content->GameContent().tournaments()) {
        const auto tournament = std::make_shared<TournamentData>(row, content->GetGameContentModel(), userId);
        const RecurrenceState state = StatusOf(*tournament).State;
        if (state != RecurrenceState::Active && state != RecurrenceState::Pending) continue;
        // If two rows have the same id, the later one replaces the earlier one.
        std::erase_if(_tournaments, [&](const auto& earlier) { return earlier->Id() == tournament->Id(); });
        _tournaments.push_back(tournament);
        AwaitNextPeriod(tournament);
    }
    // Raised last, so that subscribers see the complete list, for example through GetMinimumLevel.
    OnFeatureInitialized.Raise();
}

// Waits for the tournament's next change of state, handles it, and then calls itself for the one
// after. The chain ends when the tournament has expired or the timers are stopped.
void TournamentFeature::AwaitNextPeriod(const std::shared_ptr<TournamentData>& tournament) {
    const RecurrenceStatus status = StatusOf(*tournament);
    if (status.State == RecurrenceState::Expired) return;
    // The callback reads the status again, so it must not run before the change. The added lead
    // makes it run later than the status alone would.
    const auto left =
        std::chrono::duration_cast<std::chrono::milliseconds>(status.Time + ServerTimeService::LargestLead).count();
    // Each period adds a timer. Dropping the finished ones keeps the list from growing.
    std::erase_if(_timers, [](const TimerPtr& timer) { return !timer || !timer->IsActive(); });
    _timers.push_back(GetTimerService()->StartTimerMs(left, WhileAlive([this, tournament] {
        _fetched.erase(tournament->DisplayType());
        // Only a new period clears the leaderboard. When a period ends and the next is still
        // pending, the final places stay available.
        if (StatusOf(*tournament).State == RecurrenceState::Active) tournament->ForgetLeaderboard();
        // Reset before the event below, because its subscribers may read these places.
        if (tournament->DisplayType() == TournamentDisplay::Daily) LastShownRank = _knownRank = -1;
        _isHallOfFameFetched = false;
        OnTournamentUpdated.Raise(*tournament);
        FetchHOFLeaderboard();
        AwaitNextPeriod(tournament);
    }),
        TimeMode::RealTime));
}

// A running tournament wins at once. Otherwise the pending one with the least time left is chosen:
// of two that begin in 10 and 5 minutes, the second. If the times are equal, the earlier one in
// the list stays.
TournamentData* TournamentFeature::GetTournament(int displayType) const {
    TournamentData* next = nullptr;
    stage::Ticks soonest{};
    for (const auto& tournament : _tournaments) {
        if (tournament->DisplayType() != displayType) continue;
        const RecurrenceStatus status = StatusOf(*tournament);
        if (status.State == RecurrenceState::Active) return tournament.get();
        if (status.State != RecurrenceState::Pending || (next && status.Time >= soonest)) continue;
        next = tournament.get();
        soonest = status.Time;
    }
    return next;
}

int TournamentFeature::GetMinimumLevel() const {
    const auto easiest = std::ranges::min_element(_tournaments, {}, &TournamentData::MinLevel);
    return easiest == _tournaments.end() ? -1 : (*easiest)->MinLevel();
}

void TournamentFeature::FetchLeaderboard(int displayType, ResultCallback onComplete) {
    const TournamentData* const wanted = GetTournament(displayType);
    auto& waiting = _leaderboardCallbacks[displayType];
    // The mark is set when a request is sent, so a mark alone doesn't mean that the answer is
    // here. If others are still waiting, this caller has to wait with them.
    if (!wanted || (waiting.empty() && _fetched.contains(displayType))) {
        if (onComplete) onComplete({});
        return;
    }
    // An empty callback is added too, because a list that isn't empty is the sign that a request
    // is running.
    waiting.push_back(std::move(onComplete));
    if (waiting.size() > 1) return;
    // Mark the leaderboard as fetched now, not when the answer arrives. If the player wins points in the meantime, the
    // mark is removed, and the next call fetches the leaderboard again.
    _fetched.insert(displayType);
    pellavo::TournamentLeaderboardRequest request;
    request.set_tournamentid(wanted->Id());
    GetService<ServerService>()->Post<pellavo::TournamentLeaderboardResponse>(
        GetFeature<LoginFeature>()->LoginData()->tournamentendpoint() + "/leaderboard", request,
        WhileAlive([this, displayType, id = wanted->Id()](const auto& answer) {
            // Looks the tournament up by id, since InitTournaments may have replaced the objects
            // while the request was running. If the id is gone, the answer is dropped.
            const auto asked = std::ranges::find(_tournaments, id, [](const auto& held) { return held->Id(); });
            if (answer.Failed() || !answer.SharedData()) _fetched.erase(displayType);
            else if (asked != _tournaments.end()) (*asked)->ParseLeaderboard(answer.SharedData());
            // Takes the callbacks out first, so that one of them can call FetchLeaderboard again
            // without changing the list in this loop. They are told after a failure too, with the
            // same result.
            for (const ResultCallback& tell : std::exchange(_leaderboardCallbacks[displayType], {}))
                if (tell) tell({});
        }));
}

void TournamentFeature::FetchHOFLeaderboard(ResultCallback onComplete) {
    if (_isHallOfFameFetched) {
        if (onComplete) onComplete({});
        return;
    }
    _hallOfFameCallbacks.push_back(std::move(onComplete));
    // Only the first caller sends the request. Unlike a leaderboard's mark, the flag is set when
    // the answer arrives, so the waiting list alone prevents a second request.
    if (_hallOfFameCallbacks.size() > 1) return;
    pellavo::TournamentHallOfFameRequest request;
    request.set_tournamenttype(std::to_string(TournamentDisplay::Weekly));
    GetService<ServerService>()->Post<pellavo::TournamentHallOfFameResponse>(
        GetFeature<LoginFeature>()->LoginData()->tournamentendpoint() + "/hall-of-fame", request,
        WhileAlive([this](const auto& answer) {
            _isHallOfFameFetched = answer.Success() && answer.SharedData();
            if (_isHallOfFameFetched)
                _hallOfFame = ParseHallOfFame(answer.SharedData(), GetFeature<UserStateFeature>()->GetUserId());
            // After a failure, screens show the old list.
            for (const ResultCallback& tell : std::exchange(_hallOfFameCallbacks, {}))
                if (tell) tell({});
        }));
}

// Reads the old place before fetching, because the answer overwrites it. A move from place 5 to 3
// raises OnRankChanged with 5 and 3; the first known place in a period comes with -1 as the old
// one.
void TournamentFeature::UpdateRanks() {
    const TournamentData* const before = GetTournament(TournamentDisplay::Daily);
    // Ignore the old leaderboard if the player has no known place in this period yet: it may be from the previous
    // period.
    const int previous = before && _knownRank > 0 ? before->GetMyRank() : -1;
    FetchLeaderboard(TournamentDisplay::Daily, WhileAlive([this, previous](const Result<>&) {
        // Looked up again, because another tournament may have become the current one during the
        // request.
        const TournamentData* const tournament = GetTournament(TournamentDisplay::Daily);
        if (!tournament) return;
        _knownRank = tournament->GetMyRank();
        if (_knownRank > 0) OnRankChanged.Raise(previous, _knownRank);
        else OnResetRank.Raise();
    }));
}

void TournamentFeature::OnTournamentScoreUpdated(const pellavo::TournamentScore& score) {
    const TournamentData* const race = GetTournament(TournamentDisplay::CardMinigame);
    // Scores of the card minigame's tournament are ignored here and leave all marks in place.
    if (race && race->Id() == score.tournamentid()) return;
    for (const auto& tournament : _tournaments)
        if (tournament->Id() == score.tournamentid()) tournament->AddToMyScore(score.delta());
    // The added points only bridge the time until the next fetch. Other players' scores and all
    // ranks still have to come from the server.
    _fetched.clear();
}

void TournamentFeature::LoadTournamentsPopup(ResultCallback onComplete) {
    _fetched.clear();
    GetPopupService()->Show(Create<TournamentsPopupController>(), PopupDisplayMode::Regular, std::move(onComplete));
}

// Keeps the last two characters of the number with its suffix, so 21 gives "ST". The text must
// have at least two characters.
std::string TournamentFeature::GetRankTitle(int rank) {
    const std::string place = DisplayWithSuffix(rank);
    return stage::ToUpper(std::string_view(place).substr(place.size() - 2));
}

}  // namespace Engine
