// One tournament: when it runs, what it gives, and who leads it.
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
    // As the server told it.
    std::shared_ptr<const pellavo::TournamentPlayer> Player;
    // From 1.
    int Rank = 0;
    int Score = 0;
    bool IsMe = false;
    // What this place earns, as the catalogue has it, and how many times coins, credits and trophies count.
    const pellavo::Items* Reward = nullptr;
    float Multiplier = 1;
};

// By rank. Shared with the lists that show them.
using TournamentPlayers = std::vector<std::shared_ptr<const TournamentPlayerData>>;

// What the places from one to another earn, both included.
struct CardMinigameLbRewardInterval {
    int From = 0, To = 0;
    // Nothing for places that win nothing.
    const pellavo::Items* Package = nullptr;
};

class TournamentData {
public:
    using Tier = pellavo::Tournament_Reward_Tier;

    // Rows of the catalogue may be kept.
    TournamentData(const pellavo::Tournament& row, const GameContentModel& content, int ownUserId);

    const std::string& Id() const;
    int MinLevel() const;
    int DisplayType() const;
    int MinPlayers() const;

    RecurrenceStatus Status(stage::UtcTime now) const { return _recurrence.GetRecurrenceStatus(now); }

    void ParseLeaderboard(const std::shared_ptr<const pellavo::TournamentLeaderboardResponse>& answer);
    // That of the last period.
    void ForgetLeaderboard() {
        _players.clear();
        _groupScore = 0;
    }

    // Of the player's own group, which is the first. Empty before the leaderboard was fetched.
    const TournamentPlayers& GetTopPlayers() const { return _players; }
    int GetScore() const { return _groupScore; }
    // Of the first group, in the catalogue's order.
    std::vector<CardMinigameLbRewardInterval> GetRewardIntervals() const;
    // -1 when the player is not in it.
    int GetMyRank() const;
    // Nothing when the tournament has no tiers.
    const Tier* GetCurrentTier() const;
    // The last one once it is reached.
    const Tier* GetNextTier() const;

    // Until the next fetch. True when points came in although the player is not in the leaderboard yet.
    bool AddToMyScore(int delta);

private:
    // By place, from the first.
    std::vector<const pellavo::Items*> RewardsOf(int group) const;

    const pellavo::Tournament& _row;
    const GameContentModel& _content;
    const int _ownUserId;
    const Recurrence _recurrence;
    bool _isFetched = false;
    int _groupScore = 0;
    TournamentPlayers _players;
};

// The best of the last period, without rewards.
TournamentPlayers ParseHallOfFame(
    const std::shared_ptr<const pellavo::TournamentHallOfFameResponse>& answer, int ownUserId);
// What is shown of a place's reward.
pellavo::Items RewardOf(const TournamentPlayerData& player);

}  // namespace Engine
