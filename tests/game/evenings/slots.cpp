// The player spins the reels while waiting for the round, and sometimes opens the chat before they have stopped.
// wallet.cpp compares the coins and credits afterwards.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Spin(Evening& evening) {
    if (!evening.Press("SlotsTab")) return;
    if (evening.Sometimes(0.2)) evening.Press("Bet");
    if (evening.Sometimes(0.2)) evening.Press(evening.Sometimes(0.5) ? "Credits" : "Coins");
    if (evening.Sometimes(0.2) && evening.Press("PayTable")) evening.Press("Close");
    evening.Press("Spin");
    if (evening.Sometimes(0.2)) evening.Press("ChatTab");
}

const Activities activities{{"spins the reels", 2, StateId::Room, Spin}};

}  // namespace
}  // namespace Engine
