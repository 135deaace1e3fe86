// What the game's events say about the player and his device, besides what happened.
#pragma once

#include <vector>

#include "framework/core/analytics_service.h"

namespace Foundation {
class ServiceResolver;
}

namespace Engine {

// assets/Analytics/events.json tells which event carries which.
std::vector<AnalyticsMember> AnalyticsMembers(const ServiceResolver& services);

}  // namespace Engine
