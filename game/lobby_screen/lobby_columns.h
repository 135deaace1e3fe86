// Arranges the tiles on both sides of the lobby's deck, which stays in the middle however many tiles there are. On a
// portrait screen, the columns become horizontal shelves: one below the top bar, for things that end soon, and one
// above the bottom bar, near the thumb, for things to collect.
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
    // Checks in each frame which tiles are visible, because tiles show and hide themselves.
    void OnLateUpdate() override;

private:
    using Tiles = std::vector<stage::RectTransform*>;
    // A possible size and spacing of tiles. The largest one that fits is used.
    struct Look {
        float Scale, Spacing, Padding;
        // The number of tiles side by side in a column, or above each other on a shelf.
        int Lines;
    };
    static Tiles TilesOf(const stage::RectTransform& column);
    static const Look& LookFor(std::size_t count, float tile, float room);

    // Arranges the tiles in the column. Returns the column's new size, or 0 by 0 without tiles.
    stage::Vector2 Fill(stage::RectTransform& column, const Tiles& tiles, const Look& look, bool isShelf) const;
    void Arrange(const Tiles& left, const Tiles& right);
    static void HighlightMostImportant(const Tiles& left, const Tiles& right);

    stage::Ref<stage::RectTransform> _left, _right;
    // The player's car. It stands on the edge of the bottom bar, to the left of the deck. On a portrait screen it
    // stands on top of the shelf if there is no room beside it.
    stage::Ref<stage::RectTransform> _car;
    // The sign for a slow connection, in the bottom right corner between the columns.
    stage::Ref<stage::RectTransform> _slow;
    // The margins for the bars and the edges of the screen, in landscape and in portrait.
    stage::Padding _around, _aroundUpright;
    stage::Vector2 _tileSize{136, 176};

    // The tiles and the size when the columns were last arranged. If one of them has changed, the columns are arranged
    // again.
    Tiles _arrangedLeft, _arrangedRight;
    stage::Vector2 _arrangedSize;

    STAGE_DESCRIBE(LobbyColumns, (BaseEngineBehaviour), _left, _right, _car, _slow, _around, _aroundUpright, _tileSize)
};

}  // namespace Engine
