/*
 * Shows a won reward and collects it when the player presses the claim button. ShowPrizes has the
 * reward fill the package view, and its callback reads the finished rows back as MinigameItemData,
 * which the view receives through OnSetItems. The rows and the bundle are matched by kind and
 * position, so both must come from the same aggregated items.
 */
#include "game/minigames/reward_popups.h"

#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/minigames/count_type_activator.h"
#include "game/minigames/minigame_items.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/widgets/content_frame.h"

namespace Engine {

class MinigameRewardPopupView final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _btnClaim;
    stage::Ref<PackageView> _packageView;
    std::vector<stage::Ref<CountTypeActivator>> _countTypeActivators;
    stage::Ref<stage::ContentFrame> _page;
    // The width of one prize, including the space beside it.
    float _widthOfPrize = 290;
    stage::WiredEvent<std::int64_t> OnSetTier;
    // Raised with all prizes. Each contains the row that shows it in this popup.
    stage::WiredEvent<std::vector<MinigameItemData>> OnSetItems;

    STAGE_DESCRIBE(MinigameRewardPopupView, (BasePopupView<>), _btnClaim, _packageView, _countTypeActivators, _page,
        _widthOfPrize, OnSetTier, OnSetItems)
};

REGISTER_SCREEN(MinigameRewardPopupView, MinigameRewardPopupController);

namespace {

constexpr float EdgesOfPage = 80;

// Returns a bundle with only one of the entries of this kind.
pellavo::Items Single(const pellavo::Items& items, ItemType type, std::size_t place) {
    pellavo::Items single;
    // Timed boosters have an entry type of their own and are copied whole; other kinds are rebuilt
    // from id and amount. A place past the end leaves the bundle empty, which ToMinigameItem turns
    // into None.
    if (type == ItemType::TimeBoost) {
        const auto boosters = EntriesOf<pellavo::ItemTimedBooster>(items, type);
        if (place < boosters.size()) *single.mutable_container()->mutable_timedboosters()->add_data() = boosters[place];
    } else if (const auto entries = EntriesOf<pellavo::Item>(items, type); place < entries.size()) {
        AddEntry(single, type, entries[place].amount(), entries[place].id());
    }
    return single;
}

std::vector<MinigameItemData> ItemsOf(
    const PackageView& view, const pellavo::Items& items, const FeatureResolver& features) {
    std::vector<MinigameItemData> all;
    // Counts the rows seen so far of each kind, so the second chest row is matched with the second
    // chest entry. This needs the rows of a kind to be in the same order as the entries.
    std::map<ItemType, std::size_t> places;
    for (const auto& pair : view.Pairs()) {
        MinigameItemData item{.Amount = pair->Amount(), .PrizeItemPair = pair};
        switch (const ItemType type = pair->ItemType()) {
            case ItemType::Coins: item.Type = MinigameItemType::Coins; break;
            case ItemType::BingoCredits: item.Type = MinigameItemType::Credits; break;
            case ItemType::PowerUp:
            case ItemType::PowerUpRank: item.Type = MinigameItemType::PowerUp; break;
            // No step's roles are consulted here: each minigame token in a reward is shown as a
            // mega token.
            case ItemType::MinigameToken: item.Type = MinigameItemType::Megatoken; break;
            case ItemType::Chest:
            case ItemType::TimeBoost:
            case ItemType::Wheel:
                // Passing one entry at a time avoids the error that ToMinigameItem logs for
                // several. Only the type is taken from it; amount and row come from the pair.
                item.Type = ToMinigameItem(Single(items, type, places[type]++), {}, features).Type;
                break;
            // Other kinds stay in the list with type None, so there is one item for each row and
            // the page width fits them.
            default: break;
        }
        all.push_back(std::move(item));
    }
    return all;
}

}  // namespace

std::string MinigameRewardPopupController::DefaultAssetName() const {
    // Data can be null here, so it is checked before its asset name is read.
    return Data() && !Data()->AssetName.empty() ? Data()->AssetName : BasePopupController::DefaultAssetName();
}

void MinigameRewardPopupController::OnViewLoaded() {
    // The data is empty in tests that only show this screen (see ScreenRegistry).
    if (!Data()->Reward) return;
    for (const auto& activator : View()->_countTypeActivators)
        for (const auto& [type, amount] : Data()->CollectedItems) activator->Execute(amount, type);
    if (Data()->Tier > 0) View()->OnSetTier.Raise(Data()->Tier);
    if (pellavo::Any(Data()->Reward->Items())) GetSoundService()->LoadAndPlaySound("sfx_congratulations_popups");
    ShowPrizes();
    Keep(View()->_btnClaim->OnClick.Subscribe([this] {
        GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
        // Disabled before collecting starts, so that a second press can't collect again while the
        // popup waits for the callback that closes it.
        View()->_btnClaim->SetInteractable(false);
        Data()->Reward->Collect(*this, [this] { View()->Close(); });
    }));
}

void MinigameRewardPopupController::ShowPrizes() {
    // Shared, because the callback below needs the bundle and may run after this method has
    // returned.
    const auto shown = std::make_shared<const pellavo::Items>(ItemsAggregator::Aggregate(Data()->Reward->Items()));
    Data()->Reward->ShowIn(*View()->_packageView, *shown, WhileAlive([this, shown](const Result<>&) {
        if (!View()) return;
        const auto prizes = ItemsOf(*View()->_packageView, *shown, *GetFeatureResolver());
        // The page is optional. With the default width, three prizes need 290 * 3 + 80 = 950.
        if (View()->_page)
            View()->_page->SetMinWidth(View()->_widthOfPrize * static_cast<float>(prizes.size()) + EdgesOfPage);
        View()->OnSetItems.Raise(prizes);
    }));
}

}  // namespace Engine
