// Digs on the treasure island, between rounds or from the lobby, and may leave in the middle.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Dig(Evening& evening) {
    for (int press = evening.Between(1, 12); press > 0 && IsIn(StateId::TreasureIsland); --press) {
        const std::string chest = "Chest" + std::to_string(evening.Between(1, 5));
        // A chest that is open already, a popup, or what it wants of him.
        if (!evening.game.TryPress(chest)) evening.PressAnything();
        evening.game.Pass(evening.Sometimes(0.3) ? 0.1 : 1.5);
    }
    if (evening.Sometimes(0.1)) return evening.StartAgain();
    if (IsIn(StateId::TreasureIsland)) evening.Press("Leave");
}

const Doings doings{
    {"sails to the island", 0.7, StateId::Lobby, [](Evening& evening) { evening.Press("Island"); }},
    {"sails to the island from his room", 0.7, StateId::Room, [](Evening& evening) { evening.Press("ToIsland"); }},
    {"digs", 20, StateId::TreasureIsland, Dig},
};

}  // namespace
}  // namespace Engine
