// A tournament: when it runs, its prizes, and its leaderboard.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/time_utils.h"
#include "framework/engine.h"

namespace pellavo {
class Items;
class Tournament;
class TournamentHallOfFameResponse;
class TournamentLeaderboardResponse;
class TournamentPlayer;
class Tournament_Reward_Tier;
}  // namespace pellavo

namespace Engine {

struct GameContentModel;

struct TournamentPlayerData {
    // The player, as sent by the server.
    std::shared_ptr<const pellavo::TournamentPlayer> Player;
    // The player's place, from 1.
    int Rank = 0;
    int Score = 0;
    bool IsMe = false;
    // The catalogue's prize for this place, and the factor that multiplies its coins, credits and trophies.
    const pellavo::Items* Reward = nullptr;
    float Multiplier = 1;
};

// Sorted by rank. Shared with the lists that show them.
using TournamentPlayers = std::vector<std::shared_ptr<const TournamentPlayerData>>;

// The prize for all places from `From` to `To`, including both.
struct CardMinigameLbRewardInterval {
    int From = 0, To = 0;
    // The prize for these places. Null if they win nothing.
    const pellavo::Items* Package = nullptr;
};

class TournamentData {
public:
    using Tier = pellavo::Tournament_Reward_Tier;

    // Keeps references to the catalogue, which never deletes its rows.
    TournamentData(const pellavo::Tournament& row, const GameContentModel& content, int ownUserId);

    const std::string& Id() const;
    int MinLevel() const;
    int DisplayType() const;
    int MinPlayers() const;

    RecurrenceStatus Status(stage::UtcTime now) const { return _recurrence.GetRecurrenceStatus(now); }

    void ParseLeaderboard(const std::shared_ptr<const pellavo::TournamentLeaderboardResponse>& answer);
    // Clears the leaderboard of the last period.
    void ForgetLeaderboard() {
        _players.clear();
        _groupScore = 0;
    }

    // The players in the player's own group, the best first. Empty until the leaderboard has been fetched.
    const TournamentPlayers& GetTopPlayers() const { return _players; }
    int GetScore() const { return _groupScore; }
    // Returns the prizes that the player's group can win, in the catalogue's order.
    std::vector<CardMinigameLbRewardInterval> GetRewardIntervals() const;
    // Returns the player's place, or -1 if they aren't on the leaderboard.
    int GetMyRank() const;
    // Returns the tier of prizes that the group has reached. Null if the tournament has no tiers.
    const Tier* GetCurrentTier() const;
    // Returns the next tier that the group can reach, or the last tier if it has reached all of them. Null if the
    // tournament has no tiers.
    const Tier* GetNextTier() const;

    // Adds points to the player's score on the leaderboard. The next fetch replaces that score. Returns true if the
    // player isn't on the leaderboard yet. Does nothing before the first fetch.
    bool AddToMyScore(int delta);

private:
    // Returns the prizes of a group, one for each place, beginning with the first place.
    std::vector<const pellavo::Items*> RewardsOf(int group) const;

    const pellavo::Tournament& _row;
    const GameContentModel& _content;
    const int _ownUserId;
    const Recurrence _recurrence;
    bool _isFetched = false;
    int _groupScore = 0;
    TournamentPlayers _players;
};

// Returns the best players of the last period, without prizes.
TournamentPlayers ParseHallOfFame(
    const std::shared_ptr<const pellavo::TournamentHallOfFameResponse>& answer, int ownUserId);
// Returns the prize for the player's place, after applying `Multiplier`.
pellavo::Items RewardOf(const TournamentPlayerData& player);

}  // namespace Engine
