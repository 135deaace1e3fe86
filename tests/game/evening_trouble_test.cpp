#include "tests/game/evening_trouble.h"

#include "game/round/room_feature.h"
#include "practice/wallet.h"
#include "tests/game/foreign_server.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// The balance that comes with the cards already includes the prize. The game can't know that, and adds the prize again
// when its push arrives.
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
