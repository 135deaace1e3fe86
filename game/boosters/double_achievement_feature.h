// Completing a collection counts twice for a while.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/boosters/timed_booster.h"

namespace Engine {

// Can be used as often as it has charges.
class TimedRecurrenceBoosterUser final : public TimedBoosterUser {
public:
    using TimedBoosterUser::TimedBoosterUser;

    int Charges() const { return _charges; }
    void SetCharges(int charges) {
        _charges = charges;
        OnChanged.Raise();
    }
    void Consume() { SetCharges(_charges - 1); }
    bool IsActive() const override { return _charges > 0 && TimedBoosterUser::IsActive(); }

private:
    int _charges = 0;
};

class TBDoubleAchievement {
public:
    stage::Event<const std::shared_ptr<TimedRecurrenceBoosterUser>&> OnDeposited;
};

class DoubleAchievementFeature final : public BaseFeature {
public:
    // For the collection of this room, at the player's present tier. Nothing when none runs.
    std::shared_ptr<TimedRecurrenceBoosterUser> TryGetRoomBooster(int) const { return nullptr; }
    Engine::TBDoubleAchievement& TBDoubleAchievement() { return _boosters; }

private:
    Engine::TBDoubleAchievement _boosters;
};

}  // namespace Engine
