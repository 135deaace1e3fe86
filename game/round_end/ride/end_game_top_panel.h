// The bar above the ride: the level fills, its milestones are reached, and what is collected is counted.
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
    // The second half of what counts double.
    void ShowDoubleXp();
    // Each of the player's bingos comes with its prize. Calls back after the last.
    void ShowBingos(ResultCallback onComplete);
    // The bingos make room for the winners.
    void HideBingos();
    // The car has reached the round's chests: their counters are ready for them.
    void CatchChests();

private:
    void OnViewLoaded() override;
    const pellavo::GameSummaryResponse& Summary() const;
    void ShowLevel(double part);
    void ShowMilestones(double part);
    // One fill at a time, towards the latest target.
    void Fill();
    void AddCounters();
    void AddChestCounters();
    bool AreChestsDouble() const;
    // What flies to the counter lands there, and is counted in this way.
    void CatchFlights(ItemType type, const EndGameCurrencyView& counter,
        std::function<void(std::int64_t, float, std::function<void()>)> count);

    int _level = 1;
    double _experience = 0;
    bool _isFilling = false;
    std::vector<stage::Ref<EndGameCurrencyView>> _chestCounters;
    // Flights land on these until the ride is over.
    stage::Subscriptions _counters;
};

}  // namespace Engine
