/*
 * Holds the accomplishments by category, with their progress and stages, and builds the ranking of
 * the player among friends. A category creates its accomplishments from the server's answer and
 * computes its totals on each call, so they follow SetProgress and GoToNextStage without further
 * updates. RankFriends keeps no state: it filters the server's leaderboard down to friends, adds
 * the player, sorts and numbers the rows.
 */
#include "game/profile/achievements/accomplishment_data.h"

#include <algorithm>

#include "game/friends/buddy_user.h"

namespace Engine {

namespace {

template <class Function>
std::int64_t Sum(const std::vector<std::shared_ptr<AccomplishmentData>>& accomplishments, Function amountOf) {
    std::int64_t sum = 0;
    for (const auto& accomplishment : accomplishments) sum += amountOf(*accomplishment);
    return sum;
}

}  // namespace

// Sorts claimable accomplishments first and completed ones last: an order of 5 becomes -999995 or
// 1000005. The groups stay apart as long as the server's numbers are far smaller than a million.
int AccomplishmentData::DisplayOrder() const {
    constexpr int BehindAllOthers = 1'000'000;
    const int order = _accomplishment.displayorder();
    return IsComplete() ? order + BehindAllOthers : CanClaim() ? order - BehindAllOthers : order;
}

std::int64_t AccomplishmentData::Points() const {
    const auto& points = Quest().rewarditems().container().currencies().accomplishmentpoints().data();
    return points.empty() ? 0 : points[0].amount();
}

// Returns true only if this count makes the accomplishment claimable, so a further increase
// doesn't report it again.
bool AccomplishmentData::SetProgress(std::int64_t count) {
    const bool couldClaim = CanClaim();
    _accomplishment.mutable_quest()->set_currentprogress(count);
    return CanClaim() && !couldClaim;
}

// The new quest replaces the old one with its progress. Null means that no stage is left; the last
// quest then stays in place, so Points and the stage sums can still read it.
void AccomplishmentData::GoToNextStage(const pellavo::Quest* nextStage) {
    if (nextStage) *_accomplishment.mutable_quest() = *nextStage;
    else _accomplishment.set_completed(true);
}

AccomplishmentCategoryData::AccomplishmentCategoryData(
    const pellavo::AccomplishmentFetchResponse_AccomplishmentCategories& category)
    : Name(category.name()), IconAssetName(category.asset().name()), DisplayOrder(category.displayorder()) {
    for (const auto& accomplishment : category.accomplishments())
        Accomplishments.push_back(std::make_shared<AccomplishmentData>(accomplishment));
}

std::int64_t AccomplishmentCategoryData::SumLastStages() const {
    return Sum(Accomplishments, [](const auto& accomplishment) { return accomplishment.Quest().laststage(); });
}

std::int64_t AccomplishmentCategoryData::SumCompletedStages() const {
    return Sum(Accomplishments, [](const auto& accomplishment) { return accomplishment.CompletedStages(); });
}

std::int64_t AccomplishmentCategoryData::SumClaimableAccomplishments() const {
    return Sum(Accomplishments, [](const auto& accomplishment) { return accomplishment.CanClaim() ? 1 : 0; });
}

std::vector<FriendLeaderboardData> RankFriends(const pellavo::AccomplishmentFetchResponse& everybody,
    FriendLeaderboardData me, const std::function<const BuddyUser*(int userId)>& findBuddy) {
    std::vector<FriendLeaderboardData> rows;
    int strangers = 0;
    bool isListed = false;
    for (const auto& leader : everybody.leaderboard()) {
        if (leader.userid() == me.UserId) {
            isListed = true;
        } else if (const BuddyUser* const buddy = findBuddy(leader.userid())) {
            rows.push_back({.Score = leader.score(),
                .UserId = leader.userid(),
                .Level = leader.level(),
                .Name = buddy->Name,
                .ProfilePicture = buddy->ProfilePicture,
                .Fbuid = buddy->Fbuid});
        } else {
            ++strangers;
        }
    }
    // True if every friend has strictly more points. A tie makes it false, since the player is
    // placed before equals.
    const bool isLast = std::none_of(rows.begin(), rows.end(), [&](const auto& row) { return row.Score <= me.Score; });
    // The server's rank counts strangers too. With rank 9, one stranger and two friends in the
    // list, the place is 8. That is beyond the third row, so 8 is shown instead of 3.
    const int place = everybody.rank() - strangers;
    if (!isListed && isLast && !rows.empty() && place > static_cast<int>(rows.size()) + 1) me.Rank = place;
    me.IsMe = true;
    // The player comes before friends with the same number of points, as in the server's list.
    rows.insert(rows.begin(), std::move(me));

    // Must be stable, or the player could land behind friends with equal points.
    std::stable_sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.Score > b.Score; });
    // Fills in the ranks that are still unset; one set above is kept.
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (rows[i].Rank < 1) rows[i].Rank = static_cast<int>(i) + 1;
    return rows;
}

}  // namespace Engine
