// What the client reports of its own doings, and how.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

enum class EventName {
    app_start,
    app_activated,
    app_deactivated,
    socket_connect,
    disconnected,
    fb_sdk_init,
    fb_share,
    client_exception,
    state_transition,
    popup_loaded,
    popup_closed,
    btn_pressed,
    system_info,
    state_popups_completed,
    low_memory_alert,
    client_restart,
    download_bundle,
    load_bundle,
    client_log,
    signin_options,
    signin,
    ad_started,
    ad_ended
};
BOOST_DESCRIBE_ENUM(EventName, app_start, app_activated, app_deactivated, socket_connect, disconnected, fb_sdk_init,
    fb_share, client_exception, state_transition, popup_loaded, popup_closed, btn_pressed, system_info,
    state_popups_completed, low_memory_alert, client_restart, download_bundle, load_bundle, client_log, signin_options,
    signin, ad_started, ad_ended)

enum class EventCategory { intent, completed, failed };
BOOST_DESCRIBE_ENUM(EventCategory, intent, completed, failed)

using AnalyticsValue = std::variant<std::string, std::int64_t, bool>;
using AnalyticsFields = std::map<std::string, AnalyticsValue>;

// What events carry besides their own fields. It is read when an event is made, and may have nothing to say.
struct AnalyticsMember {
    std::string Key;
    std::function<std::optional<AnalyticsValue>()> Read;
};

class IAnalyticsService {
public:
    virtual ~IAnalyticsService() = default;

    // The game has events of its own, so they go by name. assets/Analytics/events.json lists them all.
    virtual void Emit(const std::string& name, EventCategory category, AnalyticsFields fields) = 0;
    void Emit(EventName name, EventCategory category, AnalyticsFields fields = {}) {
        Emit(stage::EnumName(name), category, std::move(fields));
    }
    virtual void AddMembers(const std::vector<AnalyticsMember>&) {}
    // Until now events only gather.
    virtual void StartAnalytics() {}
};

}  // namespace Foundation
