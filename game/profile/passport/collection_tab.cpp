/*
 * Lists a player's collections in a searchable grid, with two progress bars and a few of the most
 * complete ones on top. InitCollections stores whose collections these are, and the first ShowTab
 * builds the lists through ShowCollections. There, ListCollections fills `_collections`, from
 * which ShowHottest and FindCollections then pick. They share its entries by pointer, so views can
 * keep an entry after the list is rebuilt. ShowProgress counts from the catalogue instead, so it
 * includes collections that the list leaves out.
 */
#include "game/profile/passport/collection_tab.h"

#include <algorithm>

#include "framework/states/fsm.h"
#include "framework/ui/ignoring_double_taps.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collection_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/inventory_bingo_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/format.h"
#include "stage/system/text.h"

namespace Engine {

STAGE_REGISTER(PassportCollectionItemView);
STAGE_REGISTER(CollectionsPooledGridController);
REGISTER_SCREEN(PassportCollectionTabView, PassportCollectionTabController);

namespace {

// Whether the collection counts towards `_worldTourProgress`. All others count towards `_toursProgress`.
bool IsOfWorldTour(const GameContentCollection& collection) {
    constexpr int WorldTourGroup = 1;
    return collection.IsWorldTour || (collection.Continent && collection.Continent->ContinentGroupId == WorldTourGroup);
}

// Both counts are converted before dividing, because 3 / 8 in integers would be 0 instead of
// 0.375.
float ShareOf(const PassportCollectionData& collection) {
    return static_cast<float>(collection.CurrentTier.Achieved) / static_cast<float>(collection.CurrentTier.Total);
}

}  // namespace

// A view may be given another collection later, so each part is set again here, even when it has
// to be emptied.
void PassportCollectionItemView::OnDataInjected() {
    const GameContentCollection& collection = *Data()->Collection;
    const CollectionTier& tier = Data()->CurrentTier;
    SetState(tier.Completed() ? Completed : InProgress);
    _collectionNameText->SetText(collection.Name);
    // Hide the name of the first collections, because their icons already contain it.
    constexpr int LastWithNameInIcon = 6;
    _collectionNameText->GetObject().SetActive(collection.Id > LastWithNameInIcon);
    _collectiblesCountText->SetText(stage::Format("{0}/{1}", tier.Achieved, tier.Total));
    // The number of the set is shown only if the collection has more than one.
    _tierText->SetText(collection.Collectibles.Size() > 1 ? "Set " + std::to_string(tier.Tier) : std::string());
    // Hide the old icon until the new one is loaded. Ignore the new icon if this view shows another collection by then.
    _collectionIcon->SetSprite(nullptr);
    // The view is captured as a Ref because it may be gone when the icon arrives. The address of
    // the data only serves to recognise the collection and is never read through.
    GetFeature<CollectibleItemFeature>()->LoadCollectionIcon(
        collection, [view = stage::Ref<PassportCollectionItemView>(this), data = &*Data()](const auto& icon) {
            if (view && &*view->Data() == data) view->_collectionIcon->SetSprite(icon.SharedData());
        });
    // One template has no reward and no tour icons. Anything that both templates need must be set
    // above this line.
    if (!CollectionRewardPackage) return;
    GetService<InventoryBingoService>()->Display(*Data()->Reward, *CollectionRewardPackage);
    _worldTourIcon->SetActive(collection.Continent != nullptr);
    _toursIcon->SetActive(collection.Continent == nullptr);
}

void PassportCollectionTabController::InitCollections(
    CollectibleDictionary userCollectibles, bool isMine, stage::Ref<stage::RectTransform> nextTab) {
    // Nothing is shown yet. For the player's own passport, ShowCollections later replaces this
    // dictionary with the current one.
    _userCollectibles = std::move(userCollectibles);
    _isMine = isMine;
    _nextTab = std::move(nextTab);
}

void PassportCollectionTabController::OnTabInitialized() {
    Keep(View()->SearchBox->OnValueChanged.Subscribe(
        [this](const std::string&) { View()->PooledGrid->Initialize(FindCollections()); }));
    // Subscribes once for each new view, and looks up the data only when pressed. The press thus
    // opens the collection that the view shows at that moment.
    View()->PooledGrid->OnNewElement = [this](PassportCollectionItemView& item) {
        Keep(item.Button()->OnClick.Subscribe([this, &item] { Open(*item.Data()); }));
    };
    ShowAces();
}

void PassportCollectionTabController::ShowAces() {
    const auto inventory = GetService<InventoryBingoService>();
    // The cast gives null if there is no feature of this type. The ace panel is then hidden and
    // the amount isn't set.
    const auto aces = std::dynamic_pointer_cast<AceFeature>(inventory->GetItemFeature(ItemType::Ace));
    View()->passportAceInfoView->SetActive(aces && aces->IsFeatureEnabled());
    // Takes the general interface so that the same function serves both the first amount and later
    // changes.
    const auto show = [this](const IItemAmountFeature& feature) {
        View()->_aceAmountTxt->SetText(std::to_string(feature.GetAmount()));
    };
    if (aces) show(*aces);
    Keep(View()->_aceButton->OnClick.Subscribe(
        IgnoringDoubleTaps([info = View()->_aceInfo] { info->SetActive(!info->IsActive()); })));
    Keep(inventory->Subscribe(ItemType::Ace, show));
}

void PassportCollectionTabController::ShowTab() {
    BaseTabController::ShowTab();
    // The subscription is also made on the first showing only. Otherwise each visit would add one,
    // and a single souvenir would rebuild the lists several times.
    if (!std::exchange(_isCollectionsInitialized, true)) {
        ShowCollections();
        // Update the list when the player gets a souvenir: they may open a collection from here, and complete it with a
        // trade or an ace.
        if (_isMine)
            Keep(
                GetFeature<CollectibleItemFeature>()->OnCollectibleAdded.Subscribe([this](int) { ShowCollections(); }));
    }
    const bool isInLobby = Fsm()->CurrentState()->Is(StateId::Lobby);
    const auto guides = GetFeature<TooltipFeature>();
    // Both guides are meant for the player's own passport in the lobby. The second one also needs
    // a button to point at, so it is skipped without `_nextTab`.
    guides->ShowTooltip({.TooltipId = "newlobby_passport6", .Priority = 3}, _isMine && isInLobby);
    if (_nextTab)
        guides->ShowTooltip({.TooltipId = "newlobby_passport7", .Priority = 2, .HighlightedElements = {_nextTab}},
            _isMine && isInLobby);
}

void PassportCollectionTabController::ShowCollections() {
    // The player's own souvenirs may have changed, so fetch them again. Those of another player
    // stay as they were handed over.
    if (_isMine) _userCollectibles = GetFeature<CollectibleItemFeature>()->UserCollectibles();
    ListCollections();
    ShowProgress();
    ShowHottest();
    // Goes through the search again, so that a refresh keeps the text that the player has typed.
    View()->PooledGrid->Replace(FindCollections());
}

void PassportCollectionTabController::ListCollections() {
    _collections.clear();
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    const auto achievements = GetFeature<AchievementFeature>();
    for (const GameContentCollection* const collection : GetFeature<CollectionFeature>()->Collections()) {
        if (!collection->ShowInPassport) continue;
        const CollectionTier tier = collectibles->GetCurrentTier(*collection, _userCollectibles);
        // The achievements are keyed by the set's number as text: set 2 looks up "2". The id found
        // is text too and must be a number, or std::stoi throws.
        const std::string* const achievement =
            collection->RollingGroupsCompletionAchievementIds.Find(std::to_string(tier.Tier));
        const pellavo::Package* const prize =
            achievement ? achievements->TryGetPackageByAchievementId(std::stoi(*achievement)) : nullptr;
        // A collection without a reward for its current set isn't listed. The entry below only
        // points at the reward's items, so the package must outlive it.
        if (!prize) continue;
        _collections.push_back(
            std::make_shared<const PassportCollectionData>(PassportCollectionData{collection, tier, &prize->items()}));
    }
}

// Adds up single souvenirs, not collections. If a collection has two sets of 8, with only the
// first open and 3 of it owned, it adds 3 to the owned and 8 to the total.
void PassportCollectionTabController::ShowProgress() const {
    struct Sum {
        int Owned = 0, All = 0;
    } worldTour, tours;
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    for (const GameContentCollection* const collection : GetFeature<CollectionFeature>()->Collections()) {
        if (!collection->ShowInPassport) continue;
        Sum& sum = IsOfWorldTour(*collection) ? worldTour : tours;
        for (const auto& [number, tier] : collection->Collectibles) {
            if (!collectibles->IsTierOpen(*collection, number)) continue;
            for (const GameContentCollectible* const collectible : tier) {
                ++sum.All;
                // Duplicates count once: four copies of a souvenir still add 1.
                if (_userCollectibles[collectible->Id] > 0) ++sum.Owned;
            }
        }
    }
    View()->_worldTourProgress->SetProgress(static_cast<float>(worldTour.Owned), static_cast<float>(worldTour.All));
    View()->_toursProgress->SetProgress(static_cast<float>(tours.Owned), static_cast<float>(tours.All));
}

void PassportCollectionTabController::ShowHottest() {
    std::vector<Collection> begun;
    // Leaves out collections that aren't started, and those whose current set is complete.
    std::ranges::copy_if(_collections, std::back_inserter(begun),
        [](const Collection& entry) { return entry->CurrentTier.Achieved > 0 && !entry->CurrentTier.Completed(); });
    // Highest share first, and equal shares keep their order in the list. With shares of 0.5, 0.9,
    // 0.2 and 0.9 and room for three, the result is 0.9, 0.9, 0.5.
    std::ranges::stable_sort(begun, std::greater(), [](const Collection& entry) { return ShareOf(*entry); });
    // Taking the smaller number means that the list is only ever cut. A plain resize could add
    // null entries, which the loop below would use.
    begun.resize(std::min(begun.size(), static_cast<std::size_t>(View()->MaxHottestCount)));
    ShowCopies(View()->_hottest, _hottest, begun.size());
    // End the old subscriptions first, because the views are used again. Otherwise one press would
    // open the previous collection as well as the new one.
    _hottestChoices.End();
    for (std::size_t i = 0; i < begun.size(); ++i) {
        _hottest[i]->InjectData(begun[i]);
        // The entry is captured by value, which keeps it alive after `begun` is gone and
        // `_collections` is rebuilt.
        _hottestChoices += _hottest[i]->Button()->OnClick.Subscribe([this, entry = begun[i]] { Open(*entry); });
    }
}

// Keeps the order of `_collections` and shares its entries instead of copying their data.
std::vector<PassportCollectionTabController::Collection> PassportCollectionTabController::FindCollections() const {
    const std::string& text = View()->SearchBox->GetText();
    std::vector<Collection> found;
    std::ranges::copy_if(_collections, std::back_inserter(found),
        [&](const Collection& entry) { return stage::FindIgnoringCase(entry->Collection->Name, text).has_value(); });
    return found;
}

void PassportCollectionTabController::Open(const PassportCollectionData& collection) const {
    GetFeature<CollectionFeature>()->ShowCollectionPopup(*collection.Collection, _userCollectibles, _isMine);
}

void PassportCollectionTabController::OnChildrenDisposed() {
    // Names both guides, even though the second may not have been started.
    GetFeature<TooltipFeature>()->ForcefullyStop({"newlobby_passport6", "newlobby_passport7"});
}

}  // namespace Engine
