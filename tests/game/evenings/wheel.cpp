// The player spins the wheels in a room, and sometimes opens another tab before they have stopped. wallet.cpp compares
// what the player owns afterwards.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Spin(Evening& evening) {
    if (!evening.Press("WheelTab")) return;
    if (evening.Sometimes(0.3)) evening.Press("WheelSwitch");
    evening.Press("Spin");
    if (evening.Sometimes(0.3)) evening.Press("BallsTab");
}

const Activities activities{{"spins a wheel", 2, StateId::Room, Spin}};

}  // namespace
}  // namespace Engine
