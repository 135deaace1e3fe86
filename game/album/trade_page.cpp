/*
 * Lets the player trade the stars of doubles for chests, and shows those stars in a counter. Open
 * takes the chest list from GlobalCollectionFeature, makes a view for each chest and connects its
 * buttons. Draw only refreshes these views, and runs again when a card is added, the shop is
 * updated or an album is replayed. The trade itself continues in the popup that Choose opens. The
 * counter has its own controller and shares only the feature with the page, where
 * LastDuplicatesCount keeps the last amount between two showings.
 */
#include "game/album/trade_page.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/into_image.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/album_popup.h"
#include "game/album/duplicates_popup.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/item_kinds.h"
#include "game/session/server_countdown.h"
#include "stage/motion/tween.h"

namespace Engine {

REGISTER_SCREEN(GlobalCollectionTradeView, GlobalCollectionTradeController);
STAGE_REGISTER(GlobalCollectionTradeChestView);

// The events may arrive before Open. Draw then does nothing, because `_chests` is still empty.
void GlobalCollectionTradeController::OnViewLoaded() {
    Keep(View()->_backButton->OnClick.Subscribe([this] { OnBack.Raise(); }));
    const auto feature = GetFeature<GlobalCollectionFeature>();
    Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { Draw(); }));
    Keep(feature->OnTradeShopUpdated.Subscribe([this] { Draw(); }));
    Keep(feature->OnReplayAlbumPurchased.Subscribe([this](const GlobalCollectionAlbumModel&) { Draw(); }));
}

void GlobalCollectionTradeController::Open() {
    const auto view = View();
    const auto feature = GetFeature<GlobalCollectionFeature>();
    // Open can run more than once. The loop below starts at the old number of chests, so that
    // views connected earlier don't react twice to one click: going from 2 chests to 3 connects
    // only index 2.
    const std::size_t had = _chests.size();
    _chests = feature->TradeShop().Chests;
    // Has to come before the loop and Draw, which both use the same index for `_chests` and the
    // views.
    ShowCopies(view->_chest, view->Chests, _chests.size());
    for (std::size_t i = had; i < _chests.size(); ++i) {
        const auto& chest = view->Chests[i];
        const auto* const known = GetFeature<GameContentFeature>()->TryGetChestByHri(_chests[i]->Hri);
        if (known) GetFeature<ChestFeature>()->LoadChestIcon(*known, IntoImage(chest->_chestImg));
        // Captures the index and not the chest, so that a click uses the model from the latest
        // Open.
        Keep(chest->_tradeButton->OnClick.Subscribe([this, i] { Choose(_chests[i]); }));
        Keep(chest->_skipButton->WhenPressed([this, feature, i](ResultCallback done) {
            feature->ClearTradeShopChestCooldown(*_chests[i], std::move(done));
        }));
    }
    // Comes before the tooltip, so that the trade button it highlights has already been shown or
    // hidden.
    Draw();
    if (_chests.empty()) return;
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = "gc_trade_chest",
                                                  .Priority = 6,
                                                  .HighlightedElements = {view->Chests[0]->_tradeButton->GetRect()}},
        feature->EnoughDuplicateStars(*_chests[0]));
}

void GlobalCollectionTradeController::Draw() {
    for (std::size_t i = 0; i < _chests.size(); ++i) DrawChest(*View()->Chests[i], *_chests[i]);
}

// The missing stars are shown only if there are too few, and both buttons need enough stars.
// `isReady` then decides between the buttons, so no two of the three appear together. None appears
// if the player has enough stars, but the chest isn't ready and its cooldown can't be skipped.
void GlobalCollectionTradeController::DrawChest(
    GlobalCollectionTradeChestView& view, const TradeShopChestModel& chest) {
    const auto feature = GetFeature<GlobalCollectionFeature>();
    // With a price of 500 and 380 stars, 120 are missing. With 600 stars this is -100, but the
    // text that contains it is then hidden.
    const std::int64_t missing = chest.PriceInDuplicateRanks - feature->GetDuplicateStars();
    const bool isReady = feature->CanClaim(chest), isEnough = missing <= 0;
    view._tradeDuplicatesPrice->SetText(CurrencyUtils::InFull(chest.PriceInDuplicateRanks));
    view._chestImg->SetColor(isReady ? view._availableColor : view._notAvailableColor);
    view._tradeButton->GetObject().SetActive(isReady && isEnough);
    view._toGo->SetActive(!isEnough);
    view._toGoText->SetText(CurrencyUtils::InFull(missing) + " to go");
    // Don't let players skip the cooldown of a chest that they can't afford.
    const bool canSkipCooldown = !isReady && isEnough && chest.CanClearCooldown;
    view._skipButton->GetObject().SetActive(canSkipCooldown);
    view._skipButton->SetInteractable(canSkipCooldown);
    // A currency with a total of 0 is left out. The button gets the size of the price without its
    // sign, so -50 and 50 both show 50.
    for (const ItemType type : {ItemType::Coins, ItemType::BingoCredits, ItemType::Gems})
        if (const std::int64_t price = TotalOf(chest.ClearCooldownPrice, type))
            view._skipButton->SetPrice(type, std::abs(price));
    // Draws the chest again when the cooldown ends, so that the trade button can replace the skip
    // button without any other event.
    CountDownTo(view._cooldownTimer, isReady ? 0 : chest.CooldownExpiresAt, WhileAlive([this] { Draw(); }));
}

void GlobalCollectionTradeController::Choose(const std::shared_ptr<TradeShopChestModel>& chest) {
    GetPopupService()->Show(GetControllerFactory()->Create<GlobalCollectionSelectCollectiblesController>(chest),
        PopupDisplayMode::OnTopShowPrevious);
}

// The number of stars that the player's doubles are worth. It counts up if there are new ones.
class GlobalCollectionDuplicatesCounterView final : public SubView<> {
public:
    stage::Ref<stage::Text> _counterText, _addedAmountText;
    stage::Ref<stage::Object> _added;
    float _countDuration = 1;

    STAGE_DESCRIBE(
        GlobalCollectionDuplicatesCounterView, (SubView<>), _counterText, _addedAmountText, _added, _countDuration)
};

class GlobalCollectionDuplicatesCounterController final
    : public BaseViewController<GlobalCollectionDuplicatesCounterView> {
    void OnViewLoaded() override {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        Keep(feature->OnCollectibleAdded.Subscribe([this](const std::string&) { ShowAll(); }));
        Keep(feature->OnReplayAlbumPurchased.Subscribe([this](const GlobalCollectionAlbumModel&) { ShowAll(); }));
        const std::int64_t stars = feature->GetDuplicateStars();
        // Stores the new amount and continues from the old one: after 120, an amount of 150 shows
        // "+30 new" and counts from 120 to 150. If the stars have become fewer, say 150 after 200,
        // the minimum makes both ends 150, and nothing counts down.
        const std::int64_t before = std::min(std::exchange(feature->LastDuplicatesCount, stars), stars);
        View()->_added->SetActive(stars > before);
        View()->_addedAmountText->SetText("+" + CurrencyUtils::InFull(stars - before) + " new");
        SetCount(before);
        if (stars == before) return;
        _counting = stage::Tween::Value(before, stars, View()->_countDuration, [this](std::int64_t count) {
            SetCount(count);
        }).SetTarget(View());
        Tweens().Register(_counting);
    }
    // Jumps to the current amount when it changes while the counter is open. The running count has
    // to be stopped first, or its next step would overwrite the new number.
    void ShowAll() {
        const auto feature = GetFeature<GlobalCollectionFeature>();
        _counting.Kill();
        View()->_added->Hide();
        SetCount(feature->GetDuplicateStars());
        // Lowers the stored amount if stars were lost, but never raises it. Stars gained while the
        // counter is open therefore still count as new next time: with 150 stored and 170 now, 150
        // stays. After a drop to 0, later stars count from 0.
        feature->LastDuplicatesCount = std::min(feature->LastDuplicatesCount, feature->GetDuplicateStars());
    }
    void SetCount(std::int64_t count) { View()->_counterText->SetText(CurrencyUtils::InFull(count)); }

    stage::Tween _counting;
};
REGISTER_SCREEN(GlobalCollectionDuplicatesCounterView, GlobalCollectionDuplicatesCounterController);

}  // namespace Engine
