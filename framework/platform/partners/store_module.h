// The interface to the app store, which takes the player's money. It calls back on the main thread.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

// A product that the game sells in the app store.
struct ProductInfo {
    std::string ProductKey;
    bool IsConsumable = true;
};

struct StoreProduct {
    std::string Id;
    // The id of the payment, and its receipt. The receipt is empty if the purchase has failed.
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

// The app store delivers a pending purchase again at each start, and whenever the player buys the same product. It
// stops when the purchase is confirmed.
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

    // Connects to the app store, which then delivers all earlier purchases that haven't been confirmed.
    virtual void Initialize(std::vector<ProductInfo> catalog, std::weak_ptr<IStoreListener> listener) = 0;
    virtual void InitiatePurchase(const std::string& productId) = 0;
    // Confirms that the player has received the product.
    virtual void ConfirmPendingPurchase(const std::string& productId) = 0;
};

class MissingStoreModule final : public IStoreModule {
public:
    void Initialize(std::vector<ProductInfo>, std::weak_ptr<IStoreListener> listener) override {
        if (const auto told = listener.lock())
            told->OnInitializeFailed(
                InitializationFailureReason::PurchasingUnavailable, "there is no store on this machine");
    }
    void InitiatePurchase(const std::string&) override {}
    void ConfirmPendingPurchase(const std::string&) override {}
};

}  // namespace Foundation
