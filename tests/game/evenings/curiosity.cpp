// The player presses random buttons. This also tests new features that no file here mentions.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Explore(Evening& evening) {
    for (int presses = evening.Between(3, 12); presses > 0; --presses) {
        evening.PressAnything();
        evening.game.Pass(evening.Sometimes(0.3) ? 0.1 : 1);
    }
}

const Activities activities{
    {"is curious", 1.5, StateId::Lobby, Explore},
    {"is curious in the room", 0.5, StateId::Room, Explore},
};

}  // namespace
}  // namespace Engine
