// The shop of the device's maker, which takes the player's money. It answers on the main thread.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

// One thing that the game sells there.
struct ProductInfo {
    std::string ProductKey;
    bool IsConsumable = true;
};

struct StoreProduct {
    std::string Id;
    // Both empty unless it has been paid for.
    std::string TransactionId, Receipt;
};

enum class InitializationFailureReason { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };
BOOST_DESCRIBE_ENUM(InitializationFailureReason, PurchasingUnavailable, NoProductsAvailable, AppNotKnown)

enum class PurchaseFailureReason {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown
};
BOOST_DESCRIBE_ENUM(PurchaseFailureReason, PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable,
    SignatureInvalid, UserCancelled, PaymentDeclined, DuplicateTransaction, Unknown)

// A pending purchase is delivered again at each start, and when the player buys it again, until it is confirmed.
enum class PurchaseProcessingResult { Complete, Pending };

class IStoreListener {
public:
    virtual ~IStoreListener() = default;

    virtual void OnInitializeFailed(InitializationFailureReason reason, const std::string& message) = 0;
    virtual PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) = 0;
    virtual void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) = 0;
    virtual void OnInitialized() = 0;
};

class IStoreModule {
public:
    virtual ~IStoreModule() = default;

    // Then delivers what was paid for earlier.
    virtual void Initialize(std::vector<ProductInfo> catalog, std::weak_ptr<IStoreListener> listener) = 0;
    virtual void InitiatePurchase(const std::string& productId) = 0;
    // The player has what he paid for.
    virtual void ConfirmPendingPurchase(const std::string& productId) = 0;
};

class MissingStoreModule final : public IStoreModule {
public:
    void Initialize(std::vector<ProductInfo>, std::weak_ptr<IStoreListener> listener) override {
        if (const auto told = listener.lock())
            told->OnInitializeFailed(InitializationFailureReason::PurchasingUnavailable, "there is no store");
    }
    void InitiatePurchase(const std::string&) override {}
    void ConfirmPendingPurchase(const std::string&) override {}
};

}  // namespace Foundation
