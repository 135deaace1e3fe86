/*
 * Decides once, from a single address, which set of partners the game gets. The four are chosen
 * together, so practice partners are never mixed with missing ones.
 */
#include "framework/platform/partners/partners.h"

#include "framework/net/bootstrap_loader.h"
#include "framework/platform/partners/practice_attribution_sdk.h"
#include "framework/platform/partners/practice_facebook_sdk.h"
#include "framework/platform/partners/practice_firebase_sdk.h"
#include "framework/platform/partners/practice_store_module.h"

namespace Foundation {

Partners MakePartners() {
    const std::string address = BootstrapLoader::PracticePartners();
    if (address.empty())
        return {std::make_shared<MissingFacebookSdk>(), std::make_shared<MissingAttributionSdk>(),
            std::make_shared<MissingFirebaseSdk>(), std::make_shared<MissingStoreModule>()};
    // PracticeFacebookSdk gets no address, because it answers within the game and sends nothing to
    // the server.
    return {std::make_shared<PracticeFacebookSdk>(), std::make_shared<PracticeAttributionSdk>(address),
        std::make_shared<PracticeFirebaseSdk>(address), std::make_shared<PracticeStoreModule>(address)};
}

}  // namespace Foundation
