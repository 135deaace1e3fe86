// Opens a panel beside a tile of the lobby, such as a menu or the change jar. The panel opens towards the deck, and
// never leaves the screen. Its object is a child of the tile, with a canvas above the whole lobby.
#pragma once

#include "framework/ui/transitions.h"

namespace Engine {

class UnfoldTransition final : public Foundation::FadeTransition {
public:
    // Moves the panel in each frame, because the screen may be turned while it is open.
    void OnLateUpdate() override { Place(); }

private:
    void In() override;
    void Place();

    stage::Ref<stage::RectTransform> _panel;
    // Opens the panel over the tile instead of beside the column. Has no effect on a portrait screen.
    bool _coversTile = false;

    STAGE_DESCRIBE(UnfoldTransition, (Foundation::FadeTransition), _panel, _coversTile)
};

}  // namespace Engine
