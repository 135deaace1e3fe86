// Which game is played on which track of a saga, and when.
#include <set>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/collections.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataRoomRotationFetch.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// Builds two sets for a track: the rooms that share a collection with its leading room, and the
// rooms the server names as current on five days in a row. They must be equal, so no game may be
// missing or foreign.
TEST(SagasTest, FiveDaysBringAllGamesAtAnyHour) {
    constexpr double Hour = 3600;
    for (const auto& saga : Catalogue().sagas())
        for (int track = 0; track < saga.tracks_size(); ++track) {
            std::set<int> games;
            for (const auto& room : Catalogue().c_continent_room())
                if (room.collection_id() == CollectionOf(saga.tracks(track).leadingroomid())) games.insert(room.id());
            // With a single game, the comparison below would pass without any rotation.
            ASSERT_GT(games.size(), 1u);
            pellavo::RoomRotationFetchRequest request;
            // Tracks count from 1 here, so track 0 is asked for as "^1".
            request.set_roomrotation(saga.hri() + "^" + std::to_string(track + 1));
            for (int hour = 0; hour < 24; ++hour) {
                // The clock must start anew for each hour, as the last poll was days ahead.
                Server server{{.seed = 1}};
                Player& player = server.SignIn("", 0);
                std::set<int> played;
                for (int day = 0; day < 5; ++day) {
                    server.Poll((24 * day + hour) * Hour);
                    const auto now = Ask<pellavo::RoomRotationFetchResponse>(player, "RoomRotationFetch", request);
                    played.insert(now.currentcycle().roomid());
                }
                EXPECT_EQ(played, games) << request.roomrotation() << " at " << hour;
            }
        }
}

}  // namespace
}  // namespace practice
