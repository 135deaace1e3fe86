/*
 * Sells a fresh start of an album and then shows the credits that the player gets for doubles.
 * OnViewLoaded works out the credits while the doubles still exist. When the purchase button
 * reports success, OnPurchased lets TakeCredits pick the reward, opens the confirmation popup with
 * it and closes the first popup. The confirmation shows the reward, or just a short message if it
 * is empty, and collects it when the button is pressed.
 */
#include "game/album/replay_popups.h"

#include "framework/texts/currency_utils.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/rows/package_view.h"
#include "game/shop/view/purchase_button.h"
#include "protocol/bundles/items.h"

namespace Engine {

class ReplayAlbumView final : public BasePopupView<GlobalCollectionAlbumModel> {
public:
    stage::Ref<PurchaseButtonView> _purchaseButton;
    stage::Ref<stage::Text> _topText, _duplicateStarsText, _rewardText;
    TextFormatter _topTextFormatter;

    STAGE_DESCRIBE(ReplayAlbumView, (BasePopupView<GlobalCollectionAlbumModel>), _purchaseButton, _topText,
        _duplicateStarsText, _rewardText, _topTextFormatter)
};
REGISTER_SCREEN(ReplayAlbumView, ReplayAlbumController);

void ReplayAlbumController::OnViewLoaded() {
    const auto view = View();
    // Without an album or its pack, the texts stay as they are and nothing listens for a purchase.
    if (!Data() || !Data()->ShopPack) return;
    const std::int64_t stars = Data()->DuplicateStars();
    // For example, 40 duplicate stars with a StarModifier of 5 promise 200 credits. Without
    // doubles this is 0, which TakeCredits treats as nothing promised.
    _credits = stars * Data()->StarModifier;
    view->_topText->SetText(view->_topTextFormatter.GetFormattedString({Data()->Name}));
    view->_duplicateStarsText->SetText(CurrencyUtils::InFull(stars));
    view->_rewardText->SetText(CurrencyUtils::InFull(_credits));
    view->_purchaseButton->InjectShopPack(*Data()->ShopPack);
    Keep(view->_purchaseButton->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) { OnPurchased(result); }));
}

void ReplayAlbumController::OnPurchased(PurchaseResult& result) {
    // After a failed purchase the popup stays open and subscribed, so the player can try again.
    if (result.Failed()) return;
    GetPopupService()->Show(GetControllerFactory()->Create<ReplayGCConfirmationController>(TakeCredits(result)),
        PopupDisplayMode::OnTopShowPrevious);
    View()->Close();
}

// Returns the reward for the confirmation popup, usually all that the player has bought. If the server hasn't listed
// the promised credits, returns only these credits, and the parcel popup shows the rest.
std::shared_ptr<PendingReward> ReplayAlbumController::TakeCredits(PurchaseResult& result) const {
    const pellavo::Items& named = result.Reward()->Items();
    // In both cases the reward is complete as it is. Adding the credits here as well would list
    // them twice.
    if (_credits == 0 || ItemsTypeFinder::ContainsType(named, ItemType::BingoCredits)) return result.TakeReward();
    // An empty reward is taken out and dropped. One with items stays in `result`, which leaves
    // them for the parcel popup.
    if (!pellavo::Any(named)) result.TakeReward();
    pellavo::Items promised;
    AddEntry(promised, ItemType::BingoCredits, _credits);
    return GetService<InventoryBingoService>()->Grant(promised);
}

class ReplayGCConfirmationView final : public BasePopupView<PendingReward> {
public:
    stage::Ref<PackageView> _packageView;
    stage::Ref<stage::Text> _words;
    stage::Ref<ExtendedButton> _awesomeButton;

    STAGE_DESCRIBE(ReplayGCConfirmationView, (BasePopupView<PendingReward>), _packageView, _words, _awesomeButton)
};
REGISTER_SCREEN(ReplayGCConfirmationView, ReplayGCConfirmationController);

void ReplayGCConfirmationController::OnViewLoaded() {
    if (!Data()) return;
    // Don't mention credits if the player had no doubles.
    if (!pellavo::Any(Data()->Items())) {
        View()->_words->SetText("Every page is empty again. Have fun!");
        View()->_packageView->GetObject().Hide();
    }
    Data()->ShowIn(*View()->_packageView);
    // The button doesn't close the popup itself. Collect gets that step as a callback, so the
    // popup stays until Collect runs it.
    Keep(View()->_awesomeButton->OnClick.Subscribe([this] { Data()->Collect(*this, [this] { View()->Close(); }); }));
}

}  // namespace Engine
