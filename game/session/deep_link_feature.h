// Tells the server where the player came from: which campaign, or which advertisement.
#pragma once

#include <optional>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class UtmCampaignRequest;
}

namespace Engine {

class DeepLinkFeature final : public BaseFeature {
public:
    // Once in a run. What is not known yet follows when it is.
    void RegisterOrigin();

    // Nothing unless the page's address names a campaign.
    std::optional<pellavo::UtmCampaignRequest> GetWebUtmCampaign() const;
    void RegisterUtmCampaign(const pellavo::UtmCampaignRequest& utmCampaignRequest);
    void RegisterAppsFlyerConversionData(const stage::Json& conversionData);
};

}  // namespace Engine
