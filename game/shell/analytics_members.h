// What analytics events say about the player and the device, besides their own fields.
#pragma once

#include <vector>

#include "framework/core/analytics_service.h"

namespace Foundation {
class ServiceResolver;
}

namespace Engine {

// assets/Analytics/events.json says which events contain which of these values.
std::vector<AnalyticsMember> AnalyticsMembers(const ServiceResolver& services);

}  // namespace Engine
