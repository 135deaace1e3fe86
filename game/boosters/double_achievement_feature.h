// Completing a tier of a collection counts twice for a while.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/boosters/booster_origins.h"

namespace Engine {

class ItemMultiplierEffect;

class DoubleAchievementFeature final : public BaseFeature {
public:
    // Those of all collections.
    Engine::TBDoubleAchievement& TBDoubleAchievement() const;
    // For the collection of this room, at the player's present tier. Nothing when none runs.
    TBDoubleAchievement::Ptr TryGetRoomBooster(int roomId) const;
    // What counts twice in a reward.
    ItemMultiplierEffect GetMultipliedTypes() const;

    // In the lobby, or as soon as the player is there. With this one in front.
    void ShowPopup(const std::string& achievementId) const;

private:
    void Initialize() override;
};

}  // namespace Engine
