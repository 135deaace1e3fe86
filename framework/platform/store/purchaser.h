// The interface for payments with real money. One implementation is for web builds, the other for all other builds.
#pragma once

#include <functional>
#include <string>

#include "framework/core/result.h"
#include "framework/platform/partners/store_module.h"
#include "stage/core/event.h"

namespace Foundation {

class PurchaseResult final : public Result<> {
public:
    PurchaseResult(
        StoreProduct product, PurchaseFailureReason failureReason, const std::string& message, int btError = 0);
    // `payload` was saved when the purchase was started. It is passed only for restored purchases, and is empty if it
    // was lost.
    PurchaseResult(StoreProduct product, std::string payload)
        : Product(std::move(product)), Payload(std::move(payload)) {}

    StoreProduct Product;
    std::string Payload;
    PurchaseFailureReason FailureReason = PurchaseFailureReason::Unknown;
    // The error code of a payment on a web page. Always 0, because such payments don't use this class.
    int BtError = 0;

    std::string ToString() const;
};

class IPurchaser {
public:
    using CallBack = std::function<void(const PurchaseResult& result)>;

    virtual ~IPurchaser() = default;

    stage::Event<const Result<>&> OnPurchasingInitialized;

    virtual void Init(CallBack onPurchaseSucceed, CallBack onPurchaseFail, CallBack onPurchaseRestored) = 0;
    virtual void Dispose() {}
};

// Does nothing: web builds take payments through the web page around them.
class WebPurchaser final : public IPurchaser {
public:
    void Init(CallBack, CallBack, CallBack) override {}
};

}  // namespace Foundation
