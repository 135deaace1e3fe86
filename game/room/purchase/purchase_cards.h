// The first screen in a room: the player chooses a number of cards and a stake, and sees when the round starts.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class PurchaseCardsView;

class PurchaseCardsController final : public BaseViewController<PurchaseCardsView> {
private:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override;
    void CreateButtons();
    void OpenTutorialButtons(std::size_t offered);
    // If a minigame is about to open, hides the buttons for a few seconds. Otherwise, a quick tap on a price might hit
    // the minigame.
    void WaitForMinigame();
    void ShowPreGame();

    stage::Subscription _firstPurchase;
};

}  // namespace Engine
