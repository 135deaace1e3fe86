// The main states of the game, and the transitions between them.
#pragma once

#include "stage/core/enum.h"

namespace Engine {

enum class StateId { ServerConnection, InitializeConnection, Lobby, Room, EndGame, Saga, TreasureIsland };
BOOST_DESCRIBE_ENUM(StateId, ServerConnection, InitializeConnection, Lobby, Room, EndGame, Saga, TreasureIsland)

// Each state defines which of these transitions it allows, and which state each of them ends in.
enum class StateTransitionId {
    ToInitializeConnection,
    ToLobby,
    ToCardsPurchasing,
    ToEndGame,
    ToSaga,
    ToTreasureIsland
};
BOOST_DESCRIBE_ENUM(
    StateTransitionId, ToInitializeConnection, ToLobby, ToCardsPurchasing, ToEndGame, ToSaga, ToTreasureIsland)

}  // namespace Engine
