// What the framework reports to analytics.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/engine.h"
#include "stage/core/disposable.h"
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
                    state_popups_completed, low_memory_alert, client_restart, download_bundle, load_bundle, client_log,
                    signin_options, signin, ad_started, ad_ended)

enum class EventCategory { intent, completed, failed };
BOOST_DESCRIBE_ENUM(EventCategory, intent, completed, failed)

class IAnalyticsService {
public:
    virtual ~IAnalyticsService() = default;

    // Lets analytics read the object's described fields later. Held weakly, one for each class.
    virtual void RegisterInstance(const std::shared_ptr<stage::Disposable>& instance) = 0;
    virtual void Emit(EventName name, EventCategory category, std::map<std::string, std::string> properties = {}) = 0;
};

}  // namespace Foundation
