// Those who take the player's money, one for each kind of build.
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
    // Nothing was recorded of some purchases that came from another day.
    PurchaseResult(StoreProduct product, std::string payload)
        : Product(std::move(product)), Payload(std::move(payload)) {}

    StoreProduct Product;
    std::string Payload;
    PurchaseFailureReason FailureReason = PurchaseFailureReason::Unknown;
    // The error code of a payment on a web page.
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

// Web builds take payments through the page around them, so nothing comes back through here.
class WebPurchaser final : public IPurchaser {
public:
    void Init(CallBack, CallBack, CallBack) override {}
};

}  // namespace Foundation
