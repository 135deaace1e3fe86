// Opens chests, as somebody does who has time in the lobby.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void OpenChest(Evening& evening) {
    const bool hasAny = Game::Held(ItemType::Chest) > 0;
    if (!evening.Press("Chests")) return;
    // Who has none comes to the shop, where the free one may wait.
    if (!hasAny) return void(evening.Press("Open"));
    if (!evening.Press("OpenButton")) return;
    // Sometimes he looks away, and the cards go by themselves.
    while (evening.game.Shows("TapText") || evening.Sometimes(0.5))
        if (!evening.Press("Tap")) return;
}

// When several run, they open a menu.
void LookAtHappyHour(Evening& evening) {
    if (!evening.Press("Lobby")) return;
    if (evening.game.Shows("Beside")) evening.Press(evening.Sometimes(0.5) ? "MenuIcon(Clone)" : "Beside");
    if (evening.game.Shows("Ok")) evening.Press("Ok");
}

const Doings doings{
    {"opens a chest", 4, StateId::Lobby, OpenChest},
    {"looks what runs", 0.2, StateId::Lobby, LookAtHappyHour},
};

}  // namespace
}  // namespace Engine
