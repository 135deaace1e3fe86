/*
 * Keeps the player's completed achievements and finds the reward for each. Completed ones are held
 * as item amounts, where anything above 0 means done, and are topped up whenever the user state
 * arrives. Rewards come from a payout table that is loaded for the player's level tier and again
 * when the tier changes. Until a table has loaded, and for achievements it doesn't cover, the
 * package in the game content applies.
 */
#include "game/collections/achievement_feature.h"

#include "content/gcAchievementPayouts.pb.h"
#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "framework/net/feature_cache.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/login_feature.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"

namespace Engine {

void AchievementFeature::Initialize() {
    BaseItemMapFeature::Initialize();
    // Either feature may be absent, in which case its event is simply not followed.
    if (const auto state = GetFeature<UserStateFeature>())
        Keep(state->OnUserStateAfterFetched.Subscribe(
            [this](const pellavo::UserStateGetAfterResponse& after) { OnUserStateAfterFetched(after); }));
    if (const auto tiers = GetFeature<LevelTierFeature>())
        Keep(tiers->OnLevelTierChanged.Subscribe(
            [this](const LevelTierModel&, const LevelTierModel*) { FetchAchievementRewards({}); }));
}

// Adds the achievements in the server's answer, but removes none: the player may have completed some since the server
// sent it.
void AchievementFeature::OnUserStateAfterFetched(const pellavo::UserStateGetAfterResponse& state) {
    for (const auto& progress : state.achievements_progress()) {
        // Skip those already held, so that a repeated answer doesn't deposit the same achievement
        // twice.
        if (!progress.completed() || IsAchievementCompleted(progress.achievement_id())) continue;
        pellavo::Item achievement;
        achievement.set_id(std::to_string(progress.achievement_id()));
        achievement.set_amount(1);
        Deposit(achievement);
    }
}

// Also true for a collection that lists no completion achievements, because all_of accepts an
// empty range.
bool AchievementFeature::IsAllRoomAchievementsCompleted(const GameContentCollection& collection) const {
    return std::ranges::all_of(collection.RollingGroupsCompletionAchievementIds,
        [this](const auto& entry) { return GetAmount(entry.second) > 0; });
}

std::optional<AchievementInfo> AchievementFeature::TryGetAchievementInfo(int achievementId) const {
    const auto* const achievement =
        GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.Find(achievementId);
    if (!achievement) return std::nullopt;
    return AchievementInfo{achievement->Id, achievement->TextureId, achievement->Name};
}

std::string AchievementFeature::GetUnlockAchievementName(const GameContentRoom& room) const {
    // An id below 1 means that the room needs no achievement.
    if (room.UnlockAchievementId < 1 || IsAchievementCompleted(room.UnlockAchievementId)) return {};
    const auto info = TryGetAchievementInfo(room.UnlockAchievementId);
    // An achievement that the content doesn't know also gives an empty name, which callers read as
    // nothing missing.
    return info ? info->Name : "";
}

// The result points into the loaded payout table or the game content. Don't keep it, because the
// next successful load replaces the table. It is null if the content doesn't know the achievement,
// even when the table has a row for it.
const pellavo::Package* AchievementFeature::TryGetPackageByAchievementId(int achievementId) const {
    const auto* const achievement =
        GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.Find(achievementId);
    if (!achievement) return nullptr;
    const int tier = GetFeature<LevelTierFeature>()->CurrentTierId();
    // If several rows are for this achievement, use the last one, even if it has no reward for the player's tier.
    const pellavo::AchievementPayouts::Achievement* row = nullptr;
    if (_achievementPayouts)
        for (const auto& entry : _achievementPayouts->achievements())
            if (entry.id() == achievementId) row = &entry;
    if (row)
        for (const auto& payout : row->leveltiers())
            if (payout.leveltier() == tier) return &payout.payout();
    // Reached without a table, without a row, or with a row that lacks this tier: if the row has
    // tiers 1 and 3 and the player is at 2, the content's package is used.
    return achievement->Package;
}

// Tries the tier's own table first and the common one second. The callback gets the same result
// whether or not a table was loaded, so a failure here doesn't stop the caller.
void AchievementFeature::FetchAchievementRewards(ResultCallback onComplete) {
    const std::string tier = std::to_string(GetFeature<LevelTierFeature>()->CurrentTierId());
    const auto finish = [onComplete = std::move(onComplete)](bool) {
        // The callback is empty when a tier change starts the fetch.
        if (onComplete) onComplete({});
    };
    const auto content = GetFeature<GameContentFeature>();
    const std::string name = "achievementPayouts_levelTier_" + tier;
    // Not every tier has rewards of its own.
    const bool hasOwn = content->GameContent().featurecontenturls().contains(name);
    // The tier is part of the cache name, which keeps the tables of different tiers apart. An
    // empty address makes LoadPayouts report false at once, which leads straight to the fallback.
    LoadPayouts("achievementPayouts" + tier, hasOwn ? *content->TryGetFeatureContentUrl(name) : "",
        [this, finish](bool isLoaded) {
            const auto signIn = GetFeature<LoginFeature>()->LoginData();
            // The address of the common table comes from the sign-in data, so without that data
            // there is nothing more to try.
            if (isLoaded || !signIn) return finish(isLoaded);
            // Fall back to the rewards that all tiers share.
            const std::string common = "achievementPayouts";
            const auto found = signIn->featurecontentversions().find(common);
            LoadPayouts(common, found == signIn->featurecontentversions().end() ? "" : found->second, finish);
        });
}

void AchievementFeature::LoadPayouts(
    const std::string& name, const std::string& address, std::function<void(bool isLoaded)> onComplete) {
    if (address.empty()) return onComplete(false);
    // WhileAlive guards the callback, which uses `this` and may run after the feature is gone.
    GetService<FeatureCacheService>()->Load<pellavo::AchievementPayouts>(
        name, address, WhileAlive([this, onComplete = std::move(onComplete)](const auto& payouts) {
            // A failed load leaves the previous table in place.
            if (payouts.Success()) _achievementPayouts = payouts.SharedData();
            else Debugger::LogError("[Feature][Achievement] Failed fetching achievement payouts", payouts.ToString());
            onComplete(payouts.Success());
        }));
}

void AchievementFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const auto collections = GetFeature<CollectionFeature>();
    // The item id is tried as a collection id. If a collection matches, its icon stands for the
    // achievement, and otherwise the usual item sprite is loaded.
    const GameContentCollection* const collection = collections ? collections->TryGetCollection(item.id()) : nullptr;
    if (collection) GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(*collection, std::move(onLoaded));
    else BaseItemMapFeature::LoadItemSprite(item, style, std::move(onLoaded));
}

}  // namespace Engine
