#include "tests/game/evening_trouble.h"

#include "game/round/room_feature.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/foreign_server.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// The player completes a set, but the push with the prize is delayed. Before it arrives, the player buys cards, and the
// answer contains a balance that already includes the prize. The game adds the prize again when the push arrives.
TEST(EveningTroubleTest, PrizeIsNotComparedIfABalanceOvertakesItsPush) {
    Game game([](Game& game) { game.server.quirks = ForeignServer{.pushDelay = 60}; });
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    game.WaitFor("WheelTab");
    EveningTrouble trouble(game, 1, [](const std::string&) {});
    practice::Grant(
        game.OnServer(), {{"collectibles/116101", 1}, {"collectibles/116102", 1}, {"collectibles/116103", 1}});
    EXPECT_FALSE(trouble.MayHaveMissed({"CollectionComplete"}));
    RoomPlayer(game, 1).Buy(1);
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(game.OnServer(), "coins"));
    EXPECT_TRUE(trouble.MayHaveMissed({"CollectionComplete"}));
}

}  // namespace
}  // namespace Engine
