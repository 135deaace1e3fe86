// Remembers the player's last room, where the lobby opens at the next start. Also has options for rooms that close
// soon, or that need a later version of the game.
#include "practice/features/lobby.h"

#include <limits>
#include <string>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

void RememberVisit(Player& player, int roomId) {
    for (const auto& room : Catalogue().c_continent_room()) {
        if (room.id() != roomId) continue;
        auto& last =
            *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->mutable_last_visited_room();
        last.set_continent_id(room.continent_id());
        last.set_continent_room_id(roomId);
    }
}

namespace {

const Option closingRoom{"--closing-room N", "closes room N at midnight in three days"};

// Close the room at midnight, not exactly three days from now. Otherwise, the catalogue would change all the time.
const CatalogueAddition closeRoom([](Server& server, pellavo::GameContent& content) {
    const auto midnight = std::chrono::floor<std::chrono::days>(server.UtcNow()) + std::chrono::days(3);
    for (auto& room : *content.mutable_rooms())
        if (closingRoom.Of(server) == std::to_string(room.id()))
            room.set_allplatformsclosesat(std::chrono::milliseconds(midnight.time_since_epoch()).count());
});

const Option newerRoom{"--newer-room N", "lets room N require a newer version of the game"};

const CatalogueAddition askForUpdate([](Server& server, pellavo::GameContent& content) {
    for (auto& room : *content.mutable_rooms())
        if (newerRoom.Of(server) == std::to_string(room.id()))
            room.mutable_minclientversions()->set_upgrade(std::to_string(std::numeric_limits<int>::max()));
});

}  // namespace

}  // namespace practice
