// The bar above the ride. It shows how the player's level fills up and which milestones are reached, and counts the
// collected rewards.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/item_type.h"

namespace pellavo {
class GameSummaryResponse;
}

namespace Engine {

class EndGameCurrencyView;
class EndGameTopPanelView;

class EndGameTopPanelController final : public BaseViewController<EndGameTopPanelView> {
public:
    // Adds the second half of the round's experience. Call this only if the experience counts double.
    void ShowDoubleXp();
    // Shows the player's bingos one after the other, each with its prize. Calls back after the last one.
    void ShowBingos(ResultCallback onComplete);
    // Hides the bingos, to make room for the next part of the ride.
    void HideBingos();
    // Gets the chests' counters ready. Called when the car reaches the chests.
    void PrepareChestCounters();

private:
    void OnViewLoaded() override;
    const pellavo::GameSummaryResponse& Summary() const;
    void ShowLevel(double part);
    void ShowMilestones(double part);
    // Fills the bar up to the current experience, one level at a time.
    void Fill();
    void AddCounters();
    void AddChestCounters();
    bool AreChestsDoubled() const;
    // Makes items of this type fly to the counter. `count` shows their number when they land.
    void AddFlightTarget(ItemType type, const EndGameCurrencyView& counter,
        std::function<void(std::int64_t, float, std::function<void()>)> count);

    int _level = 1;
    double _experience = 0;
    bool _isFilling = false;
    std::vector<stage::Ref<EndGameCurrencyView>> _chestCounters;
    // The registrations of the counters as targets for flying items. They end when the ride is over.
    stage::Subscriptions _counters;
};

}  // namespace Engine
