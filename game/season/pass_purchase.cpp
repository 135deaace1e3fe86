/*
 * Sells the passes and then leads the player through what was bought. Each PassOffer shows the
 * pack that ForSale returns for its lane, and a successful purchase closes the shop popup and
 * hands the reward and the lane to the feature. The confirmation popup and the gift popup work on
 * the same PurchasedPass, and only one of them grants the reward: Confirm deposits it if the
 * season has no gift popup, otherwise the gift popup's claim button collects it. On both paths,
 * the scheduled stamp popup comes after that.
 */
#include "game/season/pass_purchase.h"

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/package.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view_v3.h"
#include "game/payments/payments_service.h"
#include "game/season/highway_pass_feature.h"
#include "game/shop/view/purchase_button.h"
#include "game/stamps/stamp_card_feature.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// Passes for sale

// A pass for sale, with its price and the gifts that come with it.
class PassOffer final : public BaseEngineBehaviour {
public:
    HWPDLRewardLayer Layer() const { return _layer; }
    PurchaseButtonView& Button() const { return *_purchaseButton; }
    // A null pack hides the offer and leaves its button and gifts as they were.
    void Show(const GameContentShopPack* pack) {
        GetObject().SetActive(pack);
        if (!pack) return;
        _purchaseButton->InjectShopPack(*pack);
        GetService<InventoryBingoService>()->Display(pack->Package->Items, *_gifts);
    }

private:
    HWPDLRewardLayer _layer = HWPDLRewardLayer::Golden;
    stage::Ref<PurchaseButtonView> _purchaseButton;
    stage::Ref<PackageView> _gifts;
    STAGE_DESCRIBE(PassOffer, (BaseEngineBehaviour), _layer, _purchaseButton, _gifts)
};
STAGE_REGISTER(PassOffer);

class HighwayPassPurchasePopupView final : public BasePopupView<> {
public:
    std::vector<stage::Ref<PassOffer>> _offers;
    STAGE_DESCRIBE(HighwayPassPurchasePopupView, (BasePopupView<>), _offers)
};
REGISTER_SCREEN(HighwayPassPurchasePopupView, HighwayPassPurchasePopupController);

void HighwayPassPurchasePopupController::OnViewLoaded() {
    // Each callback keeps a copy of its offer's lane, which tells OnPurchased which pass was
    // bought.
    for (const auto& offer : View()->_offers)
        Keep(offer->Button().OnPurchaseCompleted.Subscribe(
            [this, lane = offer->Layer()](PurchaseResult& result) { OnPurchased(result, lane); }));
    Keep(GetFeature<HighwayPassFeature>()->OnActiveSeasonUpdated.Subscribe([this] { ShowOffers(); }));
    ShowOffers();
}

void HighwayPassPurchasePopupController::ShowOffers() {
    const auto feature = GetFeature<HighwayPassFeature>();
    // Keep the popup open while the player is paying, even if the season ends: OnPurchased has to show the purchased
    // pass.
    if (GetService<PaymentsService>()->IsBuying()) return;
    // The time matters only if there is a season. Without one, the popup stays open and each offer
    // gets null, which hides it.
    if (feature->CurrentSeason() && feature->TimeLeft() == 0) return View()->Close();
    for (const auto& offer : View()->_offers)
        offer->Show(feature->CurrentSeason() ? feature->CurrentSeason()->ForSale(offer->Layer()) : nullptr);
}

void HighwayPassPurchasePopupController::OnPurchased(PurchaseResult& result, HWPDLRewardLayer lane) {
    // ShowOffers skips updates that arrive during a payment, so a failed purchase makes up for
    // them here.
    if (!result.Success()) return ShowOffers();
    View()->Close();
    GetFeature<HighwayPassFeature>()->ShowPurchasedPass(result.TakeReward(), lane);
}

// Purchased passes

class HwpPurchaseConfirmationPopupView final : public BasePopupView<const PurchasedPass> {
public:
    stage::Ref<ExtendedButton> _confirmedButton;
    STAGE_DESCRIBE(HwpPurchaseConfirmationPopupView, (BasePopupView<const PurchasedPass>), _confirmedButton)
};
REGISTER_SCREEN(HwpPurchaseConfirmationPopupView, HwpPurchaseConfirmationPopupController);

void HwpPurchaseConfirmationPopupController::OnViewLoaded() {
    Keep(View()->_confirmedButton->OnClick.Subscribe([this] { Confirm(); }));
}

void HwpPurchaseConfirmationPopupController::Confirm() {
    // Disable the button: a second press while the popup closes would open the next popup twice.
    View()->_confirmedButton->SetInteractable(false);
    View()->Close();
    // Without a gift popup, no later step would grant the reward, so it is deposited right here.
    if (!Data()->Configuration->ShowGiftPopup) {
        Data()->Reward->Deposit();
        return GetFeature<StampCardFeature>()->OpenScheduledStampPopup();
    }
    const bool isGolden = Data()->Lane == HWPDLRewardLayer::Golden;
    // SharedData passes on the same PurchasedPass, so the reward is still there for the claim
    // button.
    const auto gifts = GetControllerFactory()->Create<HwpPurchaseGiftPopupController>(SharedData());
    gifts->SetConfigAssetName(
        isGolden ? Data()->Configuration->PurchaseGiftPopup : Data()->Configuration->PurchaseDiamondGiftPopup);
    GetPopupService()->Show(gifts, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

class HwpPurchaseGiftPopupView final : public BasePopupView<const PurchasedPass> {
public:
    stage::Ref<ExtendedButton> _claimBtn;
    stage::Ref<PackageViewV3> _packageView;
    STAGE_DESCRIBE(HwpPurchaseGiftPopupView, (BasePopupView<const PurchasedPass>), _claimBtn, _packageView)
};
REGISTER_SCREEN(HwpPurchaseGiftPopupView, HwpPurchaseGiftPopupController);

void HwpPurchaseGiftPopupController::OnViewLoaded() {
    Keep(View()->_claimBtn->OnClick.Subscribe([this] {
        GetSoundService()->LoadAndPlaySound("sfx_claimGoods");
        // Keeps a second press from collecting twice. It also turns off OnBackPressedInternal,
        // which checks this state.
        View()->_claimBtn->SetInteractable(false);
        Data()->Reward->Collect(*this, [this] {
            View()->Close();
            // Open the stamp card only now: if it had opened earlier, this popup would have covered it.
            GetFeature<StampCardFeature>()->OpenScheduledStampPopup();
        });
    }));
    if (!Data()->Reward) return;
    // Leave out the pass itself, which the previous popup has shown.
    pellavo::Items presents = Data()->Reward->Items();
    // The presents are a copy, so clearing the tokens changes what is displayed and not the
    // reward. Both kinds are cleared, whichever pass was bought.
    auto& artifacts = *presents.mutable_container()->mutable_artifacts();
    artifacts.clear_highwaypasstokens();
    artifacts.clear_premiumhighwaypasstokens();
    constexpr double PopupAppearSeconds = 0.5;
    // The result is ignored: unpacking starts after the delay whether it reports success or not.
    Data()->Reward->ShowIn(*View()->_packageView, presents, WhileAlive([this](const Result<>&) {
        GetTimerService()->StartTimer(PopupAppearSeconds, WhileAlive([this] { Unpack(); }), TimeMode::RealTime);
    }));
}

// Calls itself through the callback until the view reports that nothing is left. If the view
// answers false three times and then true, this runs four times.
void HwpPurchaseGiftPopupController::Unpack() {
    View()->_packageView->TryAnimateItemAppear(WhileAlive([this](bool isEmpty) {
        if (!isEmpty) Unpack();
    }));
}

// Going back acts as a press on the claim button, so the reward is collected on this way out too.
// Nothing happens before the popup is shown or once collecting has begun.
void HwpPurchaseGiftPopupController::OnBackPressedInternal() {
    if (State() == PopupState::Shown && View()->_claimBtn->IsInteractable()) View()->_claimBtn->OnClick.Raise();
}

}  // namespace Engine
