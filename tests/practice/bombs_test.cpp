#include "practice/rooms/bombs.h"

#include <gtest/gtest.h>

#include "practice/player.h"
#include "practice/rooms/burst_points.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "protocol/cmdDataDaub.pb.h"
#include "protocol/cmdDataDaubBomb.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// The bomb is in the second column. The squares above and below it are covered, and so is the top of the first column.
TEST(BombsTest, HitTheirNeighboursAfterColumnsMove) {
    constexpr int Bomb = 7;
    const struct {
        const char* what;
        int room;
        std::vector<int> hit;
    } cases[] = {{"all stay", 1, {2, 6, 8, 12}}, {"the rest moves up", 11, {2, 9, 11}},
        {"the rest slides down", 12, {3, 9, 12}}};
    for (const auto& [what, room, hit] : cases) {
        SCOPED_TRACE(what);
        Server server({.seed = 1});
        Player& player = server.SignIn("", 0);
        Instance& table = server.Part<Rooms>().OpenTable(player, room);
        table.Deal(player, {DealCard(room, table.GetChance())});
        PlayedCard& card = table.FindPlayed(player)->cards[0];
        card.bonuses = {{Bomb, {"daubs", 1}}};
        for (const int covered : {1, 6, Bomb, 8}) card.daubed.insert(card.NumberAt(covered));
        pellavo::DaubBombRequest request;
        request.set_card(1);
        request.set_position(Bomb);
        const auto answer = Ask<pellavo::DaubBombResponse>(player, "DaubBomb", request);
        const auto& positions = answer.explosions(0).positions();
        EXPECT_EQ(std::vector<int>(positions.begin(), positions.end()), hit);
    }
}

// The client also daubs squares that a bomb has hit, even if their numbers have not been called yet. The server must
// accept that.
TEST(BombsTest, TriggerSparksBesideThem) {
    constexpr int Room = 9, Bomb = 7, Spark = 8;
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    Instance& table = server.Part<Rooms>().OpenTable(player, Room);
    table.Deal(player, {DealCard(Room, table.GetChance())});
    PlayedCard& card = table.FindPlayed(player)->cards[0];
    card.bonuses = {{Bomb, {"daubs", 1}}, {Spark, {"bonusSquares", 0}}};
    pellavo::DaubBombRequest bomb;
    bomb.set_card(1);
    bomb.set_position(Bomb);
    Ask<pellavo::DaubBombResponse>(player, "DaubBomb", bomb);
    pellavo::DaubRequest request;
    auto& hit = *request.add_cards();
    hit.set_card(1);
    hit.add_daubs(card.NumberAt(Spark));
    pellavo::DaubResponse answer;
    table.Daub(player, request, answer);
    EXPECT_EQ(answer.confirmeddaubs_size(), 1);
}

// The server has to find out what the bomb hits: the client does not know the bonuses that the server has added.
TEST(BombsTest, ExplodeWhenAPotDaubsThem) {
    Chance chance(1);
    Hand hand{.cards = {{.card = DealCard(PopcornPalace, chance)}}, .hasComplementaryBonuses = true};
    PlayedCard& card = hand.cards[0];
    SetUpPots(card);
    const int pot = card.charges.begin()->first, bomb = card.NeighboursOf(pot).front();
    card.bonuses = {{bomb, {"daubs", 1}}};
    for (int daub = 0; daub < 3; ++daub) SetOff(hand, 1, card.NeighboursOf(pot).back(), chance);
    ASSERT_TRUE(card.IsCovered(bomb));
    for (const int hit : card.NeighboursOf(bomb)) EXPECT_TRUE(card.IsCovered(hit)) << hit;
}

}  // namespace
}  // namespace practice
