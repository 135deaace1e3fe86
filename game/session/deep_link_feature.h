// Tells the server which campaign or advertisement led the player to the game.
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
    // Tells the server which campaign or link led the player to the game. Call this once in each run. If the data is
    // not known yet, it is sent as soon as it arrives.
    void RegisterOrigin();

    // Returns nullopt unless the web page's address names a campaign.
    std::optional<pellavo::UtmCampaignRequest> GetWebUtmCampaign() const;
    void RegisterUtmCampaign(const pellavo::UtmCampaignRequest& utmCampaignRequest);
    void RegisterAppsFlyerConversionData(const stage::Json& conversionData);
};

}  // namespace Engine
