// Who has lit the most lanterns for the cup, and what that earns.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/tournaments/tournament_data.h"

namespace pellavo {
class TournamentLeaderboardSliceResponse;
}

namespace Engine {

// Those of a leaderboard are sorted by their first place. Where two meet in one place, it belongs to the later one.
const CardMinigameLbRewardInterval* FindRangeContainingPoint(
    const std::vector<CardMinigameLbRewardInterval>& intervals, int place);

class CardMinigameLeaderboardFeature final : public BaseFeature {
public:
    // The best, and the player among those around him. Nothing before it was fetched, or when nobody is ranked.
    using Slice = std::shared_ptr<const pellavo::TournamentLeaderboardSliceResponse>;
    const Slice& TournamentSliceData() const { return _slice; }
    // Empty when there is no such tournament.
    std::vector<CardMinigameLbRewardInterval> GetRewardIntervals() const;

    // The callback always comes.
    void FetchCardMinigameTournament(
        const std::string& tournamentId, ResultCallbackOf<pellavo::TournamentLeaderboardSliceResponse> onComplete);

private:
    Slice _slice;
};

}  // namespace Engine
