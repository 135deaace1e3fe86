/*
 * Finds the achievement for completing a set at its tier, and takes the prize from the package of
 * that achievement. Without an achievement or a package there is no prize.
 */
#include "game/collections/set_prize.h"

#include "framework/core/feature_resolver.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/collection.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collection_feature.h"

namespace Engine {

std::optional<SetPrize> PrizeOf(const CollectionData& data, const FeatureResolver& features) {
    // The keys are tiers written as text, so tier 3 looks for "3".
    const std::string* const achievement =
        data.Collection->RollingGroupsCompletionAchievementIds.Find(std::to_string(data.Tier));
    const auto achievements = features.Require<AchievementFeature>();
    const int id = achievement ? std::atoi(achievement->c_str()) : 0;
    const pellavo::Package* const reward = achievement ? achievements->TryGetPackageByAchievementId(id) : nullptr;
    if (!reward) return std::nullopt;
    SetPrize prize{
        .AchievementId = *achievement, .Items = reward->items(), .IsPaid = achievements->IsAchievementCompleted(id)};
    if (data.IsSaga()) TakeChests(prize.Items);
    const auto& doubles = features.Require<TimedBoosterFeature>()->DoubleAchievements();
    // A prize that is already paid isn't doubled: Doubles stays null, and the multiplier is left
    // at its default.
    if (!prize.IsPaid) prize.Doubles = doubles.TryGetBooster(*achievement);
    if (prize.Doubles) prize.Multiplier = doubles.GetMultipliedTypes();
    return prize;
}

}  // namespace Engine
