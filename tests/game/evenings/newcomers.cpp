// The player reads what the guides explain. Now and then, the server announces a restart.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void ReadOn(Evening& evening) {
    if (evening.game.Shows("GoOn")) evening.Press("GoOn");
}

const Activities activities{
    {"reads a guide", 20, StateId::Lobby, ReadOn},
    {"reads a guide in the room", 20, StateId::Room, ReadOn},
    {"hears that the server will restart", 0.1, StateId::Lobby,
        [](Evening& evening) { evening.game.server.AnnounceRestart(); }},
    {"hears in a room that the server will restart", 0.1, StateId::Room,
        [](Evening& evening) { evening.game.server.AnnounceRestart(); }},
    {"hears on the ride that the server will restart", 0.3, StateId::EndGame,
        [](Evening& evening) { evening.game.server.AnnounceRestart(); }},
};

}  // namespace
}  // namespace Engine
