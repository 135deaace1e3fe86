/*
 * Gives each message type its event name on the socket, first from a table of exceptions and then
 * by a rule for the remaining types.
 */
#include "game/session/socket_events_mapper.h"

#include <string_view>
#include <utility>

#include "framework/core/socket_service.h"

namespace Engine::SocketEventsMapper {

namespace {

// Types for which the rule below would give the wrong name: it would turn "JoinRoomResponse" into
// "JoinRoom", not "join_room".
constexpr std::pair<std::string_view, const char*> NamedDifferently[] = {
    {"BingoResponse", "bingo"},
    {"DaubResponse", "daub"},
    {"JoinRoomResponse", "join_room"},
    {"LeaveRoomResponse", "leave_room"},
    {"PurchaseAutoDaubResponse", "purchase_auto_daub"},
    {"PurchaseCardsResponse", "purchase_cards"},
    {"ChatMsgResponse", "chat_msg"},
    {"UsePowerupDaubsResponse", "UsePowerupDaub"},
};

}  // namespace

void MapSocketEvents(ISocketService& socketService) {
    for (const auto& [type, eventName] : NamedDifferently) socketService.MapEvent(type, eventName);
    // The answer to "QuestFetch" is a QuestFetchResponse. A push has the name of its type.
    constexpr std::string_view Answer = "Response";
    // "QuestFetchResponse" has 18 characters; without the last 8, "QuestFetch" remains.
    for (const std::string& type : socketService.UnmappedEvents())
        socketService.MapEvent(type, type.ends_with(Answer) ? type.substr(0, type.size() - Answer.size()) : type);
}

}  // namespace Engine::SocketEventsMapper
