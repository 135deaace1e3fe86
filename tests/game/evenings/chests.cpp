// The player opens chests in the lobby, and looks up running boosters.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void OpenChest(Evening& evening) {
    const bool hasAny = Game::Held(ItemType::Chest) > 0;
    if (!evening.Press("Chests")) return;
    // If the player has no chests, the button leads to the shop, where a free chest may be ready.
    if (!hasAny) return void(evening.Press("Open"));
    if (!evening.Press("OpenButton")) return;
    // Tap until all rewards have been shown. Sometimes stop while the next ones are still appearing.
    while (evening.game.Shows("TapText") || evening.Sometimes(0.5))
        if (!evening.Press("Tap")) return;
}

// Looks up the running boosters. If there are several, their tile in the lobby opens a menu.
void LookAtHappyHour(Evening& evening) {
    if (!evening.Press("Lobby")) return;
    if (evening.game.Shows("Beside")) evening.Press(evening.Sometimes(0.5) ? "MenuIcon(Clone)" : "Beside");
    if (evening.game.Shows("Ok")) evening.Press("Ok");
}

const Activities activities{
    {"opens a chest", 4, StateId::Lobby, OpenChest},
    {"looks up running boosters", 0.2, StateId::Lobby, LookAtHappyHour},
};

}  // namespace
}  // namespace Engine
