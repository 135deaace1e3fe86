#pragma once

#include <string>

#include "game/round/room_feature.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "tests/game/game.h"
#include "tests/game/sample_round.h"

namespace Engine {

// Buys cards with the button, as a player does. The button then shows the bought cards until the round begins.
inline void PressBuy(Game& game, const SampleRound& round, int cards, const SampleRound::Change& change = {}) {
    game.server.AnswerNext("purchase_cards", *round.Deal(cards, change));
    game.Press("Buy " + std::to_string(cards));
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::PreGame; },
        "the bought cards");
}

}  // namespace Engine
