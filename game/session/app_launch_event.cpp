/*
 * Builds a single analytics event as JSON and posts it directly with a web request, without going
 * through the analytics service. The config supplies the switch and the address, the device and
 * Facebook services supply the identity fields, and the caller receives the request that is
 * already under way.
 */
#include "game/session/app_launch_event.h"

#include "framework/core/config_resolver.h"
#include "framework/core/service_resolver.h"
#include "framework/core/time_utils.h"
#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/net/web_request.h"

namespace Engine {

STAGE_REGISTER(AnalyticAppLaunchEventConfig);

std::string AnalyticAppLaunchEventConfig::ServerUrl() const { return BootstrapLoader::RebaseToEvents(_serverUrl); }

std::unique_ptr<stage::WebRequest> SendAppLaunched(const ServiceResolver& services, ConfigResolver& configs) {
    const auto config = configs.GetConfig<AnalyticAppLaunchEventConfig>();
    // The config may be absent, so it is tested before its members are read. Nothing is gathered
    // or logged for an event that won't be sent.
    if (!config || config->IsDisabled() || config->ServerUrl().empty()) return nullptr;
    const auto device = services.Require<DeviceService>();
    const std::string platform = stage::EnumName(device->GetPlatformType());
    const stage::Json event{{"event_name", "appLaunched"}, {"event_category", "complete"},
        {"local_player_id", DeviceService::GetLocalPlayerID(platform)}, {"platform_type", platform},
        {"app_seed", device->AppSeed}, {"fbuid", services.Require<FacebookService>()->Fbuid()},
        {"timestamp", std::to_string(TimeUtils::GenerateRelativeTimestamp())}};
    // The event becomes text first and is then placed in the outer object, so the body carries it
    // as a string that contains JSON, not as a nested object.
    const std::string body = stage::JsonText({{"events", {stage::JsonText(event)}}});
    Debugger::Log("[Service][AppLaunchAnalytics] json, " + body);
    auto request = std::make_unique<stage::WebRequest>(config->ServerUrl(), "POST");
    request->SetBody(body, "application/json");
    request->Send();
    return request;
}

}  // namespace Engine
