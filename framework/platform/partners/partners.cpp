#include "framework/platform/partners/partners.h"

#include "framework/core/config_resolver.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/platform/partners/practice_attribution_sdk.h"
#include "framework/platform/partners/practice_facebook_sdk.h"
#include "framework/platform/partners/practice_firebase_sdk.h"
#include "framework/platform/partners/practice_store_module.h"

namespace Foundation {

STAGE_REGISTER(PartnersConfig);

std::string PartnersConfig::Address() const {
    return _address.empty() ? _address : BootstrapLoader::RebaseToEvents(_address);
}

Partners MakePartners(ConfigResolver& configs) {
    const auto config = configs.GetConfig<PartnersConfig>();
    const std::string address = config && config->IsEnabled ? config->Address() : std::string();
    if (address.empty())
        return {std::make_shared<MissingFacebookSdk>(), std::make_shared<MissingAttributionSdk>(),
            std::make_shared<MissingFirebaseSdk>(), std::make_shared<MissingStoreModule>()};
    return {std::make_shared<PracticeFacebookSdk>(), std::make_shared<PracticeAttributionSdk>(address),
        std::make_shared<PracticeFirebaseSdk>(address), std::make_shared<PracticeStoreModule>(address)};
}

}  // namespace Foundation
