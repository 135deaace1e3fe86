// Checks the sagas' stories: each stop of a track has a set of collectibles, and each piece in the set has its own
// paragraph.
#include <set>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/collections.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataCollectibleInfo.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// Returns 0 if the catalogue has no such room.
int CollectionOfRoom(int roomId) {
    for (const auto& room : Catalogue().c_continent_room())
        if (room.id() == roomId) return room.collection_id();
    return 0;
}

// Reads each piece's text before and after the player gets it. The text must change, and the new
// one must not occur anywhere else in the sagas.
TEST(StoriesTest, EveryPieceHasItsOwnParagraph) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    const auto textOf = [&](int piece) {
        pellavo::CollectibleInfoRequest request;
        request.add_ids(piece);
        const auto answer = Ask<pellavo::CollectibleInfoResponse>(player, "CollectibleInfo", request);
        // Anything but a single entry counts as an empty text.
        return answer.info_size() == 1 ? answer.info(0).description() : "";
    };
    // Lives outside the loops, so repetitions between different tracks and sagas are noticed too.
    std::set<std::string> told;
    for (const auto& saga : Catalogue().sagas())
        for (const auto& track : saga.tracks()) {
            const auto sets = TiersOf(CollectionOfRoom(track.leadingroomid()));
            std::size_t stops = 0;
            for (const auto& story : track.stories())
                for (const auto& stop : story.levels()) {
                    ++stops;
                    ASSERT_TRUE(sets.contains(stop.rollinggroupid())) << stop.name();
                    for (const int piece : sets.at(stop.rollinggroupid())) {
                        // This must be read before the grant, because owning the piece is what
                        // reveals its paragraph.
                        const std::string before = textOf(piece);
                        Grant(player, {{"collectibles/" + std::to_string(piece), 1}});
                        EXPECT_NE(textOf(piece), before) << piece << " of " << stop.name() << " has no text";
                        // The insertion reports false if the text is already in the set.
                        EXPECT_TRUE(told.insert(textOf(piece)).second) << piece << " repeats: " << textOf(piece);
                    }
                }
            // As each stop's set exists, equal counts mean that no set is left without a stop,
            // provided that no two stops share one.
            EXPECT_EQ(stops, sets.size()) << track.asset().name();
        }
    // Without this, empty catalogue data would pass, since the loops would check nothing.
    EXPECT_GT(told.size(), 90u);
}

}  // namespace
}  // namespace practice
