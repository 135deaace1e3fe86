// The player's achievements. The server counts; here they are kept, announced and claimed.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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
    // Somebody has claimed, or come further.
    stage::Event<> OnAccomplishmentClaimed, OnAccomplishmentsProgressed;

    // Nobody stays out of the lobby for want of it.
    void FetchAccomplishments(ResultCallback onComplete);
    // By the id of its present stage.
    void ClaimAccomplishment(const std::string& questId, RewardCallback onComplete);

    // In the order in which they are shown. Empty until they have been fetched.
    const std::vector<AccomplishmentCategoryData>& AccomplishmentsCategories() const { return _categories; }
    // Among all players, by points.
    int Rank() const { return _fetched ? _fetched->rank() : 1; }
    std::int64_t MyScore() const;
    std::int64_t SumCompletedStages() const;
    std::int64_t SumClaimableAccomplishments() const;
    std::vector<FriendLeaderboardData> GetFriendsLeaderboard() const;

private:
    void Initialize() override;
    void OnFetched(std::shared_ptr<const pellavo::AccomplishmentFetchResponse> answer);
    void CatchUp();
    void OnAccomplishmentsProgress(const pellavo::AccomplishmentProgress& push);
    std::shared_ptr<AccomplishmentData> Find(const std::string& questId) const;
    void CountClaimable();

    std::shared_ptr<const pellavo::AccomplishmentFetchResponse> _fetched;
    std::vector<AccomplishmentCategoryData> _categories;
    // Of stages that are not known yet.
    std::map<std::string, std::int64_t> _progressToCome;
    JointClaims<> _claims;
    Questions _questions;
};

}  // namespace Engine
