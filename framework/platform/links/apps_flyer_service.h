// Which advertisement brought the player, the links that he followed to the game, and those that invite others.
#pragma once

#include <memory>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/platform/partners/attribution_sdk.h"

namespace Foundation {

class AppsFlyerService final : public BaseService<AppsFlyerConfig> {
public:
    explicit AppsFlyerService(std::shared_ptr<IAttributionSdk> sdk = std::make_shared<MissingAttributionSdk>())
        : _sdk(std::move(sdk)) {}

    stage::Event<const std::string&> OnLinkGenerated, OnLinkGeneratedFailure, OnStoreLinkGenerated;
    stage::Event<> OnDeepLinkListUpdated;

    IAttributionSdk& Sdk() const { return *_sdk; }
    // What the partner calls this install. Empty where there is none.
    std::string AppsFlyerId() const { return _sdk->GetAppsFlyerId(); }
    // All links of this run, the oldest first.
    const std::vector<DeepLinkEventsArgs>& DeepLinkEventsArgsList() const { return _deepLinkEventsArgsList; }

    // At once, or when the partner has answered. Without one, never.
    void GetAppsFlyerConversionData(ResultCallbackOf<stage::Json> callback);
    // Ends in one of the first two events.
    void GenerateInviteLink(const IAttributionSdk::Parameters& parameters);

private:
    void Initialize() override;
    void OnDispose() override;
    void OnConversionData(const Result<stage::Json>& data);
    void OnAppOpenAttribution(const std::string& text) const;
    void OnDeepLink(const DeepLinkEventsArgs& link);

    const std::shared_ptr<IAttributionSdk> _sdk;
    std::shared_ptr<const Result<stage::Json>> _conversionData;
    std::vector<ResultCallbackOf<stage::Json>> _waitingForConversionData;
    std::vector<DeepLinkEventsArgs> _deepLinkEventsArgsList;
};

}  // namespace Foundation
