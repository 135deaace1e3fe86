/*
 * Shows what a purchase has brought and puts it into the player's inventory. OnViewLoaded fills
 * the popup from Data(), where the reward, the extra items, the image and the callback may each be
 * missing. TryClaim plays the collecting of the reward and then closes the popup. The deposits and
 * the call to `OnClaimed` are left to Finish.
 */
#include "game/shop/view/parcel_popup.h"

#include "framework/platform/device_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/random_packages.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "game/stamps/stamp_card_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

// A template may leave out `_icon`, `_bonusBadge` and `_loyaltyAssets`, which are checked before
// use. The button and the objects for loyalty and stamps are used unchecked, so each template
// needs them.
class ShopPurchaseConfirmPopupView final : public BasePopupView<Parcel> {
public:
    stage::Ref<PackageView> Package;
    stage::Ref<ExtendedButton> _claimBtn;
    // The image of what was bought. A parcel if there is none.
    stage::Ref<stage::Image> _icon;
    // Only shown on the web, where the player gets a little more for the same money.
    stage::Ref<stage::Object> _bonusBadge;
    // The section with loyalty points and stamps. Hidden if there are none.
    stage::Ref<stage::Object> _extras;
    stage::Ref<stage::Object> _stampCardObject;
    stage::Ref<stage::Text> _stampCardTitle, _stampCardText, _stampCardFull;
    stage::Ref<stage::Image> _stampCardImage;
    stage::Ref<stage::Object> _loyaltyObject;
    stage::Ref<stage::Text> _loyaltyText;
    stage::Ref<stage::Image> _loyaltyImage;
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyAssets;

    STAGE_DESCRIBE(ShopPurchaseConfirmPopupView, (BasePopupView<Parcel>), Package, _claimBtn, _icon, _bonusBadge,
        _extras, _stampCardObject, _stampCardTitle, _stampCardText, _stampCardFull, _stampCardImage, _loyaltyObject,
        _loyaltyText, _loyaltyImage, _loyaltyAssets)
};
REGISTER_SCREEN(ShopPurchaseConfirmPopupView, ShopPurchaseConsumePopupController);

void ShopPurchaseConsumePopupController::OnViewLoaded() {
    const auto view = View();
    Keep(view->_claimBtn->OnClick.Subscribe([this] { TryClaim(); }));
    // Without an image of its own, the purchase keeps the picture from the template.
    if (Data()->CenterImage && view->_icon) view->_icon->SetSprite(Data()->CenterImage);
    if (view->_bonusBadge)
        view->_bonusBadge->SetActive(GetService<DeviceService>()->GetPlatformType() == PlatformAppType::Webapp);
    if (Data()->Reward) {
        const auto packages = std::dynamic_pointer_cast<UnlockedRandomPackageFeature>(
            GetService<InventoryBingoService>()->GetItemFeature(ItemType::UnlockedRandomPackage));
        // A copy, so that merging the extra items for display doesn't change the reward itself.
        // The two are still deposited separately in Finish.
        pellavo::Items all = Data()->Reward->Items();
        if (Data()->Extra) all.MergeFrom(Data()->Extra->Items());
        Data()->Reward->ShowIn(
            *view->Package, ItemsAggregator::Aggregate(packages->AggregateUnlockedRandomPackagesItems(all)));
    }
    // Runs without a reward, too: points and stamps are counted apart from the items.
    ShowExtras();
}

void ShopPurchaseConsumePopupController::ShowExtras() {
    const auto view = View();
    const auto stamps = GetFeature<StampCardFeature>();
    SetShown(view->_extras, Data()->Lsp > 0 || Data()->Stamps > 0);
    view->_loyaltyObject->SetActive(Data()->Lsp > 0);
    if (Data()->Lsp > 0) {
        view->_loyaltyText->SetText("+" + std::to_string(Data()->Lsp));
        // Without the assets, the template's own picture stays beside the points.
        if (view->_loyaltyAssets)
            view->_loyaltyImage->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(
                view->_loyaltyAssets, GetFeature<LoyaltyFeature>()->CurrentStatusData().Level));
    }
    view->_stampCardObject->SetActive(Data()->Stamps > 0);
    // The card's object is already hidden here, so its texts and picture can stay as they are.
    if (Data()->Stamps < 1) return;
    // If the stamps fill the card, say so instead of showing their number.
    const bool isFull = Data()->Stamps >= stamps->GetStampsLeft();
    const auto sprite = isFull ? stamps->StampFullShopSprite() : stamps->StampShopSprite();
    if (sprite) view->_stampCardImage->SetSprite(sprite);
    view->_stampCardText->SetText("+" + std::to_string(Data()->Stamps));
    // The title and the number make way for the "full" text together. With 3 stamps left on the
    // card, a purchase with 2 shows "+2", while one with 3 or 5 shows only that the card is full.
    SetShown(view->_stampCardTitle, !isFull);
    SetShown(view->_stampCardText, !isFull);
    SetShown(view->_stampCardFull, isFull);
}

void ShopPurchaseConsumePopupController::TryClaim() {
    // `std::exchange` returns the old value: false for the first call, which goes on, and true for
    // later ones, which end here.
    if (std::exchange(_isClaiming, true)) return;
    constexpr float SecondsToLand = 2.5f;
    GetSoundService()->LoadAndPlaySound("sfx_claimGoods");
    // This sound gets a fixed time and isn't tied to the callback of Collect, so if collecting
    // takes longer or shorter, the number has to change with it.
    GetSoundService()->LoadAndPlaySound("sfx_Popup_Out", SecondsToLand);
    View()->_claimBtn->SetEnabled(false);
    // With nothing to collect, no callback would come to close the popup.
    if (!Data()->Reward) return View()->Close();
    Data()->Reward->Collect(*this, [this] { View()->Close(); });
}

// Deposits first, so that `OnClaimed` runs after both deposits have been called. The callback is
// taken out of the data before the call, so a second Finish can't call it again.
void ShopPurchaseConsumePopupController::Finish() {
    if (Data()->Reward) Data()->Reward->Deposit();
    if (Data()->Extra) Data()->Extra->Deposit();
    if (const auto onClaimed = std::exchange(Data()->OnClaimed, {})) onClaimed();
}

}  // namespace Engine
