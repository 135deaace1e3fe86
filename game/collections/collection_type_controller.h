// One set of a collection on any screen: what there is of it, trades, and the feast when it is whole.
//
//     _set = ShowSet(*this, *View()->_place, collectionData);
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/collections/collection_data.h"

namespace Engine {

class CollectionAchievementController;
class CollectionTypeView;
class CollectionView;
class PuzzleCollectionView;

class CollectionTypeController : public BaseViewController<CollectionTypeView, CollectionData> {
public:
    // Something begins to move, and all counts are as they stay. Between the two nothing can be traded.
    stage::Event<> OnMoving, OnAtRest;

    bool IsMoving() const { return _isMoving; }
    // Enough doubles of one that has a next.
    bool CanTrade() const;
    void TradeAll();
    void TradeUpCollectible(int collectibleId);

    // On the pieces of a jigsaw; things on a shelf always show them.
    void ShowAmounts(bool areShown);

    // After Data() names another set.
    virtual void UpdateView();
    // What a round has brought drops into its places. Then it is part of Data().
    void DisplayAchievedCollectibles(const CollectibleDictionary& won);
    // The feast covers `place`, which is larger than the set. Calls back when there is time for the prize; it stays
    // until UpdateView.
    void ShowCollectionCompleteAnimation(stage::RectTransform& place, std::function<void()> onComplete);

protected:
    void OnViewLoaded() override;

private:
    void FollowHoldings();
    void Move();
    void Rest();
    // Plays what the server has traded, or tells the player that it has not.
    template <class TTrade, class Play>
    ResultCallbackOf<TTrade> WhenTraded(Play play);
    void PlayTradeAll(const TradeAllResponseData& answer);

    bool _isMoving = false;
    // What a round has brought is in its place.
    bool _hasDropped = false;
    stage::Subscriptions _presses;
    std::shared_ptr<CollectionAchievementController> _achievement;
};

// Things, on a shelf.
class CollectionController final : public CollectionTypeController {
public:
    using ViewClass = CollectionView;

    void UpdateView() override;

private:
    stage::Subscriptions _trades;
};

// Pieces of a picture.
class PuzzleCollectionController final : public CollectionTypeController {
public:
    using ViewClass = PuzzleCollectionView;

    void UpdateView() override;
};

// In `place`, as large as that. Calls back when it can be seen, or cannot be shown. `look` is a template in place of
// the usual one.
std::shared_ptr<CollectionTypeController> ShowSet(ControllerBase& owner, stage::RectTransform& place,
    std::shared_ptr<CollectionData> data, ResultCallback onReady = {}, const std::string& look = {});

}  // namespace Engine
