/*
 * Connects a buy button to the pack it sells. Injecting a pack stores it in the view and raises an
 * event, and the controller answers by redrawing the voucher icon, price, stamps and loyalty
 * points. Changes in the inventory, loyalty, stamp and shop features redraw only the part they
 * affect. A press hands the pack to the shop feature with a callback, which passes the result by
 * reference to the subscribers of OnPurchaseCompleted, so they can still change it.
 */
#include "game/shop/view/purchase_button.h"

#include <algorithm>

#include "framework/core/timer_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/payments/shop_model.h"
#include "game/shop/shop_feature.h"
#include "game/stamps/stamp_card_feature.h"
#include "protocol/cmdCashbackModifierGet.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/double_tap.h"

namespace Engine {

using enum PurchaseButtonShowOptions;

// Wraps the reference in a shared_ptr that has an address but no owner. It tests as non-null and
// never deletes the pack, but copies of it don't keep the pack alive either.
void PurchaseButtonView::InjectShopPack(
    const IShopPack& pack, std::shared_ptr<const Engine::PackModel> model, std::string messageId) {
    // Must be stored before the other overload runs: that one raises the event, and ShowLoyalty
    // then reads the model.
    _packModel = std::move(model);
    InjectShopPack(std::shared_ptr<const IShopPack>(std::shared_ptr<void>(), &pack), std::move(messageId));
}

void PurchaseButtonView::InjectShopPack(std::shared_ptr<const IShopPack> pack, std::string messageId) {
    _shopPack = std::move(pack);
    _messageId = std::move(messageId);
    // Raised last, since the handlers read the pack and the message id back from the view.
    OnShopPackInjected.Raise();
}

bool PurchaseButtonView::Shows(PurchaseButtonShowOptions option) const {
    return std::ranges::find(ShowOptions, option) != ShowOptions.end();
}

// Hides the whole container for zero points or if the option is off. Otherwise 250 points read
// "+250" with the default prefix. Without loyalty assets the icon stays as it is.
void PurchaseButtonView::SetLoyalty(int loyaltyLevel, int points) {
    if (!_loyaltyContainer) return;
    const bool isShown = points != 0 && Shows(ShowLSP);
    _loyaltyContainer->SetActive(isShown);
    if (!isShown) return;
    _loyaltyPointsText->SetText(_loyaltyPrefix + std::to_string(points));
    if (_loyaltyAssets) _loyaltyIcon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(_loyaltyAssets, loyaltyLevel));
}

// The two images are independent. A null sprite leaves the present image in place instead of
// clearing it.
void PurchaseButtonView::SetStampImage(
    std::shared_ptr<const stage::Sprite> full, std::shared_ptr<const stage::Sprite> single) {
    if (_stampFullImage && full) _stampFullImage->SetSprite(std::move(full));
    if (_stampImage && single) _stampImage->SetSprite(std::move(single));
}

void PurchaseButtonView::PutPriceOnDiscs() {
    constexpr float CurrencySize = 0.74f;
    if (!_disc) return;
    for (const auto& pair : VcPackageView->Pairs()) {
        // The clone goes inside the icon that it copies, centred and scaled to 74%, so the disc
        // shows around it. Clone first and set the disc afterwards: in the reverse order the clone
        // would be a second disc. For the same reason, the icons must still show their currencies
        // when this is called.
        stage::Image& place = *pair->Icon();
        stage::RectTransform& currency = *place.GetObject().Clone(&place.GetObject()).GetRect();
        currency.SetAnchoredPosition({0, 0});
        currency.SetLocalScale({CurrencySize, CurrencySize, 1});
        place.SetSprite(_disc);
    }
}

// Keeps the button up to date and starts the purchase. The view may outlive or lose this
// controller's purchase, so the purchase callback works with the view and not with the controller.
class PurchaseButtonController final : public BaseViewController<PurchaseButtonView> {
    void OnViewLoaded() override;

    void OnPackInjected();
    bool IsVoucherUsable() const;
    void ShowVoucherIcon();
    void ShowPrice();
    void ShowLoyalty();
    void ShowStamps();
    void HideStamps();
    void ShowCashback();

    void OnClick();

    // Exists while a purchase is under way, and until its parcel covers the button. Presses are ignored in the
    // meantime.
    std::weak_ptr<void> _purchase;
    // Seconds.
    double _lastPress = -1;
};
REGISTER_SCREEN(PurchaseButtonView, PurchaseButtonController);

void PurchaseButtonController::OnViewLoaded() {
    const auto view = View();
    Keep(view->Button->OnClick.Subscribe([this] { OnClick(); }));
    Keep(view->OnShopPackInjected.Subscribe([this] { OnPackInjected(); }));
    // The number of vouchers decides whether they can pay for the pack, so the icon is checked
    // again when it changes.
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::Voucher, [this](const IItemAmountFeature&) { ShowVoucherIcon(); }));
    // Update the loyalty points on the button when the player's loyalty status changes. If the pack has a model, do
    // nothing: the points in the model come from the server.
    Keep(GetFeature<LoyaltyFeature>()->OnChanged.Subscribe([this] {
        if (!View()->PackModel()) ShowLoyalty();
    }));
    const auto stamps = GetFeature<StampCardFeature>();
    Keep(stamps->OnStampFinished.Subscribe([this] { HideStamps(); }));
    Keep(stamps->OnEnable.Subscribe([this] { ShowStamps(); }));
    Keep(stamps->OnStampsCountUpdated.Subscribe([this](int) { ShowStamps(); }));
    // Show the cashback rate again when it has changed: every purchase may change it.
    Keep(GetFeature<ShopFeature>()->OnCashBackUpdated.Subscribe([this] { ShowCashback(); }));
    // A pack injected before the subscription above raised its event unheard, so draw once by
    // hand. The cashback rate doesn't depend on the pack and is drawn separately.
    OnPackInjected();
    ShowCashback();
}

void PurchaseButtonController::OnPackInjected() {
    // Runs before the check for a pack because it copes without one: the icon is then hidden.
    ShowVoucherIcon();
    // ShowStamps returns early without hiding anything, so the stamps of the former pack must be
    // cleared first.
    HideStamps();
    if (!View()->ShopPack()) return;
    ShowPrice();
    ShowStamps();
    ShowLoyalty();
}

bool PurchaseButtonController::IsVoucherUsable() const {
    const auto& pack = View()->ShopPack();
    return pack && GetFeature<ShopFeature>()->CanVouchersPay(*pack);
}

void PurchaseButtonController::ShowVoucherIcon() {
    SetShown(View()->VoucherIcon, View()->Shows(ShowVoucher) && IsVoucherUsable());
}

// Needs a pack: the pointer is dereferenced unchecked. Either the text or the currency view is
// visible, never both. With the default prefix, a price of "4.99" reads "$4.99".
void PurchaseButtonController::ShowPrice() {
    const auto view = View();
    const IShopPack& pack = *view->ShopPack();
    SetShown(view->PriceText, pack.IsRealMoney());
    SetShown(view->VcPackageView, !pack.IsRealMoney());
    if (pack.IsRealMoney()) return view->PriceText->SetText(view->PricePrefix + pack.Price());
    // The icons are ready only when the callback runs, so the discs wait for it. The view may be
    // gone by then.
    GetService<InventoryBingoService>()->Display(
        CurrenciesOf(pack.PriceItems()), *view->VcPackageView, [view](const Result<>&) {
            if (view) view->PutPriceOnDiscs();
        });
}

void PurchaseButtonController::ShowLoyalty() {
    const auto view = View();
    if (!view->ShopPack()) return;
    const auto loyalty = GetFeature<LoyaltyFeature>();
    // The points in the server's model win over those calculated from the pack. The level is the
    // player's current one in both cases.
    view->SetLoyalty(loyalty->CurrentStatusData().Level, view->PackModel()
                                                             ? view->PackModel()->SegmentedShopPackMetaData->lsp()
                                                             : loyalty->LspByShopPack(*view->ShopPack()));
}

// Only ever turns stamps on or switches between the two containers. If a condition fails, the
// containers stay as they were.
void PurchaseButtonController::ShowStamps() {
    const auto view = View();
    const auto card = GetFeature<StampCardFeature>();
    const IShopPack* const pack = view->ShopPack().get();
    if (!pack || !view->Shows(ShowPunchCard) || !card->IsEnabled() || card->IsPackFilteredByServer(pack)) return;
    const int stamps = card->CalculateStampCardsFromUsd(pack->PriceInCents());
    if (stamps < 1) return;
    view->SetStampImage(card->StampFullShopSprite(), card->StampShopSprite());
    // If the stamps fill the card, say so instead of showing their number.
    const bool isFull = stamps >= card->GetStampsLeft();
    // For example, 3 stamps with 5 left on the card show "3". With 2 left, 3 >= 2 fills the card,
    // and the other container appears instead.
    if (view->StampText) view->StampText->SetText(std::to_string(stamps));
    SetShown(view->StampContainer, !isFull);
    SetShown(view->StampFullContainer, isFull);
}

void PurchaseButtonController::HideStamps() {
    for (const auto& container : {View()->StampContainer, View()->StampFullContainer}) SetShown(container, false);
}

void PurchaseButtonController::ShowCashback() {
    const auto view = View();
    if (!view->CashbackContainer) return;
    const auto* const modifier = GetFeature<ShopFeature>()->CashbackModifier();
    // The option is qualified because the member function of the same name hides it here. A rate
    // without a label isn't shown, as the label is the text.
    const bool isShown = view->Shows(PurchaseButtonShowOptions::ShowCashback) && modifier && modifier->result() > 0 &&
                         !modifier->label().empty();
    view->CashbackContainer->SetActive(isShown);
    if (isShown && view->CashbackText) view->CashbackText->SetText(modifier->label());
}

void PurchaseButtonController::OnClick() {
    const auto view = View();
    // Refers to the view's own pointer. The callback below captures a copy, so injecting another
    // pack in the meantime doesn't change which pack the result names.
    const auto& pack = view->ShopPack();
    // The time is recorded for ignored presses too. Each press is therefore compared with the one
    // before it, and a run of quick taps counts as one press until there is a pause.
    const double now = stage::Get<stage::Clock>().RealTime();
    // A double tap buys only one pack, even if the first purchase is over before the second tap.
    const bool isDoubleTap = now - std::exchange(_lastPress, now) < stage::DoubleTap::MaxInterval;
    if (!pack || isDoubleTap || !_purchase.expired()) return;
    // Only the lifetime of this object matters, its value is never read. The callback holds a
    // copy, so the button unlocks by itself once the last copy is gone, after a failure as well.
    const auto purchase = std::make_shared<bool>();
    _purchase = purchase;
    PurchasePlace place{.MessageId = view->MessageId()};
    if (const auto& model = view->PackModel()) {
        place.ShopId = model->ShopId;
        place.Signature = model->SegmentedShopPackMetaData->signature();
    }
    // Don't capture `this`: the shop may replace its packs, and their buttons, before the purchase ends.
    const auto onPurchase = [view, pack, purchase, timers = GetTimerService(), inbox = GetFeature<InboxFeature>(),
                                letter = view->MessageId()](PurchaseResult& result) {
        // A purchase for real money ends with a parcel that covers the button. Ignore presses until it is there.
        constexpr double SecondsToParcel = 1;
        // The empty function just holds a copy of the purchase for one more second. Failed
        // purchases and those for the game's own currencies don't get this delay.
        if (result.Success() && pack->IsRealMoney())
            timers->StartTimer(SecondsToParcel, stage::InAnyCase([purchase] {}), TimeMode::RealTime);
        // Set before the event is raised, so that subscribers find the pack in the result.
        result.Pack = pack;
        if (view) view->OnPurchaseCompleted.Raise(result);
        // Mark the offer as bought, even if the player has closed it while paying.
        else if (result.Success() && !letter.empty()) inbox->PurchaseSale(letter);
    };
    GetFeature<ShopFeature>()->Buy(*pack, view, onPurchase, std::move(place));
}

}  // namespace Engine

namespace stage {
STAGE_COMPILE(Engine::PurchaseButtonView);
}
