// Achievements: goals with several stages, grouped into categories.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "protocol/cmdDataAccomplishmentFetch.pb.h"

namespace Engine {

struct BuddyUser;

class AccomplishmentData {
public:
    explicit AccomplishmentData(const pellavo::AccomplishmentFetchResponse_Accomplishment& accomplishment)
        : _accomplishment(accomplishment) {}

    // The current stage.
    const pellavo::Quest& Quest() const { return _accomplishment.quest(); }
    // Whether all stages have been claimed.
    bool IsComplete() const { return _accomplishment.completed(); }
    bool IsStageComplete() const { return Quest().currentprogress() >= Quest().maxprogress(); }
    bool CanClaim() const { return IsStageComplete() && !IsComplete(); }
    int CompletedStages() const { return IsComplete() ? Quest().stage() : Quest().stage() - 1; }
    // Puts achievements with a reward to claim first, and complete ones last.
    int DisplayOrder() const;
    // The points for the current stage.
    std::int64_t Points() const;

    // Returns true if this completes the stage.
    bool SetProgress(std::int64_t count);
    // Begins the next stage. If it is null, the achievement is complete.
    void GoToNextStage(const pellavo::Quest* nextStage);

private:
    pellavo::AccomplishmentFetchResponse_Accomplishment _accomplishment;
};

struct AccomplishmentCategoryData {
    explicit AccomplishmentCategoryData(const pellavo::AccomplishmentFetchResponse_AccomplishmentCategories& category);

    std::string Name, IconAssetName;
    int DisplayOrder = 0;
    std::vector<std::shared_ptr<AccomplishmentData>> Accomplishments;

    std::int64_t SumLastStages() const;
    std::int64_t SumCompletedStages() const;
    std::int64_t SumClaimableAccomplishments() const;
};

// A row of the friends' leaderboard.
struct FriendLeaderboardData {
    // The place, counted from 1. 0 until the place is known.
    int Rank = 0;
    std::int64_t Score = 0;
    int UserId = 0, Level = 0;
    std::string Name, ProfilePicture, Fbuid;
    bool IsMe = false;
};

// Ranks the player and their friends by points, the best first. `everybody` lists only the best players of the game:
// other friends are left out. If the player isn't listed, the player's rank may be an estimate. `findBuddy` returns
// null for strangers.
std::vector<FriendLeaderboardData> RankFriends(const pellavo::AccomplishmentFetchResponse& everybody,
    FriendLeaderboardData me, const std::function<const BuddyUser*(int userId)>& findBuddy);

}  // namespace Engine
