// One set of a collection, on any screen: its collectibles, trades, and the celebration when it is complete.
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
    // OnMoving is raised when collectibles begin to move. Nothing can be traded until OnStopped, when all counts are
    // final. OnStopped is also raised whenever counts change while nothing moves.
    stage::Event<> OnMoving, OnStopped;

    bool IsMoving() const { return _isMoving; }
    // Whether any collectible of the set can be traded for the next one. Always false after a round, and in another
    // player's collection.
    bool CanTrade() const;
    void TradeAll();
    void TradeUpCollectible(int collectibleId);

    // Shows or hides the counts on the pieces of a jigsaw. Does nothing on a shelf.
    void ShowAmounts(bool areShown);

    // Call this after changing the set in Data().
    virtual void UpdateView();
    // Drops the collectibles that were won in a round into their places, and adds them to Data().
    void DisplayAchievedCollectibles(const CollectibleDictionary& won);
    // Shows the celebration of the completed set in `place`. Calls back when it is time to show the prize. The
    // celebration stays visible after that.
    void ShowCollectionCompleteAnimation(stage::RectTransform& place, std::function<void()> onComplete);

protected:
    void OnViewLoaded() override;

private:
    void UpdateCounts();
    void BeginMoving();
    void EndMoving();
    // Returns a callback that shows the trade, or tells the player that it has failed.
    template <class TTrade, class Play>
    ResultCallbackOf<TTrade> WhenTraded(Play play);
    void PlayTradeAll(const TradeAllResponseData& answer);

    bool _isMoving = false;
    // Whether the collectibles that were won in a round are in their places.
    bool _hasDropped = false;
    stage::Subscriptions _presses;
    std::shared_ptr<CollectionAchievementController> _achievement;
};

// A set of objects on a shelf.
class CollectionController final : public CollectionTypeController {
public:
    using ViewClass = CollectionView;

    void UpdateView() override;

private:
    stage::Subscriptions _trades;
};

// A set of pieces of an image.
class PuzzleCollectionController final : public CollectionTypeController {
public:
    using ViewClass = PuzzleCollectionView;

    void UpdateView() override;
};

// Shows a set that fills `place`. Calls back when the set is visible, or can't be shown. `look` is a template that
// replaces the usual one.
std::shared_ptr<CollectionTypeController> ShowSet(ControllerBase& owner, stage::RectTransform& place,
    std::shared_ptr<CollectionData> data, ResultCallback onReady = {}, const std::string& look = {});

}  // namespace Engine
