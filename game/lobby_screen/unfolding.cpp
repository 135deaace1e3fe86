/*
 * Grows a panel out of a lobby tile. In puts the panel in its place before the animation starts,
 * and Place is then repeated in each frame. Place works in the lobby's coordinates and finds the
 * tile, the column and the lobby by climbing from parent to parent, so this nesting must be kept.
 */
#include "game/lobby_screen/unfolding.h"

#include <algorithm>

#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/widgets/layout.h"

namespace Engine {

STAGE_REGISTER(UnfoldTransition);

void UnfoldTransition::In() {
    constexpr float Small = 0.9f;
    FadeTransition::In();
    // Place uses the panel's size, so the layout has to be up to date first.
    stage::Get<stage::Layouts>().Rebuild(*_panel);
    Place();
    _panel->SetLocalScale({Small, Small, 1});
    Play(stage::Tween::Scale(_panel, 1, _animateTime)).SetEase(stage::Ease::OutBack);
}

void UnfoldTransition::Place() {
    // The distances to the column and to the edges of the screen.
    constexpr float Air = 12, Rim = 24;
    const stage::RectTransform& tile = *GetObject().Parent()->GetRect();
    const stage::RectTransform& column = *tile.GetObject().Parent()->GetRect();
    const stage::RectTransform& lobby = *column.GetObject().Parent()->GetRect();
    // Tiles shrink when there are many of them. The panel must not shrink with its tile.
    const float tileScale = tile.LocalScale().x;
    // A tile scaled to 0.8 gives 1.25 here, and the product is 1 again.
    GetRect()->SetLocalScale({1 / tileScale, 1 / tileScale, 1});

    const stage::Rect screen = lobby.LocalRect(), shelf = column.BoundsIn(lobby), own = tile.BoundsIn(lobby);
    const stage::Vector2 middle = screen.Center(), half = _panel->Size() * 0.5f;
    stage::Vector2 place = own.Center();
    if (screen.width < screen.height) {
        const bool isBelow = shelf.y < middle.y;
        place.y = isBelow ? shelf.y + shelf.height + Air + half.y : shelf.y - Air - half.y;
    } else {
        const bool isLeft = shelf.x < middle.x;
        // A covering panel starts at the column's outer edge and lies over it. Otherwise it starts
        // at the inner edge, plus the gap.
        const float edge = isLeft == _coversTile ? shelf.x : shelf.x + shelf.width;
        const float way = half.x + (_coversTile ? 0 : Air);
        place.x = isLeft ? edge + way : edge - way;
    }
    const stage::Vector2 reach = screen.Size() * 0.5f - half - stage::Vector2{Rim, Rim};
    // If the panel is too big for the screen less its rims, reach is negative. It then counts as
    // 0, which centres the panel.
    const auto keep = [](float place, float middle, float reach) {
        return middle + std::clamp(place - middle, -std::max(reach, 0.0f), std::max(reach, 0.0f));
    };
    _panel->SetPosition(lobby.PointToWorld({keep(place.x, middle.x, reach.x), keep(place.y, middle.y, reach.y), 0}));
}

}  // namespace Engine
