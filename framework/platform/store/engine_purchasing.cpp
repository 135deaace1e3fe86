#include "framework/platform/store/engine_purchasing.h"

#include "framework/logs/debugger.h"
#include "framework/platform/store/payload_storage.h"
#include "stage/core/stage.h"
#include "stage/system/format.h"

namespace Foundation {

STAGE_REGISTER(IAPConfig);

void EnginePurchasingIAPProvider::Init(
    CallBack onPurchaseSucceed, CallBack onPurchaseFail, CallBack onPurchaseRestored) {
    _onPurchaseSucceed = std::move(onPurchaseSucceed);
    _onPurchaseFail = std::move(onPurchaseFail);
    _onPurchaseRestored = std::move(onPurchaseRestored);
}

void EnginePurchasingIAPProvider::Dispose() {
    if (_retryTimer) _retryTimer->StopTimer();
    _catalog.clear();
    _isPurchasingInitialized = false;
    _onPurchaseSucceed = _onPurchaseFail = _onPurchaseRestored = {};
}

void EnginePurchasingIAPProvider::InitializePurchasing(std::vector<ProductInfo> catalog) {
    _catalog = std::move(catalog);
    _store->Initialize(_catalog, weak_from_this());
}

void EnginePurchasingIAPProvider::OnInitialized() {
    _isPurchasingInitialized = true;
    OnPurchasingInitialized.Raise({});
}

void EnginePurchasingIAPProvider::OnInitializeFailed(InitializationFailureReason reason, const std::string& message) {
    // Seconds between further attempts to connect, after the failure has been reported.
    constexpr double BetweenLateTries = 60;
    const int tries = _config.EngineIAPInitializationTries();
    _retryTimer =
        _timerService->StartTimer(_initTries < tries ? _config.EngineIAPInitializationTryDelay() : BetweenLateTries,
            stage::InAnyCase([weak = weak_from_this()] {
                if (const auto self = weak.lock()) self->InitializePurchasing(self->_catalog);
            }),
            TimeMode::RealTime);
    if (_initTries++ != tries) return;
    Debugger::LogError("Initialize Purchasing Failed!", stage::Format(" Reason:{0}, Message: {1}", reason, message));
    _isPurchasingInitialized = false;
    OnPurchasingInitialized.Raise(Result<>::Failure(stage::Format("Initialize Failed! Reason:{0}", reason)));
}

void EnginePurchasingIAPProvider::BuyProduct(const std::string& productId, std::string payload) {
    auto& payloads = stage::Get<PayloadStorage>();
    _initiatedPurchaseProductIds.insert_or_assign(productId, payloads.GetPayload(productId));
    payloads.SavePayload(productId, std::move(payload));
    _store->InitiatePurchase(productId);
}

// Accepts any product, even if it is no longer sold, because it has been paid for.
PurchaseProcessingResult EnginePurchasingIAPProvider::ProcessPurchase(const StoreProduct& product) {
    const bool isInitiated = _initiatedPurchaseProductIds.erase(product.Id) > 0;
    if (isInitiated && _onPurchaseSucceed) _onPurchaseSucceed({product, std::string()});
    if (!isInitiated && _onPurchaseRestored)
        _onPurchaseRestored({product, stage::Get<PayloadStorage>().GetPayload(product.Id).value_or("")});
    return PurchaseProcessingResult::Pending;
}

void EnginePurchasingIAPProvider::OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) {
    const auto initiated = _initiatedPurchaseProductIds.extract(product.Id);
    // An earlier purchase of this product may still be open. Restore its payload, which was replaced when the failed
    // purchase started. If the reason for the failure is unknown, keep the new payload: the player may have paid.
    if (reason != PurchaseFailureReason::Unknown && initiated && initiated.mapped())
        stage::Get<PayloadStorage>().SavePayload(product.Id, *initiated.mapped());
    if (_onPurchaseFail) _onPurchaseFail({product, reason, ""});
}

void EnginePurchasingIAPProvider::ConfirmPendingPurchase(const std::string& productId) {
    stage::Get<PayloadStorage>().DeletePayload(productId);
    _store->ConfirmPendingPurchase(productId);
}

}  // namespace Foundation
