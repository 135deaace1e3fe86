// What the player has completed, by the achievement's number.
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
    // What is still missing to enter the room. Empty when nothing is.
    std::string GetUnlockAchievementName(const GameContentRoom& room) const;

    // What completing it is worth to the player. Nothing for an honour only.
    const pellavo::Package* TryGetPackageByAchievementId(int achievementId) const;
    // What they are worth at the player's tier, or to everybody. A step of every start; without it the catalogue's
    // rewards serve.
    void FetchAchievementRewards(ResultCallback onComplete);

    // The collection that it completes a set of.
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

private:
    void Initialize() override;
    void OnUserStateAfterFetched(const pellavo::UserStateGetAfterResponse& state);
    void LoadPayouts(
        const std::string& name, const std::string& address, std::function<void(bool isLoaded)> onComplete);

    std::shared_ptr<const pellavo::AchievementPayouts> _achievementPayouts;
};

}  // namespace Engine
