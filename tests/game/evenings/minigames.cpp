// The player plays the room's minigame when its medal is full, and sometimes restarts the game in the middle of it.
#include "game/minigames/square_minigame_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/wallet.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Play(Evening& evening) {
    if (!evening.Press("PlayMinigame")) return;
    for (int press = evening.Between(1, 40); press > 0 && Client::BaseInstance(); --press) {
        const auto& minigame = Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame();
        if (!minigame || !minigame->IsMinigameWorking()) return;
        evening.PressAnything();
        evening.game.Pass(0.4);
    }
    if (evening.Sometimes(0.2)) evening.StartAgain();
}

const Activities activities{{"plays the room's minigame", 1, StateId::Room, Play}};

}  // namespace
}  // namespace Engine
