/*
 * Turns a finished purchase into a parcel popup, and shows what follows from it once the parcel is
 * claimed. Consume and ConsumeInBreak both build the popup through MakeParcel and differ in when
 * it may open and how it behaves while it waits. The loyalty points and stamps printed on the
 * parcel are worked out here too.
 */
#include "game/shop/purchase_consume_feature.h"

#include "framework/ui/popups/popup_service.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/pending_reward.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/payments/purchase_result.h"
#include "game/shop/shop_feature.h"
#include "game/shop/view/parcel_popup.h"
#include "game/stamps/stamp_card_feature.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"

namespace Engine {

std::shared_ptr<ShopPurchaseConsumePopupController> PurchaseConsumeFeature::MakeParcel(
    const PurchaseResult& result) const {
    const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackById(result.Data().shoppackid());
    // The claim comes after this call has returned, so the lambda holds the feature, the delivery
    // and onUnpacked itself, not the result. Holding the feature doesn't stop it from being
    // disposed, hence the test.
    const auto followUp = [self = shared_from_this(), this, delivery = result.SharedData(),
                              onUnpacked = result.OnUnpacked] {
        if (IsDisposed()) return;
        GetFeature<GarageFeature>()->ShowPurchasedCar(delivery->receiveditems(), 0);
        GetFeature<LoyaltyFeature>()->ShowAchievedLoyalty(*delivery);
        GetFeature<StampCardFeature>()->OpenScheduledStampPopup();
        if (onUnpacked) onUnpacked();
    };
    // The pack that came with the result goes first, since the catalogue need not know it. With
    // neither at hand, the parcel shows 0 stamps.
    return Create<ShopPurchaseConsumePopupController>(Parcel{.Reward = result.Reward(),
        .Extra = result.Extra,
        .CenterImage = result.Picture,
        .Lsp = CalculateLspEarned(result.Data().loyalty()),
        .Stamps = CalculateStampsCount(result.Pack ? result.Pack.get() : pack),
        .OnClaimed = followUp});
}

void PurchaseConsumeFeature::Consume(const PurchaseResult& result) const {
    if (!result.Reward()) return GetFeature<LoyaltyFeature>()->ShowAchievedLoyalty(result.Data());
    GetPopupService()->Show(
        MakeParcel(result), PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void PurchaseConsumeFeature::ConsumeInBreak(const PurchaseResult& result) const {
    // Don't let the parcel wait behind the shop: the player wouldn't see it, and might pay again.
    if (GetFeature<ShopFeature>()->MayBeBuying()) return Consume(result);
    // Keep the parcel even if the player goes to another room or back to the lobby before seeing it.
    GetPopupService()->Show(MakeParcel(result),
        {.CloseOnBlockerClick = false, .WaitsWhileBusy = true, .CloseReaction = PopupCloseReaction::None});
}

int PurchaseConsumeFeature::CalculateLspEarned(const pellavo::ShopPurchaseConsume::Loyalty& loyalty) {
    // With 1200 points before and 1350 after, the parcel shows 150.
    return loyalty.newlsp() - loyalty.previouslsp();
}

int PurchaseConsumeFeature::CalculateStampsCount(const IShopPack* pack) const {
    const auto stamps = GetFeature<StampCardFeature>();
    if (!pack || !stamps->IsEnabled() || stamps->IsPackFilteredByServer(pack)) return 0;
    return stamps->CalculateStampCardsFromUsd(pack->PriceInCents());
}

}  // namespace Engine
