// The player's achievements. The server counts the progress. This feature stores, announces and claims the
// achievements.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/joint_claims.h"
#include "game/profile/achievements/accomplishment_data.h"
#include "stage/core/event.h"

namespace pellavo {
class AccomplishmentProgress;
}

namespace Engine {

class AccomplishmentFeature final : public BaseFeature {
public:
    // Raised when an achievement was claimed, and when there is progress.
    stage::Event<> OnAccomplishmentClaimed, OnAccomplishmentsProgressed;

    // Fetches the achievements. The player can enter the lobby even if this fails.
    void FetchAccomplishments(ResultCallback onComplete);
    // Claims an achievement by the id of its current stage.
    void ClaimAccomplishment(const std::string& questId, RewardCallback onComplete);

    // The categories, in the order in which they are shown. Empty until they have been fetched.
    const std::vector<AccomplishmentCategoryData>& AccomplishmentsCategories() const { return _categories; }
    // The player's place among all players, by points.
    int Rank() const { return _fetched ? _fetched->rank() : 1; }
    std::int64_t MyScore() const;
    std::int64_t SumCompletedStages() const;
    std::int64_t SumClaimableAccomplishments() const;
    std::vector<FriendLeaderboardData> GetFriendsLeaderboard() const;

private:
    void Initialize() override;
    void OnFetched(std::shared_ptr<const pellavo::AccomplishmentFetchResponse> answer);
    void ApplyFetchedProgress();
    void OnAccomplishmentsProgress(const pellavo::AccomplishmentProgress& push);
    std::shared_ptr<AccomplishmentData> Find(const std::string& questId) const;
    void CountClaimable();

    std::shared_ptr<const pellavo::AccomplishmentFetchResponse> _fetched;
    std::vector<AccomplishmentCategoryData> _categories;
    // The progress of stages that aren't known yet, by their id.
    std::map<std::string, std::int64_t> _progressOfUnknownStages;
    JointClaims<> _claims;
    RequestTracker _requestTracker;
};

}  // namespace Engine
