// The game's analytics events, besides those that the framework reports by itself.
//
// Each event has a line in assets/Analytics/events.json. The line lists the keys that are added to the event's own
// fields, and game/shell/analytics_members.cpp provides their values. Events are only sent in the environment
// "development", to the practice server. Tests find them in server.Part<practice::Reports>().
#pragma once

#include "framework/core/analytics_service.h"
#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

enum class EventName {
    client_content,
    login_info,
    lobby_shown,
    get_shops,
    join_room,
    purchase_cards,
    game_start,
    game_end,
    game_end_summary,
    transaction,
    mailbox_seen,
    mailbox_intro,
    utm_data,
    auto_daub,
    leave_room,
    settings_change,
    street_ride,
    tutorial_start,
    tutorial_skip,
    tutorial_end,
    shop_opened,
    purchase_intent,
    appsflyer_conversion_data,
    kin_add,
    abs_initialization,
    found_inviter,
};
BOOST_DESCRIBE_ENUM(EventName, client_content, login_info, lobby_shown, get_shops, join_room, purchase_cards,
    game_start, game_end, game_end_summary, transaction, mailbox_seen, mailbox_intro, utm_data, auto_daub, leave_room,
    settings_change, street_ride, tutorial_start, tutorial_skip, tutorial_end, shop_opened, purchase_intent,
    appsflyer_conversion_data, kin_add, abs_initialization, found_inviter)

class BingoAnalyticsService final : public BaseService<> {
public:
    using Fields = AnalyticsFields;

    void Emit(EventName name, EventCategory category, Fields fields = {});

    // Tracks an operation that may fail: reports its start now, and its result before `done` is called.
    //
    //     socket->Emit<JoinRoomResponse>(request, analytics->Track(EventName::join_room, std::move(done)));
    ResultCallback Track(EventName name, ResultCallback done, Fields fields = {}) {
        Emit(name, EventCategory::intent, fields);
        return [this, name, done = std::move(done), fields = std::move(fields)](const Result<>& result) {
            Emit(name, result.Success() ? EventCategory::completed : EventCategory::failed, fields);
            if (done) done(result);
        };
    }
};

}  // namespace Engine
