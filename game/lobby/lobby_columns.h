// The tiles on both sides of the lobby's deck. With one or with twelve of them, on any screen, the deck stays in the
// middle. On an upright screen the columns are shelves: what ends soon below the top bar, what can be collected above
// the bottom bar, near the thumb.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"
#include "stage/widgets/layout.h"

namespace Engine {

class LobbyColumns final : public BaseEngineBehaviour {
public:
    void OnEnable() override { OnLateUpdate(); }
    // Tiles come and go by themselves.
    void OnLateUpdate() override;

private:
    using Tiles = std::vector<stage::RectTransform*>;
    // How tiles stand: as large as there is room for.
    struct Look {
        float Scale, Spacing, Padding;
        // Tiles side by side in a column, or one above the other on a shelf.
        int Lines;
    };
    static Tiles TilesOf(const stage::RectTransform& column);
    static const Look& LookFor(std::size_t count, float tile, float room);

    // Answers how large it is then: nothing without tiles.
    stage::Vector2 Fill(stage::RectTransform& column, const Tiles& tiles, const Look& look, bool isShelf) const;
    void Arrange(const Tiles& left, const Tiles& right);
    static void HearFirstCall(const Tiles& left, const Tiles& right);

    stage::Ref<stage::RectTransform> _left, _right;
    // The player's car stands left of the deck, on the edge of the bar below, or on the shelf.
    stage::Ref<stage::RectTransform> _car;
    // And what tells of a slow connection, on its other side.
    stage::Ref<stage::RectTransform> _slow;
    // What the bars and the edges of the screen take.
    stage::Padding _around, _aroundUpright;
    stage::Vector2 _tileSize{136, 176};

    // What stands there already.
    Tiles _arrangedLeft, _arrangedRight;
    stage::Vector2 _arrangedSize;

    STAGE_DESCRIBE(LobbyColumns, (BaseEngineBehaviour), _left, _right, _car, _slow, _around, _aroundUpright, _tileSize)
};

}  // namespace Engine
