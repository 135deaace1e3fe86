// The achievements that the player has completed, by their id.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "framework/engine.h"
#include "game/inventory/item_feature.h"

namespace pellavo {
class AchievementPayouts;
class UserStateGetAfterResponse;
}  // namespace pellavo

namespace Engine {

struct GameContentCollection;
struct GameContentRoom;

struct AchievementInfo {
    int Id = 0;
    std::string Texture;
    std::string Name;
};

class AchievementFeature final : public BaseItemMapFeature {
public:
    AchievementFeature() : BaseItemMapFeature(ItemType::Achievement) {}

    bool IsAchievementCompleted(int achievementId) const { return GetAmount(std::to_string(achievementId)) > 0; }
    bool IsAllRoomAchievementsCompleted(const GameContentCollection& collection) const;
    std::optional<AchievementInfo> TryGetAchievementInfo(int achievementId) const;
    // The name of the achievement that the player still needs to enter the room. Empty if there is none.
    std::string GetUnlockAchievementName(const GameContentRoom& room) const;

    // The reward for completing the achievement. Null if there is none.
    const pellavo::Package* TryGetPackageByAchievementId(int achievementId) const;
    // Loads the rewards for the player's tier. If there are none, or loading fails, loads those that all tiers share.
    // If that fails as well, the rewards stay as they are. Called after each sign-in, and when the player's tier
    // changes.
    void FetchAchievementRewards(ResultCallback onComplete);

    // Loads the icon of the collection that has this achievement.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    void Initialize() override;
    void OnUserStateAfterFetched(const pellavo::UserStateGetAfterResponse& state);
    void LoadPayouts(
        const std::string& name, const std::string& address, std::function<void(bool isLoaded)> onComplete);

    std::shared_ptr<const pellavo::AchievementPayouts> _achievementPayouts;
};

}  // namespace Engine
