// The ride: the player's car drives down a street full of what he won in the round. At its end he claims it.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class CarAvatarController;
class EndGamePopupView;
class EndGameTopPanelController;
class TopPanelController;

class EndGamePopupController final : public BasePopupController<EndGamePopupView> {
public:
    std::string DefaultAssetName() const override { return "EndGameSummary"; }
    // The lobby's top bar, which comes back when the ride is over. What is claimed flies there.
    void Init(std::shared_ptr<TopPanelController> topPanel) { _topPanelController = std::move(topPanel); }

private:
    using Done = std::function<void()>;
    struct Step;

    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void OnChildrenDisposed() override;
    void PlaceRewards();
    // Once all that lies before the tokens has been collected.
    void TryShowTokenBar();
    // Ends in good time, whatever becomes of the step: behind the last one waits the way out.
    void AddStep(OperationsQueue& queue, const Step& step);

    // The ride, in this order.
    void WaitForStreet(Done done);
    void WaitForCar(Done done);
    void CollectRewards(Done done);
    void ShowOvertakenCars(Done done);
    void Pause(Done done);
    void ShowDoubleXp(Done done);
    void ShowHappyHourCallouts(Done done);
    void CrossFinishLine(Done done);
    void ShowBingos(Done done);
    void ShowDoublePayout(Done done);
    void ShowTopPlayers(Done done);

    void OnRideFinish();
    void ShowTopPanel();
    void OnClaimBtnClick();
    void Collect();
    void Leave();
    // In front of the ride, or behind it and whatever takes its place.
    void MoveTopPanel(int layersBeforeRide);

    std::shared_ptr<TopPanelController> _topPanelController;
    std::shared_ptr<EndGameTopPanelController> _endGameTopPanelController;
    std::shared_ptr<CarAvatarController> _car;
    bool _isStreetShown = false;
    Done _onStreetShown;
    bool _isCarShown = false;
    Done _onCarShown;
    std::size_t _rewardsLeft = 0, _rewardsAfterBase = 0;
    Done _onRewardsCollected;
    bool _isTopPanelComing = false;
    Done _onTopPanelShown;
};

}  // namespace Engine
