// Double achievements: for a while, the prize for completing a tier of a collection is doubled.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/boosters/booster_origins.h"

namespace Engine {

class DoubleAchievementFeature final : public BaseFeature {
public:
    // The double achievements of all collections.
    Engine::TBDoubleAchievement& TBDoubleAchievement() const;
    // The double achievement for this room's collection, at the player's current tier. Null if none is active.
    TBDoubleAchievement::Ptr TryGetRoomBooster(int roomId) const;

    // Opens the popup with this achievement in front, as soon as the player is in the lobby.
    void ShowPopup(const std::string& achievementId) const;

private:
    void Initialize() override;
};

}  // namespace Engine
