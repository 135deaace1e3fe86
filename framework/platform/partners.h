// What the game tells other companies' services, and asks of them. None of them is on this machine: each answers at
// once that there is nothing.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "framework/core/analytics_service.h"
#include "framework/core/base_service.h"

namespace Foundation {

class AnalyticService final : public BaseService<>, public IAnalyticsService {
public:
    void RegisterInstance(const std::shared_ptr<stage::Disposable>&) override {}
    void Emit(EventName, EventCategory, std::map<std::string, std::string>) override {}

private:
    bool RegisterToAnalytics() const override { return false; }
};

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

// What stood in the link that opened the game.
class IDeepLinkService {
public:
    virtual ~IDeepLinkService() = default;
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;
};

class DeepLinkService final : public BaseService<>, public IDeepLinkService {
public:
    std::optional<std::string> TryGetValue(const std::string&) const override { return std::nullopt; }
};

class FirebaseCrashlyticsService final : public BaseService<> {
public:
    void SetCrashlyticsUserId(const std::string&) {}
};

}  // namespace Foundation
