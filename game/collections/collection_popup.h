// A collection, opened: its sets, what they pay, trades, and the feast for a set that is whole. In a tour it leads to
// the other collections of the continent.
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
    // Where the player may go from here, when it is a tour.
    void InitTour(std::vector<const GameContentRoom*> rooms);
    // A continent's own leads to those of its rooms.
    void InitTour();
    // After a round: these drop into their places.
    void InitWon(CollectibleDictionary won) { _won = std::move(won); }
    // Opened to celebrate a set. Stays closed when somebody else has done so by then.
    void InitCompleted() { _isForPrize = true; }
    // A set became whole here, and its prize is his.
    bool HasCelebrated() const { return _completed.AchievementId != 0; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void PopupStateChanged() override;
    void OnPreClose() override;
    void OnChildrenDisposed() override { _time.Stop(); }

    void ShowCollection(ResultCallback onReady);
    // Those that the room has opened, where he may choose. From stop to stop of a saga leads its road.
    std::vector<int> TiersToChoose() const;
    void ShowTiers();
    void ShowTour();
    void ShowHost();
    void ShowReward();
    void ShowButtons();
    void ChooseTier(int tier);
    void Open(const GameContentCollection& collection);
    void OnAtRest();
    // Away from what a round has brought.
    void GoOn();
    void OfferToShare(const stage::Ref<stage::Toggle>& box, bool isSomethingToTell);
    void ShareIfWanted(const stage::Ref<stage::Toggle>& box, const char* what, int id);

    // False when none waits for this set.
    bool TakePrize();
    // Unless there is nothing to celebrate.
    void Celebrate();
    void Claim();

    std::vector<const GameContentCollection*> _tour;
    CollectibleDictionary _won;
    // The first of them that he has never had; 0 for none.
    int _firstNew = 0;
    // Of how many kinds he has his first.
    int _newOnes = 0;
    bool _isForPrize = false;
    // What is celebrated.
    CompletedSet _completed;
    std::shared_ptr<CollectionTypeController> _set;
    std::vector<stage::Ref<CollectionChoiceView>> _tiers, _stops;
    stage::Subscriptions _movements, _tierChoices, _stopChoices;
    stage::Subscription _heldPrizes;
    BoosterCountdown _time;
};

}  // namespace Engine
