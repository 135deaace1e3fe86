// What unfolds beside a tile of the lobby: a menu, the open jar. It comes out towards the deck, and never leaves the
// screen. Its object is a part of the tile, with a canvas above the whole lobby.
#pragma once

#include "framework/ui/transitions.h"

namespace Engine {

class UnfoldTransition final : public Foundation::FadeTransition {
public:
    // The screen may turn meanwhile.
    void OnLateUpdate() override { Place(); }

private:
    void In() override;
    void Place();

    stage::Ref<stage::RectTransform> _panel;
    // Beside a column it may begin at the tile itself.
    bool _coversTile = false;

    STAGE_DESCRIBE(UnfoldTransition, (Foundation::FadeTransition), _panel, _coversTile)
};

}  // namespace Engine
