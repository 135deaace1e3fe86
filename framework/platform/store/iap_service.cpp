/*
 * Chooses the purchaser for the platform and passes its results on to the callbacks that the
 * selling code has set on this service. Web and Facebook builds get a purchaser that does nothing;
 * all others use the store given to the constructor.
 */
#include "framework/platform/store/iap_service.h"

#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"

namespace Foundation {

void IAPService::Initialize() {
    const PlatformAppType type = GetService<DeviceService>()->GetPlatformType();
    Debugger::Log("[service][iap] platformAppType == " + stage::EnumName(type));
    if (type == PlatformAppType::Webapp || type == PlatformAppType::Facebook)
        _provider = std::make_shared<WebPurchaser>();
    else _provider = std::make_shared<EnginePurchasingIAPProvider>(_store, GetTimerService(), GetConfig());

    _purchasingInitialized = _provider->OnPurchasingInitialized.Subscribe([this](const Result<>& result) {
        // Only the first result is passed on. The provider may raise another when a late attempt
        // to connect succeeds.
        _purchasingInitialized.End();
        if (OnPurchasingInitialized) OnPurchasingInitialized(result);
    });
    // The relay looks up the callback at each call, so it can be set or replaced after Initialize.
    const auto relay = [this](IPurchaser::CallBack IAPService::*callback) {
        return [this, callback](const PurchaseResult& result) {
            if (this->*callback) (this->*callback)(result);
        };
    };
    _provider->Init(relay(&IAPService::OnPurchaseSucceed), relay(&IAPService::OnPurchaseFail),
        relay(&IAPService::OnPurchaseRestored));
}

void IAPService::OnDispose() {
    _purchasingInitialized.End();
    if (_provider) _provider->Dispose();
    OnPurchaseSucceed = OnPurchaseFail = {};
}

}  // namespace Foundation
