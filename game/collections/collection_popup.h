// The popup that shows a collection: its sets and their prizes, trades, and the celebration of a complete set. In a
// tour, it also has buttons for the other collections of the continent.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/boosters/booster_countdown.h"
#include "game/collections/collection_data.h"
#include "game/collections/collection_feature.h"

namespace stage {
class Toggle;
}

namespace Engine {

class CollectionChoiceView;
class CollectionPopupView;
class CollectionTypeController;

class CollectionPopupController final : public BasePopupController<CollectionPopupView, CollectionData> {
public:
    // Adds buttons for the collections of `rooms` and of their continent. Does nothing if neither the collection that
    // is shown nor that of any room has `IsWorldTour`.
    void InitTour(std::vector<const GameContentRoom*> rooms);
    // Lets the player go on to the collections of the continent's rooms. Does nothing if this collection belongs to a
    // single room.
    void InitTour();
    // Sets the collectibles that the player has won in a round. They drop into their places when the popup opens.
    void InitWon(CollectibleDictionary won) { _won = std::move(won); }
    // Makes the popup celebrate a completed set. The popup doesn't open if another screen has already celebrated the
    // set.
    void InitCompleted() { _isForPrize = true; }
    // Whether this popup has taken the prize for a completed set, to celebrate the set.
    bool HasTakenPrize() const { return _completed.AchievementId != 0; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void PopupStateChanged() override;
    void OnPreClose() override;
    void OnChildrenDisposed() override { _time.Stop(); }

    void ShowCollection(ResultCallback onReady);
    // The open sets, if there are several to choose from. Empty for the collection of a saga, where the player can't
    // choose a set in this popup.
    std::vector<int> TiersToChoose() const;
    void ShowTiers();
    void ShowTour();
    void ShowHost();
    void ShowReward();
    void ShowButtons();
    void ChooseTier(int tier);
    void Open(const GameContentCollection& collection);
    void RefreshUnlessMoving();
    // Closes the popup after a round. If the player has ticked the box for it, also shares the new collectible.
    void GoOn();
    void OfferToShare(const stage::Ref<stage::Toggle>& box, bool isSomethingToTell);
    void ShareIfWanted(const stage::Ref<stage::Toggle>& box, const char* what, int id);

    // Returns false if there is no prize for this set.
    bool TakePrize();
    // Does nothing if there is nothing to celebrate.
    void Celebrate();
    void Claim();

    std::vector<const GameContentCollection*> _tour;
    CollectibleDictionary _won;
    // The id of the first new collectible that the player has won in the round, or 0.
    int _firstNew = 0;
    // How many new collectibles the player has won in the round.
    int _newOnes = 0;
    bool _isForPrize = false;
    // The set that is celebrated, with its prize.
    CompletedSet _completed;
    std::shared_ptr<CollectionTypeController> _set;
    std::vector<stage::Ref<CollectionChoiceView>> _tiers, _stops;
    stage::Subscriptions _movements, _tierChoices, _stopChoices;
    stage::Subscription _heldPrizes;
    BoosterCountdown _time;
};

}  // namespace Engine
