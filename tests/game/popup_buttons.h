#pragma once

#include <vector>

#include "framework/ui/popups/popup_view.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"
#include "tests/game/game.h"

namespace Engine {

// Whatever the popup in front has to press.
inline std::vector<const stage::Object*> PopupButtons(const Game& game) {
    std::vector<const stage::Object*> buttons;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
        if (button && button->CanBeUsed() && object.FindInParents<PopupViewBase>() && game.CanPress(object))
            buttons.push_back(&object);
    });
    return buttons;
}

}  // namespace Engine
