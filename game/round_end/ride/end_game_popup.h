// The ride: the player's car drives down a street and collects what the player has won in the round. At the end, the
// player claims it.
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
    // `topPanel` is the lobby's top bar. It appears when the ride is over, and what the player claims flies there.
    void Init(std::shared_ptr<TopPanelController> topPanel) { _topPanelController = std::move(topPanel); }

private:
    using Done = std::function<void()>;
    struct Step;

    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void OnChildrenDisposed() override;
    void PlaceRewards();
    // Shows the minigame's progress bar once the car has collected all rewards that are before the tokens.
    void TryShowTokenBar();
    // Adds a step that ends after a while even if something goes wrong: the player can't leave before the last step.
    void AddStep(OperationsQueue& queue, const Step& step);

    // Steps of the ride.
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
    // Moves the lobby's panel in front of the ride or, with a negative number, behind it.
    void MoveTopPanel(int layersInFrontOfRide);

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
