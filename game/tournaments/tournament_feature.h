// Competitions for points, which run again and again. The server ranks the players; here is what it said last.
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

// Where a tournament is shown.
namespace TournamentDisplay {
constexpr int CardMinigame = 1, Weekly = 5, Daily = 6;
}

class TournamentFeature final : public BaseFeature {
public:
    // The player's place in the half hour's tournament. -1 when he had none before.
    stage::Event<int /*before*/, int /*now*/> OnRankChanged;
    stage::Event<> OnResetRank;
    stage::Event<> OnFeatureInitialized;
    // A period has begun or ended.
    stage::Event<const TournamentData&> OnTournamentUpdated;

    // From the catalogue, with each connection.
    void InitTournaments();

    // The one that runs, or else the next to begin. Nothing when there is none.
    TournamentData* GetTournament(int displayType) const;
    RecurrenceStatus StatusOf(const TournamentData& tournament) const;
    // Of all tournaments; -1 when there is none.
    int GetMinimumLevel() const;

    // Asks only when something may have changed. After a failure the old leaderboard stays, and the next call asks
    // again.
    void FetchLeaderboard(int displayType, ResultCallback onComplete = {});
    // Last week's best. Everybody who waits is told.
    void FetchHOFLeaderboard(ResultCallback onComplete = {});
    const TournamentPlayers& GetHallOfFamePlayers() const { return _hallOfFame; }

    // Fetches the short tournament, and tells where the player stands now.
    void UpdateRanks();
    // What that has told last in this period. -1 when he has no place, or nobody has asked.
    int KnownRank() const { return _knownRank; }
    // Where the lobby has last shown him in this period: from there his place rises or falls. -1 when it has not.
    int RankShown = -1;
    void LoadTournamentsPopup(ResultCallback onComplete = {});

    // What stands after a place: "ST", "ND", "RD", "TH".
    static std::string GetRankTitle(int rank);

private:
    void Initialize() override;
    void OnDispose() override;

    void StopTimers();
    void AwaitNextPeriod(const std::shared_ptr<TournamentData>& tournament);
    void OnTournamentScoreUpdated(const pellavo::TournamentScore& score);
    stage::UtcTime Now() const;

    // In the catalogue's order.
    std::vector<std::shared_ptr<TournamentData>> _tournaments;
    std::vector<TimerPtr> _timers;
    // By display type: those that need not be asked for again.
    std::set<int> _fetched;
    // By display type: who waits for a leaderboard that is on its way.
    std::map<int, std::vector<ResultCallback>> _leaderboardCallbacks;
    int _knownRank = -1;
    TournamentPlayers _hallOfFame;
    bool _isHallOfFameFetched = false;
    // Not empty while it is on its way.
    std::vector<ResultCallback> _hallOfFameCallbacks;
};

}  // namespace Engine
