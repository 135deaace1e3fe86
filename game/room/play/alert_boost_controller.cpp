/*
 * Raises an event when the player's active alert booster runs out. Unless alerts are free, it
 * looks for an active booster at the start and again whenever the time boost inventory changes,
 * since a booster may be started later.
 */
#include "game/room/play/alert_boost_controller.h"

#include "game/boosters/timed_booster_feature.h"
#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

void AlertBoostController::OnInitialize(ResultCallback operationComplete) {
    if (!GetFeature<TimedBoosterFeature>()->DaubAlert().HasFreeDaubAlert()) {
        Keep(GetService<InventoryBingoService>()->Subscribe(
            ItemType::TimeBoost, [this](const IItemAmountFeature&) { FollowBooster(); }));
        FollowBooster();
    }
    operationComplete({});
}

void AlertBoostController::FollowBooster() {
    const auto booster = GetFeature<TimedBoosterFeature>()->DaubAlert().Booster();
    if (!booster || !booster->IsActive()) return;
    // Assigning here replaces the subscription to an earlier booster, so one booster is followed
    // at a time.
    _boosterChanged = booster->OnChanged.Subscribe([this, booster] {
        if (!booster->IsActive()) OnAlertBoosterExpired.Raise();
    });
}

}  // namespace Engine
