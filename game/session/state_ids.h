// The main states of the game, and the transitions between them.
#pragma once

#include "stage/core/enum.h"

namespace Engine {

enum class StateId { ServerConnection, InitializeConnection, Lobby, Room, EndGame, Saga, TreasureIsland };
BOOST_DESCRIBE_ENUM(StateId, ServerConnection, InitializeConnection, Lobby, Room, EndGame, Saga, TreasureIsland)

// GameClient::AddStates says which of these transitions each state allows, and where they lead.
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
