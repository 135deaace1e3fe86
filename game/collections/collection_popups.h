// A tier of a collection, with what the player has of it; and what he gets when he has it all.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/boosters/booster_countdown.h"
#include "game/collections/collectible_item_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

class CollectibleCellView;
class CollectionCompletePopupView;
class CollectionPopupView;
struct GameContentCollection;

class CollectionPopupController final : public BasePopupController<CollectionPopupView, const GameContentCollection> {
public:
    // After a round: `won` shows beside what was there `before`, whether or not it has been claimed meanwhile. Nothing
    // is traded then.
    void InitCollection(int tier, CollectibleDictionary won = {}, CollectibleDictionary before = {}) {
        _tier = tier;
        _won = std::move(won);
        _before = std::move(before);
    }

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { _time.Stop(); }
    void AddCell(const GameContentCollectible& collectible);
    void ShowCounts();
    void ShowReward();
    bool IsAfterRound() const { return _won.Sum() > 0; }
    void Trade(const std::function<void(ResultCallback done)>& send);

    int _tier = 1;
    CollectibleDictionary _won, _before;
    std::vector<stage::Ref<CollectibleCellView>> _cells;
    bool _isTrading = false;
    // A piece was missing, so that the player has just completed the set when none is.
    bool _hadGap = false;
    BoosterCountdown _time;
};

class CollectionCompletePopupController final
    : public BasePopupController<CollectionCompletePopupView, const pellavo::Items> {
public:
    // `onMissed`: a round has come between.
    void InitAchievement(std::string achievementId, std::function<void()> onMissed) {
        _achievementId = std::move(achievementId);
        _onMissed = std::move(onMissed);
    }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    std::string _achievementId;
    std::function<void()> _onMissed;
    bool _isSeen = false;
};

}  // namespace Engine
