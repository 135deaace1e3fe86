// From the sign-in into the lobby, and from there into a room.
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_feature.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

TEST(LobbyTest, LeadsIntoTheRoomInFront) {
    Game game;
    game.WaitFor("Guest");
    game.Press("Guest");
    game.WaitFor("World tour");
    game.Pass(1);
    game.TakePicture("lobby");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
    game.Press("Play");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->IsActiveRoom(); }, "the room");
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, 1);
}

}  // namespace
}  // namespace Engine
