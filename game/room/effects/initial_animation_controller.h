// The animation before the first ball. It shows the arrival of the bonuses on the cards, and of the extras that the
// player has bought or that came with the cards.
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
    // Raised at the end of the animation if the player has joined so late that balls are being called already.
    stage::Event<> OnInitialDelayFinished;

private:
    using Bonuses = std::vector<std::shared_ptr<const pellavo::SharedBonus>>;

    void OnInitialize(ResultCallback operationComplete) override;

    void ChooseTimes();
    void ShowSquareBonuses();
    void ShowChests();
    void ShowChest(const CardData& card);
    void PlayBoughtExtras();
    // Shows an extra beside the called balls, then applies its bonuses.
    void PlayExtra(const std::string& assetName, const Bonuses& bonuses, TriggeringBonusesController::Cause cause);
    void PlayBonuses(const Bonuses& bonuses, TriggeringBonusesController::Cause cause);
    // Handles extras whose purchase the server confirms only after the round has started.
    void FollowLatePurchases();

    const RoomAnimationConfig& Times() const;
    void After(float delay, std::function<void()> action);

    std::shared_ptr<TriggeringBonusesController> _bonuses;
    // The seconds that are available for the whole animation, and the resulting factor for the length of each effect.
    float _budget = 0, _durationFactor = 1;
    float _start = 0;
    float _lastBonusAt = 0;
    int _extras = 0;
};

}  // namespace Engine
