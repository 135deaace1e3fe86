#include "game/payments/payments_service.h"

#include "framework/core/socket_service.h"
#include "framework/platform/device_service.h"
#include "framework/platform/store/engine_purchasing.h"
#include "framework/platform/store/payload_storage.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/purchaser.h"
#include "game/session/bingo_analytics.h"
#include "game/session/generic_info_popup.h"
#include "game/session/marketing_analytics.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(PaymentConfig);

namespace {

// Returns the shop that sells the currency of this price. If the price has several currencies, gems come before coins,
// and coins before credits.
ShopType ShopThatSells(const pellavo::Items& price) {
    if (ItemsTypeFinder::ContainsType(price, ItemType::Gems)) return ShopType::Gems;
    if (ItemsTypeFinder::ContainsType(price, ItemType::Coins)) return ShopType::Coins;
    return ShopType::BingoCredits;
}

PurchaseOrder MakeOrder(const IShopPack& pack, PurchaseProvider provider, PurchasePlace place) {
    return {.PackId = pack.Id(),
        .PackHri = pack.Hri(),
        .BundleName = pack.BundleName(),
        .Price = pack.Price(),
        .ProductId = pack.GetPricePointForProvider(provider),
        .ShopId = std::move(place.ShopId),
        .Signature = std::move(place.Signature),
        .MessageId = std::move(place.MessageId),
        .IsRealMoney = pack.IsRealMoney(),
        .PricedIn = pack.IsRealMoney() ? ShopType::None : ShopThatSells(pack.PriceItems())};
}

// Copies the wildcards, album cards and random packages that were opened with the purchase: the server lists them
// separately.
void AddOpened(const pellavo::Items& all, pellavo::Items& received) {
    if (!all.has_container() || !received.has_container()) return;
    const auto& from = all.container();
    auto& to = *received.mutable_container();
    if (from.has_activatedwildcards()) *to.mutable_activatedwildcards() = from.activatedwildcards();
    if (from.has_unlockedglobalcollectibles())
        *to.mutable_unlockedglobalcollectibles() = from.unlockedglobalcollectibles();
    if (from.has_unlockedrandompackages()) *to.mutable_unlockedrandompackages() = from.unlockedrandompackages();
}

}  // namespace

void PaymentsService::Initialize() {
    Keep(GetSocketService()->Register<pellavo::ShopPurchaseConsume>([this](const auto& push) { OnDelivery(push); }));
}

void PaymentsService::OnDispose() {
    // Don't call back. The next start of the game finds out how these purchases ended.
    for (const auto& purchase : std::exchange(_purchases, {})) purchase->Dispose();
    _storePurchase.reset();
}

PurchaseProvider PaymentsService::GetPayProvider() const {
    switch (GetService<DeviceService>()->GetPlatformType()) {
        case PlatformAppType::Android: return PurchaseProvider::google;
        case PlatformAppType::Amazon: return PurchaseProvider::amazon;
        case PlatformAppType::iOS: return PurchaseProvider::apple;
        case PlatformAppType::Facebook: return PurchaseProvider::facebook;
        case PlatformAppType::Webapp: return PurchaseProvider::bt;
        case PlatformAppType::Unknown: break;
    }
    return PurchaseProvider::unknown;
}

bool PaymentsService::IsBuying() const {
    return std::ranges::any_of(
        _purchases, [](const auto& purchase) { return !purchase->Order().IsFromEarlierSession; });
}

void PaymentsService::Purchase(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place) {
    Buy(pack, std::move(onPurchase), std::move(place), false);
}

void PaymentsService::VoucherPurchase(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place) {
    Buy(pack, std::move(onPurchase), std::move(place), true);
}

void PaymentsService::Buy(const IShopPack& pack, PurchaseCallback onPurchase, PurchasePlace place, bool isVoucher) {
    const bool isPaidOutside = pack.IsRealMoney() && !isVoucher;
    const PurchaseProvider provider = isPaidOutside ? GetPayProvider() : PurchaseProvider::virtualCurrency;
    PurchaseOrder order = MakeOrder(pack, provider, std::move(place));
    order.IsVoucher = isVoucher;
    const auto purchase = Begin(std::move(order), provider, true, std::move(onPurchase));
    if (isPaidOutside) return Pay(purchase);
    if (!pack.IsRealMoney() && !GetService<InventoryBingoService>()->CanWithdraw(pack.PriceItems()))
        return purchase->End(PurchaseEnding::Refused, PurchaseResult(purchase->Order().PricedIn));
    purchase->Validate();
}

PaymentsService::PurchaserPtr PaymentsService::Begin(
    PurchaseOrder order, PurchaseProvider provider, bool isCovered, PurchaseCallback onPurchase) {
    std::shared_ptr<LoadingScreenController> cover;
    if (isCovered) {
        cover = GetService<LoadingScreenService>()->CreateLoadingScreen(false, GetConfig().Cover);
        // The payment page has a loading image of its own.
        cover->ShowLoadingImg = provider != PurchaseProvider::bt;
        cover->ShowLoadingScreen();
    }
    const auto onEnd = [this, self = shared_from_this(), cover, onPurchase = std::move(onPurchase)](
                           const Purchaser& purchase, PurchaseEnding ending, const PurchaseResult& result) {
        if (cover) cover->HideLoadingScreen({}, true);
        OnEnded(purchase, ending, result, onPurchase);
        OnPurchaseEnded.Raise();
    };
    return _purchases.emplace_back(
        std::make_shared<Purchaser>(GetServiceResolver(), std::move(order), provider, onEnd));
}

void PaymentsService::OnEnded(const Purchaser& purchase, PurchaseEnding ending, const PurchaseResult& result,
    const PurchaseCallback& onPurchase) {
    std::erase_if(_purchases, [&](const PurchaserPtr& other) { return other.get() == &purchase; });
    if (_storePurchase.get() == &purchase) _storePurchase.reset();
    const PurchaseOrder order = purchase.Order();
    // As long as the server hasn't decided, leave the payment in the store, so that the next start can try again.
    const bool isSettled = ending != PurchaseEnding::NotPaid && ending != PurchaseEnding::Unknown;
    if (isSettled && !order.ProductId.empty() && Store()) Store()->ConfirmPendingPurchase(order.ProductId);

    // After a delivery, delete the record of the payment. Otherwise the payment would be reported again, and the server
    // might refuse it.
    if (ending == PurchaseEnding::Delivered) stage::Get<PayloadStorage>().DeletePayload(purchase.Cri());

    // The server has delivered after the first request, but the delivery got lost. NoAnswer makes ReloadFeature restart
    // the game, which then loads what the player owns.
    if (ending == PurchaseEnding::HadBefore && purchase.IsAskedAgain())
        GetFeature<TradeFeature>()->OnAnswered.Raise(NoAnswer);

    // If the player paid in an earlier session, mark the letter's offer as bought. After any other purchase, the screen
    // that sold the offer does this.
    if (order.IsFromEarlierSession && result.Success()) GetFeature<InboxFeature>()->PurchaseSale(order.MessageId);
    if (onPurchase) onPurchase(result);
    if (ending == PurchaseEnding::Unknown) return RestartGame();
    if (result.Success()) return Complete(result, order.IsRealMoney && !order.IsVoucher ? order.Price : std::string());
    if (result.OutOfMoneyShop() != ShopType::None) return OnOutOfMoney.Raise(result.OutOfMoneyShop());
    if (ending != PurchaseEnding::Refused) return;
    const bool mayHavePaid = order.IsRealMoney && !order.IsVoucher;
    ShowFailure("Purchase not completed",
        mayHavePaid ? "We couldn't complete your purchase. If you paid, contact support, and we'll find your payment."
                    : "We couldn't complete your purchase. You haven't been charged.",
        mayHavePaid, order.IsFromEarlierSession);
}

void PaymentsService::Complete(const PurchaseResult& result, const std::string& price) {
    if (!price.empty())
        GetService<IMarketingAnalyticsService>()->SendEvent(MarketingAnalyticsEvent::purchase, {{"revenue", price}});
    OnPurchaseCompleted.Raise(result);
}

void PaymentsService::RestartGame() {
    // Don't use ShowSmartAlertMessage: without a connection it says "try again", and the player would pay twice.
    GetService<ISystemAlertsService>()->ShowAlertMessage(
        AlertInfo{"This is taking a while",
            "We don't know yet if your payment went through. Nothing is lost. The game will restart and check, after any "
            "round you're in.",
            "Ok", {}},
        WhileAlive([this](const Result<>&) { GetFeature<TradeFeature>()->OnAnswered.Raise(NoAnswer); }));
}

void PaymentsService::ShowFailure(
    const std::string& title, const std::string& message, bool hasOptionalButton, bool isFromBefore) {
    const auto popup = GetControllerFactory()->Create<GenericInfoPopupController>();
    popup->Init(GetConfig().PurchaseFailedPopupAssetName);
    popup->SetupFailedPopup(title, message, "Got it", hasOptionalButton);
    GetPopupService()->Show(
        popup, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.WaitsWhileBusy = isFromBefore, .Priority = -2});
    _failurePopupId = popup->Id();
}

// Deliveries

PaymentsService::PurchaserPtr PaymentsService::FindPurchase(const pellavo::ShopPurchaseConsume& push) const {
    // On the web, the ID of the delivery may differ from that of the purchase.
    const bool isKnownByPack = GetPayProvider() == PurchaseProvider::bt;
    const auto found = std::ranges::find_if(_purchases, [&](const PurchaserPtr& purchase) {
        return purchase->Cri() == push.cri() || (isKnownByPack && purchase->Order().PackId == push.shoppackid());
    });
    return found == _purchases.end() ? nullptr : *found;
}

void PaymentsService::OnDelivery(const Result<pellavo::ShopPurchaseConsume>& push) {
    const PurchaserPtr purchase = FindPurchase(push.Data());
    if (purchase)
        GetService<BingoAnalyticsService>()->Emit(EventName::transaction, EventCategory::completed,
            {{"shop_pack_id", push.Data().shoppackid()}, {"status", push.Success() ? "success" : "failed"},
                {"error_code", std::to_string(push.ErrorCode())},
                {"transaction_id", push.Data().consumetransactionid()},
                {"is_voucher_purchase", purchase->Order().IsVoucher ? "True" : "False"},
                {"messageId", purchase->Order().MessageId}});
    if (push.Failed() || push.Data().fulfilled()) {
        if (purchase) purchase->End(push.Failed() ? PurchaseEnding::Refused : PurchaseEnding::HadBefore);
        return;
    }
    const auto inventory = GetService<InventoryBingoService>();
    const auto delivery = std::make_shared<pellavo::ShopPurchaseConsume>(push.Data());
    if (delivery->has_removeditems()) inventory->Deposit(delivery->removeditems());
    if (delivery->has_items() && delivery->has_receiveditems())
        AddOpened(delivery->items(), *delivery->mutable_receiveditems());
    OnDelivered.Raise(*delivery);
    const PurchaseResult result(delivery, inventory->Grant(delivery->receiveditems()));
    if (purchase) purchase->End(PurchaseEnding::Delivered, result);
    else OnLateDelivery.Raise(result);
}

void PaymentsService::Consume(const PurchaseResult& result, const GameContentShopPack* pack) {
    // Only confirm the delivery to the store if it has a transaction ID. Otherwise the pack wasn't paid for in the
    // store, and the store may still hold a different payment for the same product.
    const std::string product = pack ? pack->GetPricePointForProvider(GetPayProvider()) : std::string();
    if (!result.Data().consumetransactionid().empty() && !product.empty() && Store())
        Store()->ConfirmPendingPurchase(product);
    Complete(result, pack && pack->IsRealMoney() ? pack->Price() : std::string());
}

}  // namespace Engine
