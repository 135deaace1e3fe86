// Reports the player's milestones to partners who advertise the game.
#pragma once

#include <map>
#include <string>

#include "framework/core/base_service.h"
#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Engine {

// The names of these values are data: they are sent as event names, and SendOnce also uses them as
// preference keys. Renaming one changes what the partners receive, and lets SendOnce send it again
// on a device that has only the old name stored.
enum class MarketingAnalyticsEvent {
    levelUp,
    after_finishing_collection,
    purchase,
    first_end_game_summery,
    niagara_falls_complete,
    first_car_skin_purchase,
    mount_rushmore_complete,
    access_to_2nd_room,
    access_to_play_in_a_different_game_feature,
    open_live_ops_content,
    access_to_3rd_continent,
    access_to_4th_continent,
    access_to_2nd_highest_stake_playing,
    finished_tutorial,
    registration
};
// C++ can't list the names of an enum by itself. A new value has to be added here as well to be
// described.
BOOST_DESCRIBE_ENUM(MarketingAnalyticsEvent, levelUp, after_finishing_collection, purchase, first_end_game_summery,
    niagara_falls_complete, first_car_skin_purchase, mount_rushmore_complete, access_to_2nd_room,
    access_to_play_in_a_different_game_feature, open_live_ops_content, access_to_3rd_continent, access_to_4th_continent,
    access_to_2nd_highest_stake_playing, finished_tutorial, registration)

class IMarketingAnalyticsProvider {
public:
    using Parameters = std::map<std::string, std::string>;

    virtual ~IMarketingAnalyticsProvider() = default;
    virtual void SendEvent(const std::string& name, Parameters parameters) = 0;
    // Turns the value into its name and forwards to the virtual overload, so an implementation
    // only has to override that one.
    void SendEvent(MarketingAnalyticsEvent event, Parameters parameters = {}) {
        SendEvent(stage::EnumName(event), std::move(parameters));
    }
};

class IMarketingAnalyticsService : public IMarketingAnalyticsProvider {
public:
    // Sends the event only the first time on this device.
    void SendOnce(MarketingAnalyticsEvent event);
};

// The using declaration keeps the overload that takes an enum value visible. Without it, the
// override below would hide it from callers of this class.
class MarketingAnalyticsService final : public BaseService<>, public IMarketingAnalyticsService {
public:
    using IMarketingAnalyticsProvider::SendEvent;
    void SendEvent(const std::string& name, Parameters parameters) override;

private:
    void SendToAppsFlyer(const std::string& name, Parameters parameters) const;
    void SendToFirebase(const std::string& name, const Parameters& parameters) const;
};

}  // namespace Engine
