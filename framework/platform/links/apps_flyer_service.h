// Knows which ad brought the player to the game, and which links the player has followed. Also creates invitation
// links.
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
    // Returns the attribution partner's id for this installation. Empty if there is no such partner.
    std::string AppsFlyerId() const { return _sdk->GetAppsFlyerId(); }
    // Returns the links that the attribution partner has reported, the oldest first.
    const std::vector<DeepLinkEventsArgs>& DeepLinkEventsArgsList() const { return _deepLinkEventsArgsList; }

    // Calls back with the attribution partner's data about how the player found the game, as soon as it has arrived.
    // May call back several times, for example first with a failure and then with the data. Never calls back if there
    // is no partner.
    void GetAppsFlyerConversionData(ResultCallbackOf<stage::Json> callback);
    // Requests an invitation link. Raises OnLinkGenerated or OnLinkGeneratedFailure.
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
