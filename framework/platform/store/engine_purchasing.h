// Purchases through the app store. The store keeps each purchase open until the player has received the product.
#pragma once

#include <map>
#include <optional>

#include "framework/core/base_config.h"
#include "framework/core/timer_service.h"
#include "framework/platform/store/purchaser.h"

namespace Foundation {

class IAPConfig final : public BaseServiceConfig {
public:
    int EngineIAPInitializationTries() const { return _engineIAPInitializationTries; }
    // Seconds of real time.
    float EngineIAPInitializationTryDelay() const { return _engineIAPInitializationTryDelay; }

private:
    int _engineIAPInitializationTries = 5;
    float _engineIAPInitializationTryDelay = 5;

    STAGE_DESCRIBE(IAPConfig, (BaseServiceConfig), _engineIAPInitializationTries, _engineIAPInitializationTryDelay)
};

class EnginePurchasingIAPProvider final : public IPurchaser,
                                          public IStoreListener,
                                          public std::enable_shared_from_this<EnginePurchasingIAPProvider> {
public:
    EnginePurchasingIAPProvider(
        std::shared_ptr<IStoreModule> store, std::shared_ptr<ITimerService> timerService, const IAPConfig& config)
        : _store(std::move(store)), _timerService(std::move(timerService)), _config(config) {}

    void Init(CallBack onPurchaseSucceed, CallBack onPurchaseFail, CallBack onPurchaseRestored) override;
    void Dispose() override;

    // Connects to the app store. Raises OnPurchasingInitialized, and then reports open purchases from earlier sessions
    // as restored.
    void InitializePurchasing(std::vector<ProductInfo> catalog);
    bool IsPurchasingInitialized() const { return _isPurchasingInitialized; }
    // Starts a purchase. `payload` contains what a later session needs to finish the purchase.
    void BuyProduct(const std::string& productId, std::string payload);
    // Confirms that the player has received the product.
    void ConfirmPendingPurchase(const std::string& productId);

private:
    void OnInitializeFailed(InitializationFailureReason reason, const std::string& message) override;
    PurchaseProcessingResult ProcessPurchase(const StoreProduct& product) override;
    void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) override;
    void OnInitialized() override;

    const std::shared_ptr<IStoreModule> _store;
    const std::shared_ptr<ITimerService> _timerService;
    const IAPConfig _config;
    CallBack _onPurchaseSucceed, _onPurchaseFail, _onPurchaseRestored;
    std::vector<ProductInfo> _catalog;
    // The products that the player is buying at the moment. If an earlier purchase of the product is still open, the
    // value is its payload, in case the new purchase fails.
    std::map<std::string, std::optional<std::string>> _initiatedPurchaseProductIds;
    bool _isPurchasingInitialized = false;
    int _initTries = 0;
    TimerPtr _retryTimer;
};

}  // namespace Foundation
