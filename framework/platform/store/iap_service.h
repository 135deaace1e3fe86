// The game's access to the app store, which takes real money.
#pragma once

#include <memory>

#include "framework/core/base_service.h"
#include "framework/platform/store/engine_purchasing.h"

namespace Foundation {

class IAPService final : public BaseService<IAPConfig> {
public:
    explicit IAPService(std::shared_ptr<IStoreModule> store = std::make_shared<MissingStoreModule>())
        : _store(std::move(store)) {}

    // Called for each purchase. Set by the code that sells products.
    IPurchaser::CallBack OnPurchaseSucceed, OnPurchaseFail, OnPurchaseRestored;
    ResultCallback OnPurchasingInitialized;

    // Returns the app store. Null if the service is disabled.
    IPurchaser* Provider() const { return _provider.get(); }

private:
    void Initialize() override;
    void OnDispose() override;

    const std::shared_ptr<IStoreModule> _store;
    std::shared_ptr<IPurchaser> _provider;
    stage::Subscription _purchasingInitialized;
};

}  // namespace Foundation
