// What a player sees first in a room: how many cards shall it be, at which stake, and when does the round begin?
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
    // A quick press on a price would fall into the small game that comes over it.
    void WaitForMinigame();
    void ShowPreGame();

    stage::Subscription _firstPurchase;
};

}  // namespace Engine
