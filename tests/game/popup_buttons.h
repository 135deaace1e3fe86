#pragma once

#include <vector>

#include "framework/ui/popups/popup_view.h"
#include "game/minigames/square_minigame_feature.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"
#include "tests/game/game.h"

namespace Engine {

// Returns the buttons that can be pressed in the popup in front.
inline std::vector<const stage::Object*> PopupButtons(const Game& game) {
    std::vector<const stage::Object*> buttons;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
        if (button && button->CanBeUsed() && object.FindInParents<PopupViewBase>() && game.CanPress(object))
            buttons.push_back(&object);
    });
    return buttons;
}

// Takes one step in a room's minigame, which begins by itself after a round if its medal is full. Returns false if no
// minigame is running.
inline bool PlayMinigameStep(Game& game, std::size_t step) {
    const auto& minigame = Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame();
    if (!minigame || !minigame->IsMinigameWorking()) return false;
    const auto buttons = PopupButtons(game);
    if (!buttons.empty()) game.TryPress(*buttons[step * 7 % buttons.size()]);
    game.Pass(0.5);
    return true;
}

}  // namespace Engine
