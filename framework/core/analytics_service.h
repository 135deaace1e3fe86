// Analytics events: what the client reports to the server about its own work and the player's steps.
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

// A field that is added to events, such as the player's id. `Read` is called for each event that has this field. If it
// returns nullopt, the event is sent without the field.
struct AnalyticsMember {
    std::string Key;
    std::function<std::optional<AnalyticsValue>()> Read;
};

class IAnalyticsService {
public:
    virtual ~IAnalyticsService() = default;

    // Reports an event by its name. Use this for the game's own events, which aren't in EventName.
    // assets/Analytics/events.json lists all events.
    virtual void Emit(const std::string& name, EventCategory category, AnalyticsFields fields) = 0;
    void Emit(EventName name, EventCategory category, AnalyticsFields fields = {}) {
        Emit(stage::EnumName(name), category, std::move(fields));
    }
    virtual void AddMembers(const std::vector<AnalyticsMember>&) {}
    // Starts sending events, including those that were reported before this call.
    virtual void StartAnalytics() {}
};

}  // namespace Foundation
