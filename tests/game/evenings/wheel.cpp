// Spins the wheels in a room, and rarely waits for them to stop. wallet.cpp compares what they cost and pay.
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
