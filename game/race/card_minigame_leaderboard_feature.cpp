/*
 * Keeps the latest slice of a tournament's leaderboard for the screens, and finds the range of
 * places, and so the prize, to which a rank belongs. The slice comes from the server, but the
 * ranges come from TournamentFeature, so either can be there without the other.
 */
#include "game/race/card_minigame_leaderboard_feature.h"

#include <algorithm>

#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/tournaments/tournament_feature.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataTournament.pb.h"

namespace Engine {

const CardMinigameLbRewardInterval* FindRangeContainingPoint(
    const std::vector<CardMinigameLbRewardInterval>& intervals, int place) {
    const auto isIn = [place](const CardMinigameLbRewardInterval& range) {
        return range.From <= place && place <= range.To;
    };
    // Finds the first range that begins at or after the place, then tries this one and the one
    // before it. With the ranges 1-1, 2-3 and 4-10, place 4 finds 4-10 directly, while place 5
    // finds the end and steps back to 4-10.
    const auto next = std::ranges::lower_bound(intervals, place, {}, &CardMinigameLbRewardInterval::From);
    if (next != intervals.end() && isIn(*next)) return &*next;
    return next != intervals.begin() && isIn(*std::prev(next)) ? &*std::prev(next) : nullptr;
}

std::vector<CardMinigameLbRewardInterval> CardMinigameLeaderboardFeature::GetRewardIntervals() const {
    const TournamentData* const tournament =
        GetFeature<TournamentFeature>()->GetTournament(TournamentDisplay::CardMinigame);
    return tournament ? tournament->GetRewardIntervals() : std::vector<CardMinigameLbRewardInterval>();
}

void CardMinigameLeaderboardFeature::FetchCardMinigameTournament(
    const std::string& tournamentId, ResultCallbackOf<pellavo::TournamentLeaderboardSliceResponse> onComplete) {
    pellavo::TournamentLeaderboardRequest request;
    request.set_tournamentid(tournamentId);
    GetService<ServerService>()->Post<pellavo::TournamentLeaderboardSliceResponse>(
        GetFeature<LoginFeature>()->LoginData()->tournamentendpoint() + "/leaderboard-slice", request,
        WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            // Set before onComplete, which may read it. A failed request or an inactive tournament
            // also clears the slice of an earlier fetch.
            _slice = answer.Success() && answer.Data().isactive() ? answer.SharedData() : nullptr;
            onComplete(answer);
        }));
}

}  // namespace Engine
