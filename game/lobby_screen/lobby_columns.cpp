/*
 * Lays out the active tiles of both columns and tells the lobby's deck how much space they take.
 * Each late update collects the tiles, refreshes the highlight, and goes on to Arrange only if the
 * tiles or the size have changed. Arrange chooses a Look, has Fill size each column and position
 * its tiles, and then places the columns, the car and the sign from the sizes that Fill returned.
 */
#include "game/lobby_screen/lobby_columns.h"

#include <algorithm>
#include <iterator>

#include "game/lobby/lobby_tile.h"
#include "game/lobby_screen/deck_frame.h"
#include "stage/core/stage.h"
#include "stage/screen/image.h"

namespace Engine {

STAGE_REGISTER(LobbyColumns);

namespace {

// The distance between the columns and everything beside them.
constexpr float AirAround = 12;

}  // namespace

LobbyColumns::Tiles LobbyColumns::TilesOf(const stage::RectTransform& column) {
    Tiles tiles;
    const stage::Object& object = column.GetObject();
    for (std::size_t i = 0; i < object.ChildCount(); ++i)
        if (object.Child(i)->IsActive() && object.Child(i)->GetRect()) tiles.push_back(object.Child(i)->GetRect());
    return tiles;
}

void LobbyColumns::OnLateUpdate() {
    if (!_left || !_right) return;
    const Tiles left = TilesOf(*_left), right = TilesOf(*_right);
    // Runs before the early return, because a tile's reason can change while the set of tiles
    // stays the same.
    HighlightMostImportant(left, right);
    const stage::Vector2 size = GetRect()->Size();
    if (left == _arrangedLeft && right == _arrangedRight && size == _arrangedSize) return;
    Arrange(left, right);
    // These pointers are only compared with later ones and never dereferenced, so it doesn't
    // matter if a tile is destroyed in the meantime.
    _arrangedLeft = left;
    _arrangedRight = right;
    _arrangedSize = size;
}

// Takes the first look that fits, so the table must stay ordered from roomy to tight. If none
// fits, the last one is used anyway. Example: 5 tiles of 176 in a room of 900 need 1024, then 968,
// then about 890 at the smaller scale, so the third look is chosen.
const LobbyColumns::Look& LobbyColumns::LookFor(std::size_t count, float tile, float room) {
    constexpr float Smaller = 124.0f / 136;
    static constexpr Look Looks[] = {{1, 24, 24, 1}, {1, 14, 16, 1}, {Smaller, 14, 16, 1}, {Smaller, 14, 16, 2}};
    const auto fits = [&](const Look& look) {
        const int inLine = (static_cast<int>(count) + look.Lines - 1) / look.Lines;
        return static_cast<float>(inLine) * (tile * look.Scale + look.Spacing) - look.Spacing + 2 * look.Padding <=
               room;
    };
    const auto* const found = std::ranges::find_if(Looks, fits);
    return found == std::end(Looks) ? *std::prev(found) : *found;
}

void LobbyColumns::Arrange(const Tiles& left, const Tiles& right) {
    const stage::Vector2 size = GetRect()->Size();
    const bool isUpright = size.x < size.y;
    const stage::Padding& around = isUpright ? _aroundUpright : _around;
    // The anchor is also the pivot, so a position is the distance between an edge of the item and
    // the same edge of the screen.
    const auto place = [](stage::RectTransform& column, stage::Vector2 anchor, stage::Vector2 position) {
        column.SetAnchors(anchor, anchor);
        column.SetPivot(anchor);
        column.SetAnchoredPosition(position);
    };
    const float across = size.x - around.Along(stage::Axis::Horizontal);
    const float down = size.y - around.Along(stage::Axis::Vertical);
    stage::Padding taken;
    if (isUpright) {
        const stage::Vector2 shelf = Fill(*_left, left, LookFor(left.size(), _tileSize.x, across), true);
        taken.Bottom = shelf.y;
        taken.Top = Fill(*_right, right, LookFor(right.size(), _tileSize.x, across), true).y;
        // The car stands on the bottom bar if the shelf leaves enough room beside it, and otherwise on the shelf.
        const float forCar = _car ? 4 * AirAround + _car->Size().x : 0;
        const bool isRoomBeside = forCar + shelf.x <= across;
        // Moves the shelf to the right just far enough to clear the car. With a width of 720, a
        // shelf of 400 and 248 for the car, the centred shelf would start at 160, so it moves by
        // 88. A narrow shelf that already clears the car stays centred.
        const float aside = isRoomBeside ? std::max(0.0f, forCar - (size.x - shelf.x) / 2) : 0;
        place(*_left, {0.5f, 0}, {aside, around.Bottom});
        place(*_right, {0.5f, 1}, {0, -around.Top});
        const stage::Vector2 onShelf{(size.x - shelf.x) / 2 + AirAround, around.Bottom + shelf.y};
        if (_car)
            place(*_car, {}, isRoomBeside ? stage::Vector2{4 * AirAround, around.Bottom - 2 * AirAround} : onShelf);
        if (_slow) place(*_slow, {1, 0}, {-2 * AirAround, onShelf.y + AirAround});
    } else {
        // Both columns share the look that the fuller one needs, and both sides reserve the wider
        // width, so tiles have the same scale on both sides and uneven columns don't push the deck
        // sideways.
        const Look& look = LookFor(std::max(left.size(), right.size()), _tileSize.y, down);
        const float wider = std::max(Fill(*_left, left, look, false).x, Fill(*_right, right, look, false).x);
        taken.Left = around.Left + wider + AirAround;
        taken.Right = around.Right + wider + AirAround;
        const float middle = (around.Bottom - around.Top) / 2;
        place(*_left, {0, 0.5f}, {around.Left, middle});
        place(*_right, {1, 0.5f}, {-around.Right, middle});
        if (_car) place(*_car, {}, {taken.Left, around.Bottom - AirAround});
        if (_slow) place(*_slow, {1, 0}, {-taken.Right, around.Bottom});
    }
    // Comes last, when the margins are complete: a change raises OnChanged, on which an enabled
    // DeckFrame fits its deck again.
    stage::Get<DeckMargins>().SetTaken(taken);
}

stage::Vector2 LobbyColumns::Fill(
    stage::RectTransform& column, const Tiles& tiles, const Look& look, bool isShelf) const {
    const int count = static_cast<int>(tiles.size());
    // Without tiles, hide the glass plate behind them.
    if (auto* const image = column.Find<stage::Image>()) image->SetEnabled(count > 0);
    // Must come before the divisions below, as `across` would be 0 without tiles.
    if (count == 0) return {};
    // Lines counts rows on a shelf but tiles per row in a column. With 5 tiles and 2 lines, a
    // shelf has 3 across and 2 down, a column 2 across and 3 down.
    const int across = isShelf ? (count + look.Lines - 1) / look.Lines : std::min(look.Lines, count);
    const int down = (count + across - 1) / across;
    const stage::Vector2 tile = _tileSize * look.Scale;
    const stage::Vector2 step = tile + stage::Vector2{look.Spacing, look.Spacing};
    const auto length = [&](float step, int steps) { return step * static_cast<float>(steps) - look.Spacing; };
    column.SetSize({length(step.x, across) + 2 * look.Padding, length(step.y, down) + 2 * look.Padding});
    for (int i = 0; i < count; ++i) {
        const int row = i / across;
        // The last row may have fewer tiles. They are centred.
        const int inRow = std::min(across, count - row * across);
        stage::RectTransform& rect = *tiles[static_cast<std::size_t>(i)];
        rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        rect.SetPivot({0.5f, 0.5f});
        rect.SetLocalScale({look.Scale, look.Scale, 1});
        // Offsets from the column's centre, with rows running downwards. For tiles of 136 with a
        // spacing of 14, three in a row are at -150, 0 and 150, and two in the last row at -75 and
        // 75.
        rect.SetAnchoredPosition({(tile.x - length(step.x, inRow)) / 2 + step.x * static_cast<float>(i % across),
            (length(step.y, down) - tile.y) / 2 - step.y * static_cast<float>(row)});
    }
    return column.Size();
}

// The lowest reason wins, and a tile without one can't win. In a tie, the earlier tile wins, left
// column first. The second pass also clears the previous highlight, and if no tile has a reason,
// none is highlighted.
void LobbyColumns::HighlightMostImportant(const Tiles& left, const Tiles& right) {
    const LobbyTile* first = nullptr;
    std::vector<LobbyTile*> all;
    for (const Tiles* side : {&left, &right})
        for (const stage::RectTransform* rect : *side)
            if (auto* const tile = rect->Find<LobbyTile>()) {
                all.push_back(tile);
                if (tile->Reason() && (!first || tile->Reason() < first->Reason())) first = tile;
            }
    for (LobbyTile* const tile : all) tile->SetHighlighted(tile == first);
}

}  // namespace Engine
