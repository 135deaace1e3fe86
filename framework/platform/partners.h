// What the game tells other companies' services, and asks of them. None of them is on this machine: each answers at
// once that there is nothing.
#pragma once

#include <map>
#include <string>

#include "framework/core/base_service.h"

namespace Foundation {

// Milestones, for those who advertise the game.
class IMarketingAnalyticsService {
public:
    virtual ~IMarketingAnalyticsService() = default;
    virtual void SendEvent(const std::string& name, std::map<std::string, std::string> parameters = {}) = 0;
};

class MarketingAnalyticsService final : public BaseService<>, public IMarketingAnalyticsService {
public:
    void SendEvent(const std::string&, std::map<std::string, std::string>) override {}
};

// Which advertisement brought the player.
class AppsFlyerService final : public BaseService<> {
public:
    std::string AppsFlyerId() const { return {}; }
};

}  // namespace Foundation
