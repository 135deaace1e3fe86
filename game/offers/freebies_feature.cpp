/*
 * Asks the deep link service for the value found under "click_event" and then "pk", and passes the
 * key it reports to EngagementKeyFeature for activation.
 */
#include "game/offers/freebies_feature.h"

#include "framework/logs/debugger.h"
#include "framework/platform/links/deep_link_service.h"
#include "game/friends/engagement_key_feature.h"

namespace Engine {

void FreebiesFeature::GetDeepLinkValueAsync() {
    GetService<IDeepLinkService>()->GetValueByKeyHierarchyAsync(WhileAlive([this](const std::string& key) {
        Debugger::Log("[Feature][Freebies] OnValueGot");
        GetFeature<EngagementKeyFeature>()->Activate(key);
    }),
        {"click_event"}, "pk");
}

}  // namespace Engine
