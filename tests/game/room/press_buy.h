#pragma once

#include <string>

#include "game/round/room_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "tests/game/game.h"
#include "tests/game/sample_round.h"

namespace Engine {

// Buys cards by pressing the button, which SampleRound::Buy skips. The button then stays on the screen until the round
// begins, and shows what was bought.
inline void PressBuy(Game& game, const SampleRound& round, int cards, const SampleRound::Change& change = {}) {
    game.server.AnswerNext("purchase_cards", *round.Deal(cards, change));
    game.Press("Buy " + std::to_string(cards));
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PreGame; },
        "the bought cards");
}

}  // namespace Engine
