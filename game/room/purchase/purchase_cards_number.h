// The button for one count of cards: what they cost, what comes with them, and the purchase.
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
    // Shortly before a saga's line changes its game nobody buys cards for the old one.
    void RestBeforeNextGame();
    void ShowWhatComesWithThem();
    void ShowTokens();
    // Of a race that runs.
    void ShowLanterns();
    void OnTierChanged(bool isIncreased);
    // Once in a while a button moves, each a little later than the one before.
    void WaitToMove(bool isFirst);

    // With the discount that runs.
    int PriceOf(const pellavo::RoomInfoResponse_RoomData_CardPrice_CardNum& entry) const;
    void Buy();
    void OnBought(const Result<>& answer, const RoomData* bought);
    void FlyToPreGame();

    const int _cardsNumber;
    const stage::Ref<PreGamePanelView> _preGamePanel;
    // Nothing where the room sells no such count at this stake.
    std::optional<int> _price;
    std::shared_ptr<TimedBoosterUser> _discount;
    stage::Subscription _discountChanged, _answer;
    // Until the answer no popup opens by itself: it would come over the cards.
    stage::Subscription _purchase;
    TimerPtr _tierChange, _waiting, _rest;
    bool _isResting = false;
};

}  // namespace Engine
