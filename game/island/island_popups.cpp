/*
 * Runs the claim at the island's end, the sale of keys and the opening of the last chest, and
 * registers a tutorial that has no steps of its own. Init has to hand over the island or the
 * reward before the view loads, since OnViewLoaded stops early without it. At the island's end,
 * the server's answer to the claim is kept in _settled, which the conversion of spare keys then
 * reads. The sale fills its slots from the island's offers and closes after a purchase. The last
 * chest is either already open in the reward or gets unlocked first, and both ways meet in Open.
 */
#include "game/island/island_popups.h"

#include "framework/logs/debugger.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "game/album/chest_cards.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "game/chests/chest_feature.h"
#include "game/chests/chest_rewards.h"
#include "game/chests/chest_rewards_view.h"
#include "game/chests/chest_view.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/rows/package_view.h"
#include "game/island/treasure_island_feature.h"
#include "game/payments/payments_service.h"
#include "game/shop/purchase_consume_feature.h"
#include "game/shop/view/purchase_button.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedTreasureIsland.pb.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/tween.h"
#include "stage/screen/text.h"

namespace Engine {

class TreasureIslandTutorialPopupView final : public BasePopupView<> {
    STAGE_DESCRIBE(TreasureIslandTutorialPopupView, (BasePopupView<>))
};
REGISTER_SCREEN(TreasureIslandTutorialPopupView, TreasureIslandTutorialPopupController);

// The end of the island

class TreasureIslandEndFeaturePopupView final : public BasePopupView<> {
public:
    // The looks of the bonus chest, one for each tier. `_paidChestTiers` are those of the boosted chest, which is for
    // sale beside the plain one.
    std::vector<stage::Ref<stage::Object>> _chestTiers, _paidChestTiers;
    stage::Ref<PackageView> _freePackageView, _paidPackageView;
    // Each claim button belongs to one package view: this pair serves the plain chest and the
    // boosted one, in that order.
    stage::Ref<ClaimButton> _claimButtonFree, _claimButtonSale;
    stage::Ref<PurchaseButtonView> _buyButton;
    // When the popup opens, one of these events is raised. The first says that the boost is for sale, the second that
    // the player already has it, and the third that it isn't for sale.
    stage::WiredEvent<> _onInitBonusChestPopupWithSale, _onInitBonusChestPopupWithPrepaid,
        _onInitBonusChestPopupWithoutSale;

    // Raised by ConvertKeys when the popup turns from the chest to the keys that are left.
    stage::WiredEvent<> _onInitConvertPopup;
    stage::Ref<stage::Text> _keysAmountText;
    stage::Ref<PackageView> _convertedCurrencyPackageView;
    // Seconds.
    float _delayBeforeConvertAnim = 0.6f, _animTime = 1;
    // Shapes the falling number of keys and the rising amount together, as one tween drives both.
    stage::Ease _animEase = stage::Ease::InOutQuad;

    STAGE_DESCRIBE(TreasureIslandEndFeaturePopupView, (BasePopupView<>), _chestTiers, _paidChestTiers, _freePackageView,
        _paidPackageView, _claimButtonFree, _claimButtonSale, _buyButton, _onInitBonusChestPopupWithSale,
        _onInitBonusChestPopupWithPrepaid, _onInitBonusChestPopupWithoutSale, _onInitConvertPopup, _keysAmountText,
        _convertedCurrencyPackageView, _delayBeforeConvertAnim, _animTime, _animEase)
};
REGISTER_SCREEN(TreasureIslandEndFeaturePopupView, TreasureIslandEndFeaturePopupController);

void TreasureIslandEndFeaturePopupController::Init(
    const std::string& assetName, std::shared_ptr<const pellavo::TreasureIsland> island) {
    SetDefaultAssetName(assetName);
    _island = std::move(island);
}

void TreasureIslandEndFeaturePopupController::OnViewLoaded() {
    if (!_island) return;
    const auto view = View();
    const auto& tier = _island->bonuschest().currenttier();
    // Tiers count from 1 and the lists from 0, so tier 2 shows the look at index 1 and hides the
    // others. A tier outside a list hides all of its looks.
    for (const auto& chests : {view->_chestTiers, view->_paidChestTiers})
        for (int i = 0; i < std::ssize(chests); ++i)
            chests[static_cast<std::size_t>(i)]->SetActive(i == tier.tier() - 1);
    const auto inventory = GetService<InventoryBingoService>();
    inventory->Display(tier.freereward().items(), *view->_freePackageView);
    inventory->Display(tier.paidreward().items(), *view->_paidPackageView);

    // Both claim buttons share these two steps. They differ in the package view they use, and the
    // claim sent to the server doesn't say which of them was pressed.
    const auto claim = [this](const RewardCallback& done) { Claim(done); };
    const auto convert = [this] { ConvertKeys(); };
    Keep(view->_claimButtonFree->WhenPressed(*this, *view->_freePackageView, claim, convert));
    Keep(view->_claimButtonSale->WhenPressed(*this, *view->_paidPackageView, claim, convert));
    // Don't let the player claim the plain chest while they pay for the boost. A press on this button doesn't always
    // start a payment. It may first open a popup that offers to pay with vouchers, and the player can close that.
    Keep(view->_buyButton->Button->OnClick.Subscribe([this] {
        if (GetService<PaymentsService>()->IsBuying()) View()->_claimButtonFree->SetInteractable(false);
    }));
    // Raised for failed purchases too. In that case the plain chest must become claimable again,
    // because the press on the buy button may have disabled its claim button.
    Keep(view->_buyButton->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
        if (result.Success()) ClaimBoosted(result);
        else View()->_claimButtonFree->SetInteractable(true);
    }));
    ShowOffer();
}

// Raises exactly one of the three opening events. A boost that the player already has is checked
// first, so it is never offered for sale again. A shop pack that can't be found is logged, and the
// popup goes on without the sale.
void TreasureIslandEndFeaturePopupController::ShowOffer() {
    if (GetFeature<TreasureIslandFeature>()->IsBoostedBonusChestEntitled())
        return View()->_onInitBonusChestPopupWithPrepaid.Raise();
    const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(_island->bonuschest().shoppack());
    if (!pack) {
        Debugger::LogError("[Feature][TreasureIsland] failed to find ShopPack", _island->bonuschest().shoppack());
        return View()->_onInitBonusChestPopupWithoutSale.Raise();
    }
    View()->_buyButton->InjectShopPack(*pack);
    View()->_onInitBonusChestPopupWithSale.Raise();
}

void TreasureIslandEndFeaturePopupController::Claim(const RewardCallback& onAnswer) {
    // Disable the button that sells the boost. Once the chest is open, the boost would have no effect.
    View()->_buyButton->Button->SetInteractable(false);
    _isClaimed = true;
    // The answer may come when the view is gone, hence the test of View() before closing.
    GetFeature<TreasureIslandFeature>()->CallTreasureIslandClaimBonusChest(
        InAnyCase([this, onAnswer](const std::shared_ptr<SettledIsland>& settled) {
            // Store the answer before passing it on: the steps that follow the chest end in
            // ConvertKeys, which reads _settled without a test.
            if (settled) _settled = settled;
            onAnswer(settled ? settled->BonusChest : nullptr);
            // If the server has refused, close the popup. The claim button tells the player about the refusal, and the
            // popup opens again a little later.
            if (!_settled && View()) View()->Close();
        }));
}

void TreasureIslandEndFeaturePopupController::ClaimBoosted(PurchaseResult& purchase) {
    // Set before the copy below is made, so that both the caller's result and the copy carry it.
    purchase.IsUnpackedLater = true;
    View()->_claimButtonFree->SetInteractable(false);
    View()->_buyButton->Button->SetInteractable(false);
    // The claim is answered after this method has returned, when the reference to the purchase may
    // no longer be valid. The lambda therefore owns a copy, and is mutable so that it can complete
    // it.
    Claim([this, parcel = purchase](const std::shared_ptr<PendingReward>& chest) mutable {
        // The chest is null if the server has refused. The purchase is consumed all the same,
        // since the player has paid for it, but an alert is shown and no conversion follows:
        // _settled would be empty, and Claim closes the popup.
        parcel.Extra = chest;
        if (chest) parcel.OnUnpacked = WhileAlive([this] { ConvertKeys(); });
        else GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        GetFeature<PurchaseConsumeFeature>()->Consume(parcel);
    });
}

void TreasureIslandEndFeaturePopupController::ConvertKeys() {
    // Without anything to pay out for spare keys, there is nothing to convert and the popup is
    // finished.
    if (!pellavo::Any(_settled->SpareKeys->Items())) return View()->Close();
    GetFeature<GlobalCollectionFeature>()->AfterRewards(WhileAlive([this] {
        const auto view = View();
        // Put the full number in place before the event turns the popup to the conversion.
        view->_keysAmountText->SetText(std::to_string(_settled->Keys));
        view->_onInitConvertPopup.Raise();
        // CountKeys reads the rows of this package view, so it has to wait until they have been
        // shown. The result is ignored: the keys count down even if showing the rows failed.
        _settled->SpareKeys->ShowIn(*view->_convertedCurrencyPackageView, WhileAlive([this](const Result<>&) {
            if (View()) CountKeys();
        }));
    }));
}

// Counts the keys down while the payout counts up, and then collects the payout and closes the
// popup.
void TreasureIslandEndFeaturePopupController::CountKeys() {
    const auto view = View();
    const auto& rows = view->_convertedCurrencyPackageView->Pairs();
    // The first row alone is animated. If there is none, just the keys count down.
    const stage::Ref<ItemPair> row = rows.empty() ? nullptr : rows.front();
    // Reads the row's full amount now, because show(0) below overwrites it in the row.
    const auto show = [this, row, paid = row ? row->Amount() : 0](float part) {
        // Rounds the share of an amount to a whole number. With 5 keys and 500 credits at half
        // time, the share of the keys is 2.5, rounded to 3, so 2 keys and 250 credits are shown.
        // At the end the part is 1, which gives 0 keys and the exact amount.
        const auto share = [part](std::int64_t amount) { return std::llround(static_cast<double>(amount) * part); };
        View()->_keysAmountText->SetText(std::to_string(_settled->Keys - share(_settled->Keys)));
        if (row) row->UpdateAmount(share(paid));
    };
    // Sets the starting numbers before the delay. Otherwise the row would show the full payout
    // while all the keys are still there.
    show(0);
    Tweens().Register(
        stage::Tween::Sequence()
            .Wait(view->_delayBeforeConvertAnim)
            .Append(stage::Tween::Value(0, 1, view->_animTime, show).SetEase(view->_animEase).SetTarget(view.Get()))
            .SetTarget(view.Get())
            .OnComplete([this] { _settled->SpareKeys->Collect(*this, [this] { View()->Close(); }); }));
}

// Buying keys

class TreasureIslandSaleOfferView final : public BaseEngineBehaviour {
public:
    stage::Ref<PurchaseButtonView> _offerPurchaseButton;
    stage::Ref<stage::Text> _offerAmountText, _offerPurchaseAmountText;
    // Raised for an offer that has no purchases left. The offer stays visible.
    stage::WiredEvent<> _onPurchaseLimitReached;

    STAGE_DESCRIBE(TreasureIslandSaleOfferView, (BaseEngineBehaviour), _offerPurchaseButton, _offerAmountText,
        _offerPurchaseAmountText, _onPurchaseLimitReached)
};
STAGE_REGISTER(TreasureIslandSaleOfferView);

class TreasureIslandSaleView final : public BasePopupView<> {
public:
    // The number of slots limits how many offers are shown. Offers beyond it are left out.
    std::vector<stage::Ref<TreasureIslandSaleOfferView>> _offerViews;
    // The picture of the keys in the parcel popup.
    std::shared_ptr<const stage::Sprite> _claimPopupBg;

    STAGE_DESCRIBE(TreasureIslandSaleView, (BasePopupView<>), _offerViews, _claimPopupBg)
};
REGISTER_SCREEN(TreasureIslandSaleView, TreasureIslandSaleController);

void TreasureIslandSaleController::Init(
    const std::string& assetName, std::shared_ptr<const pellavo::TreasureIsland> island) {
    SetDefaultAssetName(assetName);
    _island = std::move(island);
}

void TreasureIslandSaleController::OnViewLoaded() {
    if (!_island) return;
    // Hide all slots first, so that those without an offer stay hidden.
    for (const auto& slot : View()->_offerViews) slot->GetObject().Hide();
    auto slot = View()->_offerViews.begin();
    for (const auto& offer : _island->keyshopoffers()) {
        if (slot == View()->_offerViews.end()) return;
        const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackByHri(offer.shoppack());
        if (!pack) {
            Debugger::LogError("[Feature][TreasureIsland] failed to find ShopPack", offer.shoppack());
            continue;
        }
        // Moves on to the next slot only for an offer whose pack was found. If the second of three
        // offers has no pack, the third takes the second slot and leaves no gap.
        const auto& view = *slot++;
        // With a limit of 3 and 1 purchase made, the text below is "2/3 left".
        const int left = offer.purchaselimit() - offer.purchasecount();
        view->GetObject().Show();
        view->_offerPurchaseButton->InjectShopPack(*pack);
        view->_offerAmountText->SetText(
            std::to_string(TotalOf(pack->Package->Items, ItemType::TreasureIslandKeys)) + " keys");
        view->_offerPurchaseAmountText->SetText(
            std::to_string(left) + "/" + std::to_string(offer.purchaselimit()) + " left");
        if (left < 1) view->_onPurchaseLimitReached.Raise();
        // A failed purchase leaves the popup open, so the player can try again.
        Keep(view->_offerPurchaseButton->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
            if (result.Failed()) return;
            // Fetch the island again: its data says how many times the player can still buy keys.
            GetFeature<TreasureIslandFeature>()->CallTreasureIslandGet();
            // The result is a reference, so the picture reaches whoever raised the event. It is
            // read from the view before the view closes.
            result.Picture = View()->_claimPopupBg;
            View()->Close();
        }));
    }
}

// The last chest

class TreasureIslandMegaRewardView final : public BasePopupView<> {
public:
    stage::Ref<ChestView> _chest;
    stage::Ref<ChestRewardsView> _rewards;
    // Raised right before the chest opens. Until then it shakes.
    stage::WiredEvent<> _onRewardsLoaded;
    // The shortest time that the chest stays closed, in seconds.
    float _anticipation = 2;

    STAGE_DESCRIBE(TreasureIslandMegaRewardView, (BasePopupView<>), _chest, _rewards, _onRewardsLoaded, _anticipation)
};
REGISTER_SCREEN(TreasureIslandMegaRewardView, TreasureIslandMegaRewardController);

void TreasureIslandMegaRewardController::Init(const std::string& assetName, std::shared_ptr<PendingReward> reward) {
    SetDefaultAssetName(assetName);
    _reward = std::move(reward);
}

void TreasureIslandMegaRewardController::OnPreLoadAssets(ResultCallback onComplete) {
    // The result of loading isn't passed on, so missing looks don't keep the player from getting
    // the reward.
    GetFeature<ChestFeature>()->LoadConfigurations([onComplete](const Result<>&) { onComplete({}); });
}

void TreasureIslandMegaRewardController::OnViewLoaded() {
    _chestRewards = Create<ChestRewardsController>();
    _chestRewards->Initialize(*View()->_rewards, false);
    View()->_chest->SetCount(0);
    if (!_reward) return;
    // Taken before anything is deposited. Open releases it at the end. If the popup closes
    // earlier, it is released with the controller.
    _hold = GetFeature<GlobalCollectionFeature>()->HoldRewards();
    // If the server has already opened the chest, only show how it opens.
    const auto opened = EntriesOf<pellavo::Package>(_reward->Items(), ItemType::UnlockedChest);
    // Copies the contents, as `opened` is gone by the time the timer runs. The reward isn't
    // deposited yet on this path: Open does that after the show.
    if (!opened.empty())
        return ShowClosedChest(opened.front().hri(), [this, held = opened.front().items()] { Open(_reward, held); });
    const auto chests = EntriesOf<pellavo::Item>(_reward->Items(), ItemType::Chest);
    // The player gets the chest, even if it can't be opened now.
    _reward->Deposit();
    // A reward without a chest has been deposited above, so there is nothing left to show.
    if (chests.empty()) return View()->Close();
    ShowClosedChest(chests.front().id(), [this, hri = chests.front().id()] { Unlock(hri); });
}

// A chest that the catalogue doesn't know gets the look for an empty asset name, and still opens.
void TreasureIslandMegaRewardController::ShowClosedChest(const std::string& chestHri, std::function<void()> open) {
    const auto* const chest = GetFeature<GameContentFeature>()->TryGetChestByHri(chestHri);
    View()->_chest->Init(GetFeature<ChestFeature>()->FindLook(chest ? chest->Asset : ""));
    GetTimerService()->StartTimer(View()->_anticipation, WhileAlive(std::move(open)));
}

// Asks the server to open a chest that the player already owns, since OnViewLoaded has deposited
// it. That is why a failure costs nothing: the alert points to the player's chests and the popup
// closes.
void TreasureIslandMegaRewardController::Unlock(const std::string& chestHri) {
    GetFeature<ChestFeature>()->UnlockChest(chestHri, WhileAlive([this](const Result<UnlockedChest>& unlocked) {
        const auto& loot = unlocked.Data().Loot;
        if (unlocked.Success()) return Open(loot, loot->Items());
        GetService<ISystemAlertsService>()->ShowAlertMessage("The chest is yours", "It's with your chests.", "Ok");
        View()->Close();
    }));
}

// `loot` is what gets deposited and `shown` is what appears. After Unlock they hold the same
// items. For a chest that came open, `loot` is the whole reward and `shown` just the contents of
// its first open chest.
void TreasureIslandMegaRewardController::Open(const std::shared_ptr<PendingReward>& loot, const pellavo::Items& shown) {
    _chestRewards->Prepare(shown, MakeAlbumCards(shown));
    View()->_onRewardsLoaded.Raise();
    GetSoundService()->LoadAndPlaySound("sfx_dp_chestMore", 0.2f);
    // The callbacks hold their own pointer to the loot, which keeps it alive until both animations
    // are over.
    View()->_chest->Open(WhileAlive([this, loot] {
        _chestRewards->Play(*View()->_chest, WhileAlive([this, loot] {
            // Deposit before releasing the hold, so that popups about new cards can't come before
            // the cards, and close last.
            loot->Deposit();
            _hold.reset();
            View()->Close();
        }));
    }));
}

}  // namespace Engine
