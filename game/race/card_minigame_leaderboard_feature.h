// The leaderboard of the lantern cup: who has won the most lanterns, and what each place earns.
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

// Returns the interval that contains a place, or null. `intervals` must be sorted by their first place. If two of them
// contain the place, the later one counts.
const CardMinigameLbRewardInterval* FindRangeContainingPoint(
    const std::vector<CardMinigameLbRewardInterval>& intervals, int place);

class CardMinigameLeaderboardFeature final : public BaseFeature {
public:
    // The best players of the tournament, the player, and others with a similar rank. Null unless the last fetch has
    // succeeded and the tournament is active.
    using Slice = std::shared_ptr<const pellavo::TournamentLeaderboardSliceResponse>;
    const Slice& TournamentSliceData() const { return _slice; }
    // Returns the prizes for each range of places. Empty if there is no tournament for the cup.
    std::vector<CardMinigameLbRewardInterval> GetRewardIntervals() const;

    // Calls back even if the request has failed.
    void FetchCardMinigameTournament(
        const std::string& tournamentId, ResultCallbackOf<pellavo::TournamentLeaderboardSliceResponse> onComplete);

private:
    Slice _slice;
};

}  // namespace Engine
