// The button that buys a certain number of cards. It shows their price and what the player can win with them.
#pragma once

#include <memory>
#include <optional>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace pellavo {
class RoomInfoResponse_RoomData_CardPrice_CardNum;
}

namespace Engine {

class PreGamePanelView;
class PurchaseCardsNumberView;
class RoomData;
class TimedBoosterUser;

class PurchaseCardsNumberController final : public BaseViewController<PurchaseCardsNumberView> {
public:
    PurchaseCardsNumberController(int cardsNumber, stage::Ref<PreGamePanelView> preGamePanel);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void UpdatePrice();
    // Disables the button shortly before a saga's room changes its game, so that the player doesn't buy cards for the
    // old one.
    void DisableBeforeNextGame();
    void ShowExtras();
    void ShowTokens();
    // Shows whether these cards can win lanterns, the tokens of a race. In some races, also shows how many.
    void ShowLanterns();
    void OnTierChanged(bool isIncreased);
    // Makes the button move from time to time.
    void WaitToMove(bool isFirst);

    // The price with the current discount.
    int PriceOf(const pellavo::RoomInfoResponse_RoomData_CardPrice_CardNum& entry) const;
    void Buy();
    void OnBought(const Result<>& answer, const RoomData* bought);
    void FlyToPreGame();

    const int _cardsNumber;
    const stage::Ref<PreGamePanelView> _preGamePanel;
    // Nullopt if the room doesn't sell this number of cards at this stake.
    std::optional<int> _price;
    std::shared_ptr<TimedBoosterUser> _discount;
    stage::Subscription _discountChanged, _answer;
    // Keeps popups with `.WaitsWhileBusy` from opening until the purchase is answered. They would cover the cards.
    stage::Subscription _purchase;
    TimerPtr _tierChange, _waiting, _disableTimer;
    bool _isDisabled = false;
};

}  // namespace Engine
