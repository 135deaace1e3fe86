// Payments through the platform's app store. The store keeps each payment open until the server has delivered or
// refused.
#include <chrono>

#include "framework/core/engine_serializer.h"
#include "framework/logs/debugger.h"
#include "framework/platform/store/iap_service.h"
#include "framework/platform/store/payload_storage.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/shop_pack.h"
#include "game/payments/payments_service.h"
#include "game/payments/purchaser.h"
#include "game/session/generic_info_popup.h"
#include "game/session/login_feature.h"
#include "game/session/server_time_service.h"
#include "stage/core/stage.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

namespace {

// Returns the receipt that was saved with the purchase or, if the game was killed before saving it, the store's own.
std::string ReceiptOf(const Foundation::PurchaseResult& paid) {
    PurchaseIntent intent;
    const bool isRecorded = EngineSerializer::TryDecodeJson(paid.Payload, intent) && !intent.Receipt.empty();
    return isRecorded ? intent.Receipt : paid.Product.Receipt;
}

}  // namespace

bool PaymentsService::IsProductInfoRequired() const {
    const PurchaseProvider provider = GetPayProvider();
    return provider == PurchaseProvider::google || provider == PurchaseProvider::apple ||
           provider == PurchaseProvider::amazon;
}

EnginePurchasingIAPProvider* PaymentsService::Store() const {
    const auto store = GetService<IAPService>();
    return store && IsProductInfoRequired() ? dynamic_cast<EnginePurchasingIAPProvider*>(store->Provider()) : nullptr;
}

bool PaymentsService::IsInit() const { return !Store() || Store()->IsPurchasingInitialized(); }

void PaymentsService::Init(std::vector<ProductInfo> products) {
    if (!Store()) return;
    const auto store = GetService<IAPService>();
    using Paid = Foundation::PurchaseResult;
    store->OnPurchaseSucceed = WhileAlive([this](const Paid& paid) { OnPaidInStore(paid); });
    store->OnPurchaseFail = WhileAlive([this](const Paid& paid) { OnStoreFailed(paid); });
    store->OnPurchaseRestored = WhileAlive([this](const Paid& paid) { OnRestoredInStore(paid); });
    _products.clear();
    for (const ProductInfo& product : products) _products.push_back(product.ProductKey);
    Store()->InitializePurchasing(std::move(products));
}

bool PaymentsService::IsSoldInStore(const std::string& productId) const {
    return Store() && Store()->IsPurchasingInitialized() && std::ranges::find(_products, productId) != _products.end();
}

void PaymentsService::Pay(const PurchaserPtr& purchase) {
    const PurchaseProvider provider = GetPayProvider();
    if (provider == PurchaseProvider::unknown ||
        (IsProductInfoRequired() && !IsSoldInStore(purchase->Order().ProductId))) {
        purchase->Report().PrintError("There is no store or payment provider that sells this product");
        purchase->End(PurchaseEnding::NotPaid);
        return ShowFailure(
            "You can't pay right now", "The store isn't available. You haven't been charged. Please try again later.");
    }
    // Don't buy a product that another player on this device has paid for but not received: some stores would report
    // that payment instead of taking a new one.
    if (std::ranges::any_of(_restored, [&](const auto& paid) {
            return paid->Product.Id == purchase->Order().ProductId && IsPaidByAnotherPlayer(*paid);
        }))
        return CancelForOtherPayer(*purchase);
    const auto ask = [this, purchase, provider] {
        purchase->RequestIntent(
            [this, purchase, provider](const std::string& requestId) {
                if (provider == PurchaseProvider::bt) return PayOnPage(purchase, requestId);
                if (provider == PurchaseProvider::facebook) return PayOnCanvas(purchase, requestId);
                PayInStore(purchase);
            },
            [this, purchase](bool isNotAllowed) {
                purchase->End(PurchaseEnding::NotPaid);
                if (!isNotAllowed) return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
                const auto popup = GetControllerFactory()->Create<GenericInfoPopupController>();
                popup->Init(GetConfig().PurchaseNotAllowedPopupAssetName);
                GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
                OnNotForSale.Raise();
            });
    };
    // On the web, the server may deliver as soon as the player has paid, so hold back other trades before that. In an
    // app store, Validate does this after the payment.
    Store() ? ask() : purchase->TakeTurn(ask);
}

void PaymentsService::PayInStore(const PurchaserPtr& purchase) {
    // The store takes one payment at a time.
    if (_storePurchase) {
        purchase->End(PurchaseEnding::NotPaid);
        return ShowFailure("One at a time",
            "Another purchase was still under way. You haven't been charged for this one. Please try again.");
    }
    _storePurchase = purchase;
    constexpr double AnswerSeconds = 25;
    AwaitStore(AnswerSeconds);
    Store()->BuyProduct(purchase->Order().ProductId, stage::ToJsonText(purchase->Intent()));
}

// Stops waiting if the player comes back from the store without an answer. A payment in cash, or one that a parent has
// to approve, can take days.
void PaymentsService::AwaitStore(double seconds, bool isPlayerBack) {
    GetTimerService()->StartTimer(seconds, WhileAlive([this, isPlayerBack, asked = std::weak_ptr(_storePurchase)] {
        const PurchaserPtr purchase = asked.lock();
        if (!purchase || purchase != _storePurchase) return;
        // As long as the player does not touch the game, a password prompt of the store is probably still open. After
        // the first touch, give the store a few more seconds to answer.
        constexpr double SecondsAfterReturn = 5;
        if (!isPlayerBack)
            return stage::Get<stage::IdleAnimations>().ArePaused() ? AwaitStore(1)
                                                                   : AwaitStore(SecondsAfterReturn, true);
        purchase->End(PurchaseEnding::NotPaid);
        ShowFailure("No answer yet",
            "The store hasn't confirmed your payment yet. As soon as it does, you'll get what you paid for.");
    }));
}

void PaymentsService::OnPaidInStore(const Foundation::PurchaseResult& paid) {
    auto& records = stage::Get<PayloadStorage>();
    const std::string record = records.GetPayload(paid.Product.Id).value_or("");
    // If no purchase is waiting for this payment any more, treat it like a payment from an earlier session.
    if (!_storePurchase || _storePurchase->Order().ProductId != paid.Product.Id)
        return OnRestoredInStore({paid.Product, record});
    const auto purchase = std::exchange(_storePurchase, nullptr);
    PurchaseIntent intent;
    if (stage::FromJsonText(record, intent)) {
        intent.Receipt = paid.Product.Receipt;
        records.SavePayload(paid.Product.Id, stage::ToJsonText(intent));
    }
    purchase->Validate(paid.Product.Receipt, paid.Product.TransactionId);
}

void PaymentsService::OnStoreFailed(const Foundation::PurchaseResult& paid) {
    if (!_storePurchase || _storePurchase->Order().ProductId != paid.Product.Id) return;
    // DuplicateTransaction means that the player has already paid for this, but never received it. The store will
    // report that payment in a moment.
    if (paid.FailureReason == PurchaseFailureReason::DuplicateTransaction) return _storePurchase->AwaitDelivery();
    const bool isCancelled = paid.FailureReason == PurchaseFailureReason::UserCancelled;
    const auto purchase = std::exchange(_storePurchase, nullptr);
    purchase->Report().Add("report \n" + paid.ToString());
    if (isCancelled) Debugger::Log("[Service][Payment] IAP Purchase canceled");
    else purchase->Report().PrintError("IAP Purchase failed");
    purchase->End(PurchaseEnding::NotPaid);
    if (!isCancelled)
        ShowFailure("Payment failed",
            "The store couldn't take your payment. If you were charged after all, you'll get what you paid for.");
}

std::optional<PurchaseOrder> PaymentsService::FindOrder(const Foundation::PurchaseResult& paid) const {
    const auto content = GetFeature<GameContentFeature>();
    PurchaseIntent intent;
    const bool isRecorded = EngineSerializer::TryDecodeJson(paid.Payload, intent) && !intent.ShopPackId.empty();
    const GameContentShopPack* pack = isRecorded ? content->TryGetShopPackById(intent.ShopPackId) : nullptr;
    if (!isRecorded)
        for (const auto& [id, sold] : content->GetGameContentModel().ShopPacks)
            if (sold->GetPricePointForProvider(GetPayProvider()) == paid.Product.Id) pack = sold;
    if (!isRecorded && !pack) return {};
    return PurchaseOrder{.PackId = pack ? pack->Id() : intent.ShopPackId,
        .PackHri = pack ? pack->Hri() : std::string(),
        .BundleName = pack ? pack->BundleName() : std::string(),
        .Price = pack ? pack->Price() : std::string(),
        .ProductId = paid.Product.Id,
        .ShopId = intent.ShopId,
        .Signature = intent.Signature,
        .MessageId = intent.MessageId,
        .IsRealMoney = true};
}

bool PaymentsService::IsPaidByAnotherPlayer(const Foundation::PurchaseResult& paid) const {
    // How long a payment is kept for the player who has paid. After that, the current player gets the items, because
    // the payment would otherwise stay in the store for ever.
    constexpr std::chrono::days KeptForPayer{7};
    PurchaseIntent intent;
    return stage::FromJsonText(paid.Payload, intent) &&
           GetService<GuestLoginProvider>()->AccountOf(intent.UserId) != GetFeature<LoginFeature>()->UserId() &&
           GetService<ServerTimeService>()->TimeLeft(intent.BegunAt) > -KeptForPayer;
}

void PaymentsService::CancelForOtherPayer(Purchaser& purchase) {
    purchase.End(PurchaseEnding::NotPaid);
    ShowFailure("Payment failed",
        "You haven't been charged. Another player on this device paid for the same thing and has to get it first. "
        "Please try again once they've signed in.");
}

void PaymentsService::OnRestoredInStore(const Foundation::PurchaseResult& paid) {
    // The store reports an open payment again each time it is initialized: keep only the latest report.
    std::erase_if(_restored, [&](const auto& known) { return known->Product.Id == paid.Product.Id; });
    const bool isAsked = _storePurchase && _storePurchase->Order().ProductId == paid.Product.Id;
    const PurchaserPtr purchase = isAsked ? std::exchange(_storePurchase, nullptr) : nullptr;
    if (purchase && !IsPaidByAnotherPlayer(paid)) {
        if (auto order = FindOrder(paid)) purchase->ReplaceOrder(std::move(*order));
        return purchase->Validate(ReceiptOf(paid));
    }
    _restored.push_back(std::make_shared<const Foundation::PurchaseResult>(paid));
    if (purchase) return CancelForOtherPayer(*purchase);
    if (_failurePopupId && !IsPaidByAnotherPlayer(paid)) GetPopupService()->Close(std::exchange(_failurePopupId, 0));
    OnPurchaseRestored.Raise();
}

void PaymentsService::RestoreAll(const PurchaseCallback& onPurchase) {
    if (GetPayProvider() == PurchaseProvider::facebook) return ReportPayments();
    for (const auto& paid : std::exchange(_restored, {})) {
        if (IsPaidByAnotherPlayer(*paid)) {
            _restored.push_back(paid);
            continue;
        }
        auto order = FindOrder(*paid);
        if (!order) {
            // Leave the payment in the store: a newer catalogue may have the product.
            Debugger::LogError(
                "[Service][Payment] a payment stays in the store: the catalogue has no such product", paid->Product.Id);
            continue;
        }
        order->IsFromEarlierSession = true;
        const auto purchase = Begin(std::move(*order), GetPayProvider(), false, onPurchase);
        const std::string receipt = ReceiptOf(*paid);
        purchase->Report().Add(
            "restore ProductId " + paid->Product.Id + ", receipt of " + std::to_string(receipt.size()) + " characters");
        purchase->Validate(receipt);
    }
}

}  // namespace Engine
