// What the player has completed, by the achievement's number.
#pragma once

#include <optional>

#include "framework/engine.h"
#include "game/inventory/item_feature.h"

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
    bool IsAllRoomAchievementsCompleted(const GameContentCollection&) const { return false; }
    std::optional<AchievementInfo> TryGetAchievementInfo(int) const { return std::nullopt; }
    // What is still missing to enter the room. Empty when nothing is.
    std::string GetUnlockAchievementName(const GameContentRoom&) const { return {}; }
    // What they are worth at the player's tier. A step of every start.
    void FetchAchievementRewards(ResultCallback onComplete) { onComplete({}); }
};

}  // namespace Engine
