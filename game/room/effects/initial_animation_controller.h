// What happens on the cards before the first ball: everything that they carry and that was bought for them arrives.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/room/effects/triggering_bonuses_controller.h"

namespace Engine {

class CardData;
class RoomAnimationConfig;

class InitialAnimationController final : public BaseController<> {
public:
    // For whoever came after it.
    stage::Event<> OnInitialDelayFinished;

private:
    using Bonuses = std::vector<std::shared_ptr<const pellavo::SharedBonus>>;

    void OnInitialize(ResultCallback operationComplete) override;

    void ChooseTimes();
    void ShowSquareBonuses();
    void ShowChests();
    void ShowChest(const CardData& card);
    void PlayBoughtExtras();
    // Comes along the called balls, and then acts.
    void PlayExtra(const std::string& assetName, const Bonuses& bonuses, TriggeringBonusesController::Cause cause);
    void Act(const Bonuses& bonuses, TriggeringBonusesController::Cause cause);
    // The answer to a purchase may come when the round has begun.
    void FollowLatePurchases();

    const RoomAnimationConfig& Times() const;
    void After(float delay, std::function<void()> action);

    std::shared_ptr<TriggeringBonusesController> _bonuses;
    // Seconds that there are for all of it, and the same as a part of what it should have.
    float _budget = 0, _speed = 1;
    float _start = 0;
    float _lastBonusAt = 0;
    int _extras = 0;
};

}  // namespace Engine
