// Recurring tournaments, in which players compete for points. The server ranks the players; this feature keeps its
// latest answers.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/tournaments/tournament_data.h"

namespace pellavo {
class TournamentScore;
}

namespace Engine {

// Where a tournament is shown. Despite its name, the Daily tournament begins every half hour.
namespace TournamentDisplay {
constexpr int CardMinigame = 1, Weekly = 5, Daily = 6;
}

class TournamentFeature final : public BaseFeature {
public:
    // Raised by UpdateRanks with the player's old and new place in the half-hour tournament, which may be the same. The
    // old place is -1 if it isn't known.
    stage::Event<int /*before*/, int /*now*/> OnRankChanged;
    stage::Event<> OnResetRank;
    stage::Event<> OnFeatureInitialized;
    // Raised when a period has begun or ended.
    stage::Event<const TournamentData&> OnTournamentUpdated;

    // Reads the tournaments from the catalogue. Called after each sign-in.
    void InitTournaments();

    // Returns the tournament that is running, otherwise the next one to begin. Null if there is none.
    TournamentData* GetTournament(int displayType) const;
    RecurrenceStatus StatusOf(const TournamentData& tournament) const;
    // The lowest level that any tournament requires. -1 if there is no tournament.
    int GetMinimumLevel() const;

    // Fetches the leaderboard if it isn't known yet or may be out of date, for example because the player has won
    // points. After a failure the old one stays, and the next call tries again.
    void FetchLeaderboard(int displayType, ResultCallback onComplete = {});
    // Fetches the best players of last week. All callers are called back, even if they share one request.
    void FetchHOFLeaderboard(ResultCallback onComplete = {});
    const TournamentPlayers& GetHallOfFamePlayers() const { return _hallOfFame; }

    // Updates the leaderboard of the half-hour tournament. Then raises OnRankChanged, or OnResetRank if the player
    // isn't on it.
    void UpdateRanks();
    // The player's place in the half-hour tournament when UpdateRanks last finished. -1 if the player had none, or if
    // UpdateRanks hasn't finished in this period yet.
    int KnownRank() const { return _knownRank; }
    // The player's place when the lobby last showed it in this period. When the place has changed, the lobby animates
    // the change. -1 if the lobby hasn't shown any.
    int LastShownRank = -1;
    void LoadTournamentsPopup(ResultCallback onComplete = {});

    // Returns the ending of an ordinal number: "ST", "ND", "RD" or "TH".
    static std::string GetRankTitle(int rank);

private:
    void Initialize() override;
    void OnDispose() override;

    void StopTimers();
    void AwaitNextPeriod(const std::shared_ptr<TournamentData>& tournament);
    void OnTournamentScoreUpdated(const pellavo::TournamentScore& score);
    stage::UtcTime Now() const;

    // The tournaments that were running or still to come at the last sign-in, in the catalogue's order.
    std::vector<std::shared_ptr<TournamentData>> _tournaments;
    std::vector<TimerPtr> _timers;
    // The display types whose leaderboards don't have to be fetched again.
    std::set<int> _fetched;
    // The callbacks that wait for a leaderboard, by display type.
    std::map<int, std::vector<ResultCallback>> _leaderboardCallbacks;
    int _knownRank = -1;
    TournamentPlayers _hallOfFame;
    bool _isHallOfFameFetched = false;
    // The callbacks that wait for the hall of fame. Not empty while it is being fetched.
    std::vector<ResultCallback> _hallOfFameCallbacks;
};

}  // namespace Engine
