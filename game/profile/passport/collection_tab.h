// The tab with a player's collections: the player's own, or those of another player who has made them visible.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/tabs.h"
#include "game/collections/collectible_item_feature.h"
#include "game/inventory/rows/package_view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input_field.h"

namespace pellavo {
class Items;
}

namespace Engine {

struct PassportCollectionData {
    const GameContentCollection* Collection = nullptr;
    // The set that the player is collecting.
    CollectionTier CurrentTier;
    // The reward for that set.
    const pellavo::Items* Reward = nullptr;
};

class PassportCollectionItemView final : public BaseView<const PassportCollectionData> {
public:
    enum States { InProgress, Completed };

    const stage::Ref<stage::Button>& Button() const { return _button; }

private:
    void OnDataInjected() override;

    stage::Ref<stage::Text> _collectionNameText, _collectiblesCountText, _tierText;
    stage::Ref<stage::Image> _collectionIcon;
    stage::Ref<stage::Button> _button;
    // The reward and the two icons are null in the template for the most complete collections.
    stage::Ref<PackageView> CollectionRewardPackage;
    stage::Ref<stage::Object> _worldTourIcon, _toursIcon;

    STAGE_DESCRIBE(PassportCollectionItemView, (BaseView<const PassportCollectionData>), _collectionNameText,
        _collectiblesCountText, _tierText, _collectionIcon, _button, CollectionRewardPackage, _worldTourIcon,
        _toursIcon)
};

using CollectionsPool = PooledGridController<const PassportCollectionData, PassportCollectionItemView>;
class CollectionsPooledGridController final : public CollectionsPool {
    STAGE_DESCRIBE(CollectionsPooledGridController, (CollectionsPool))
};

class PassportCollectionTabView final : public BaseTabContentView<> {
public:
    int MaxHottestCount = 3;
    stage::Ref<CollectionsPooledGridController> PooledGrid;
    stage::Ref<ImageProgressView> _worldTourProgress, _toursProgress;
    // The view of one of the most complete collections. It is copied for the others.
    stage::Ref<PassportCollectionItemView> _hottest;
    stage::Ref<stage::InputField> SearchBox;
    stage::Ref<stage::Object> passportAceInfoView;
    stage::Ref<stage::Text> _aceAmountTxt;
    // Shows an explanation of aces. Another press, on the button or beside the explanation, hides it.
    stage::Ref<stage::Button> _aceButton;
    stage::Ref<stage::Object> _aceInfo;

    STAGE_DESCRIBE(PassportCollectionTabView, (BaseTabContentView<>), MaxHottestCount, PooledGrid, _worldTourProgress,
        _toursProgress, _hottest, SearchBox, passportAceInfoView, _aceAmountTxt, _aceButton, _aceInfo)
};

class PassportCollectionTabController final : public BaseTabController<PassportCollectionTabView> {
public:
    // Call this before the tab is shown for the first time. A guide on this tab points at `nextTab`, the button of
    // another tab.
    void InitCollections(
        CollectibleDictionary userCollectibles, bool isMine, stage::Ref<stage::RectTransform> nextTab = {});
    void ShowTab() override;

private:
    using Collection = std::shared_ptr<const PassportCollectionData>;

    void OnTabInitialized() override;
    void OnChildrenDisposed() override;
    void ShowCollections();
    void ListCollections();
    void ShowProgress() const;
    void ShowHottest();
    // Returns the collections whose names contain the search text.
    std::vector<Collection> FindCollections() const;
    void Open(const PassportCollectionData& collection) const;
    void ShowAces();

    CollectibleDictionary _userCollectibles;
    stage::Ref<stage::RectTransform> _nextTab;
    bool _isMine = false, _isCollectionsInitialized = false;
    std::vector<Collection> _collections;
    std::vector<stage::Ref<PassportCollectionItemView>> _hottest;
    stage::Subscriptions _hottestChoices;
};

}  // namespace Engine
