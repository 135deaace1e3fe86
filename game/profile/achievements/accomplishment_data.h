// What long evenings have earned: goals of several stages, in categories.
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

    // The present stage.
    const pellavo::Quest& Quest() const { return _accomplishment.quest(); }
    // All stages are claimed.
    bool IsComplete() const { return _accomplishment.completed(); }
    bool IsStageComplete() const { return Quest().currentprogress() >= Quest().maxprogress(); }
    bool CanClaim() const { return IsStageComplete() && !IsComplete(); }
    int CompletedStages() const { return IsComplete() ? Quest().stage() : Quest().stage() - 1; }
    // What can be claimed stands first, and what is complete last.
    int DisplayOrder() const;
    // That the present stage brings.
    std::int64_t Points() const;

    // True when this completes the stage.
    bool SetProgress(std::int64_t count);
    // Without a next stage it is complete.
    void MoveOn(const pellavo::Quest* nextStage);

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
    // From 1. 0 until the place is known.
    int Rank = 0;
    std::int64_t Score = 0;
    int UserId = 0, Level = 0;
    std::string Name, ProfilePicture, Fbuid;
    bool IsMe = false;
};

// The player and his friends, from the best on. Who stands below all friends keeps his place among everybody, less
// those who are no friends. `findBuddy` knows none but friends.
std::vector<FriendLeaderboardData> RankFriends(const pellavo::AccomplishmentFetchResponse& everybody,
    FriendLeaderboardData me, const std::function<const BuddyUser*(int userId)>& findBuddy);

}  // namespace Engine
