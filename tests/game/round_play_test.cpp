/*
 * Plays one round in room 1 with four cards and checks the order of the player's bingoes. The work
 * is done in the handler for new balls: it daubs whatever may be daubed on a card, then claims a
 * bingo if that card has none yet. Both handlers are subscribed before the room is joined, so no
 * ball or bingo is missed.
 */
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/room_feature.h"
#include "tests/game/game.h"

namespace Engine {

TEST(RoundPlayTest, WhoDaubsAndClaimsWinsOnEveryCard) {
    Game game;
    game.WaitFor("Guest");
    game.Press("Guest");
    game.WaitFor("Harbour Light");
    const auto room = Game::GetFeature<RoomFeature>();
    const auto bingo = Game::GetFeature<BingoFeature>();
    const auto daubs = Game::GetFeature<DaubFeature>();
    std::vector<int> ranks;
    const auto won = bingo->OnBingoAchieved.Subscribe([&](int, int rank) { ranks.push_back(rank); });
    const auto play = Game::GetFeature<BallsLineFeature>()->OnBallAppeared.Subscribe([&](const BallsLineData&) {
        for (const auto& [number, card] : Game::GetFeature<BoardFeature>()->Data()->Cards()) {
            for (const auto& [position, square] : card->ShuffledSquares())
                if (daubs->CanDaub(number, position)) daubs->DaubSquare(number, position, square->Number);
            if (!bingo->CheckBingo(number)) bingo->TryRequestBingo(number);
        }
    });

    room->JoinRoom(1);
    game.WaitUntil([&] { return room->IsActiveRoom(); }, "the room");
    room->PurchaseCards(4);
    game.WaitUntil([&] { return room->Data()->ServerRoomState == ServerRoomState::Game; }, "the round");
    game.Pass(230);
    // The ranks run from 1 to 4 without a gap, so nobody else may claim a bingo before the
    // player's fourth.
    EXPECT_EQ(ranks, (std::vector{1, 2, 3, 4}));
    EXPECT_EQ(room->Data()->BingoesLeft, 6);
}

}  // namespace Engine
