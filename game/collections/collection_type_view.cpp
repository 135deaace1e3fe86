/*
 * Lays out and animates the cells of a set, on a shelf or as a jigsaw. SetSize makes the copies
 * that the set needs and comes first; ShowCounts then passes the counts in Data() to the cells.
 * SetSize and a change of the view's size both lead to Arrange. The shelf also arranges again
 * after new counts, because its name plates depend on the visible arrows, while the jigsaw redraws
 * its seams in the background if the state of a piece has changed. Trades only animate the counts
 * they are given and leave Data() as it is.
 */
#include "game/collections/collection_type_view.h"

#include <algorithm>
#include <cmath>

#include "framework/ui/shown.h"
#include "game/catalogue/collection.h"
#include "game/collections/puzzle.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/screen/theme.h"

namespace Engine {

STAGE_REGISTER(CollectibleCellView);
STAGE_REGISTER(PieceSignsView);
STAGE_REGISTER(ShelfRowView);
STAGE_REGISTER(TradeArrowView);

namespace {

// Seconds.
constexpr float HopTime = 0.35f, BetweenHops = 0.1f, BetweenTrades = 0.3f, DropTime = 0.35f;
constexpr int Hoppers = 3;
// The last copy starts after two pauses, so it lands after 0.35 + 0.1 × 2 = 0.55 seconds.
constexpr float TradeTime = HopTime + BetweenHops * (Hoppers - 1);

// Larger counts are shown as "×99+".
constexpr std::int64_t MostShown = 99;

// The best ratio of a cell's width to its height. A cell holds an object, and the plate with its name.
constexpr float CellAspect = 1.08f;
constexpr int MostColumns = 6;
// Limits for the ratio of a cell's width to its height. AspectAlone keeps the cells of a single column from becoming
// too wide, LowestAspect keeps all cells from becoming too high.
constexpr float AspectAlone = 1.3f, LowestAspect = 0.83f;

// Arrows have their full size beside cells of at least this width. Beside narrower cells they shrink, but never below
// SmallestArrow, so that they can still be pressed.
constexpr float UsualCell = 390, SmallestArrow = 0.75f;
constexpr float PlateMargin = 26;
// The space beside an object. In a single row it has to be larger if there are arrows.
constexpr float ThingMargin = 4, MarginBesideArrow = 36;

// Measures `place` from the top left corner with y pointing down. Anchored positions have y
// pointing up, hence the minus sign: {100, 50, 200, 80} becomes a size of 200 × 80 with its centre
// at (200, -90).
void Resize(stage::RectTransform& rect, stage::Rect place) {
    rect.SetAnchors({0, 1}, {0, 1});
    rect.SetPivot({0.5f, 0.5f});
    rect.SetSize(place.Size());
    rect.SetAnchoredPosition({place.x + place.width / 2, -(place.y + place.height / 2)});
}

// Chooses the number of columns that makes the cells as large as possible, and avoids rows with gaps.
int ColumnsFor(int count, stage::Vector2 room) {
    // Without objects the loop doesn't run and the result is 1, so it can always be used as a
    // divisor.
    int best = 1;
    float bestSize = 0;
    for (int columns = 1; columns <= std::min(count, MostColumns); ++columns) {
        const int rows = (count + columns - 1) / columns;
        // The size of a cell, reduced by the share of places that stay empty. For 5 objects in
        // 1200 × 600, three columns give min(370, 300) × 5/6 = 250, and five columns give min(222,
        // 600) × 1 = 222, so three columns win in spite of the gap.
        const float size =
            std::min(room.x / static_cast<float>(columns) / CellAspect, room.y / static_cast<float>(rows)) *
            static_cast<float>(count) / static_cast<float>(columns * rows);
        // If two layouts are equally good, the one with fewer columns stays.
        if (size <= bestSize) continue;
        best = columns;
        bestSize = size;
    }
    return best;
}

}  // namespace

// On a jigsaw, call this after UseSigns, because the "New" mark that is hidden here is then the
// one among the signs.
void CollectibleCellView::Show(const GameContentCollectible& collectible, int number) {
    if (_name) _name->SetText(collectible.Name);
    if (_number) _number->SetText(std::to_string(number));
    _isExclusive = collectible.IsExclusive;
    // -1 means that no count has been shown yet. The first SetCount after this therefore doesn't
    // celebrate copies that the player already had.
    _shownCount = -1;
    SetShown(_new, false);
    SetShown(_more, false);
}

void CollectibleCellView::SetCount(std::int64_t count) {
    if (_shownCount >= 0 && count > _shownCount) {
        Tweens().Register(stage::Tween::PunchScale(_picture, {0.3f, 0.3f, 0}, 0.3f, 2));
        if (_stars) _stars->Restart();
    }
    _shownCount = count;
    // A shelf shows the count from the second copy on. A piece of a jigsaw has it from the first
    // copy, since its visibility is also controlled by the transparency of `_amount`.
    _count->SetActive(count > (_amount ? 0 : 1));
    // 99 is shown as "×99", and 100 or more as "×99+".
    _countText->SetText("×" + std::to_string(std::min(count, MostShown)) + (count > MostShown ? "+" : ""));
    const bool isMissing = count < 1;
    if (_number) {
        // A missing piece leaves a hole in the image.
        _picture->SetAlpha(isMissing ? 0 : 1);
        _number->GetObject().SetActive(isMissing);
        SetShown(_exclusive, isMissing && _isExclusive);
    } else {
        _collectible->ShowSilhouette(isMissing);
        SetShown(_exclusive, _isExclusive);
    }
}

void CollectibleCellView::ShowAmount(bool isShown) {
    constexpr float Seconds = 0.35f;
    // `_amount` is set only by UseSigns, so cells on a shelf stop here, as do pieces that are
    // missing or have no count yet.
    if (!_amount || _shownCount < 1) return;
    // Stop a fade that is still running, or two tweens would change the same transparency when the
    // pointer enters and leaves quickly.
    _fading.Kill();
    _fading = Tweens().Register(stage::Tween::Fade(_amount, isShown ? 1 : 0, Seconds));
}

void CollectibleCellView::SetHovered(bool isHovered) {
    constexpr float Hovered = 0.5f;
    // Without this check, hovering over a hole would make the missing piece half visible, and
    // leaving it would show the piece completely.
    if (!_amount || _shownCount < 1) return;
    _picture->SetAlpha(isHovered ? Hovered : 1);
    ShowAmount(isHovered);
}

void CollectibleCellView::ShowWon(std::int64_t amount, bool isNew) {
    // Make the count visible without hovering, so that the total can be seen beside the number of
    // copies won.
    if (_amount && !isNew) _amount->SetAlpha(1);
    SetShown(_new, isNew);
    SetShown(_more, !isNew);
    if (_moreText) _moreText->SetText("+" + std::to_string(amount));
}

void CollectibleCellView::Drop() {
    constexpr float Height = 160;
    const auto picture = _picture->GetRect();
    // Read the place before raising the picture, because it is where the tween has to end.
    const stage::Vector2 place = picture->AnchoredPosition();
    picture->SetAnchoredPosition(place + stage::Vector2{0, Height});
    Tweens().Register(stage::Tween::MoveAnchored(picture, place, DropTime).SetEase(stage::Ease::OutBounce), true);
}

void CollectibleCellView::SetThingMargin(float margin) {
    stage::RectTransform& thing = *_picture->GetRect();
    thing.SetOffsetMin({margin, thing.OffsetMin().y});
    // Offsets grow to the right, so a margin on the right side is negative.
    thing.SetOffsetMax({-margin, thing.OffsetMax().y});
}

void CollectibleCellView::SetPlateMargins(float left, float right) {
    _plate->SetOffsetMin({left, _plate->OffsetMin().y});
    _plate->SetOffsetMax({-right, _plate->OffsetMax().y});
}

// Makes the cell write to marks that lie outside it, above the neighbouring pieces. From then on
// SetCount, ShowWon and ShowAmount change these marks. `_more` and its text remain the cell's own.
void CollectibleCellView::UseSigns(const PieceSignsView& signs) {
    _count = signs._count;
    _countText = signs._countText;
    _new = signs._new;
    _exclusive = signs._exclusive;
    _amount = signs._amount;
    _stars = signs._stars;
}

float PlayTrade(stage::Object& layer, const stage::Ref<CollectibleCellView>& from, std::int64_t left,
    const stage::Ref<CollectibleCellView>& to, std::int64_t next) {
    const stage::Vector3 begin = from->Picture()->GetTransform().Position(),
                         end = to->Picture()->GetTransform().Position();
    for (int i = 0; i < Hoppers; ++i) {
        // Copy the picture before SetCount below. If no copies are left, that call hides the piece
        // or turns the object into a silhouette, and the hoppers should still look like the
        // collectible.
        stage::Object& hopper = from->Picture()->GetObject().Clone(&layer);
        // Anchors in a single point keep the size of the layer from stretching the copy, so the
        // size and position set next are final.
        hopper.GetRect()->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        hopper.GetRect()->SetSize(from->Picture()->GetRect()->Size());
        hopper.GetTransform().SetPosition(begin);
        const float delay = BetweenHops * static_cast<float>(i);
        // The jump is a quarter as high as the horizontal distance: 100 for cells that are 400
        // apart. Between cells in the same column it is a straight line.
        stage::Tween::Jump(hopper, end, std::abs(end.x - begin.x) / 4, 1, HopTime)
            .SetDelay(delay)
            .OnComplete([&hopper] { hopper.Destroy(); });
        stage::Tween::Scale(hopper, 0.6f, HopTime).SetDelay(delay);
    }
    from->SetCount(left);
    // The count there grows when the last copy has landed. `to` is captured by value because this
    // call runs long after the function has returned.
    stage::Tween::Sequence().Wait(TradeTime).Call([to, next] { to->SetCount(next); }).SetTarget(to);
    return TradeTime;
}

// Shelves and jigsaws

void CollectionTypeView::SetSize(std::size_t count) {
    ShowCopies(_cell, _cells, count);
    // Hide the view of an empty set: some collections have no collectibles.
    GetObject().SetActive(count > 0);
    // Calls the Arrange of the derived class, whose arrows or signs don't match the new size yet.
    // The derived SetSize therefore arranges once more.
    Arrange();
}

void CollectionTypeView::ShowCounts() {
    const auto& set = Data()->Set();
    // The set in Data() and the cells can differ in number until SetSize has been called, so go no
    // further than the shorter of the two.
    for (std::size_t i = 0; i < std::min(set.size(), _cells.size()); ++i)
        _cells[i]->SetCount(Data()->UserCollectibles[set[i]->Id]);
}

void CollectionTypeView::PlayTrades(const std::vector<Trade>& trades, std::function<void()> onComplete) {
    const stage::TweenSequence sequence = stage::Tween::Sequence();
    for (const Trade& trade : trades) {
        // The trade is copied because the caller's vector may be gone when this runs. `From` must
        // not be the last cell, as the copies hop to the cell after it.
        sequence.Call([this, trade] {
            PlayTrade(GetObject(), _cells[trade.From], trade.Left, _cells[trade.From + 1], trade.Next);
        });
        sequence.Wait(BetweenTrades);
    }
    // Let the last trade land before calling back. An empty list also calls back, after 0.55
    // seconds.
    sequence.Wait(TradeTime).Call(std::move(onComplete));
    Tweens().Register(sequence);
}

// The shelf

ShelfPlace PlaceOnShelf(int index, int columns) {
    const int row = index / columns, place = index % columns;
    // With 3 columns, index 2 is at the end of row 0. Index 3 gets column 3 - 1 - 0 = 2 in row 1,
    // directly below it.
    return {row % 2 == 0 ? place : columns - 1 - place, row};
}

void CollectionView::SetSize(std::size_t count) {
    CollectionTypeView::SetSize(count);
    // There is one arrow fewer than objects. The maximum keeps an empty set from wrapping around
    // to a huge unsigned number.
    ShowCopies(_arrow, _arrows, std::max<std::size_t>(count, 1) - 1);
    // Draw the arrows above the objects.
    for (const auto& arrow : _arrows) arrow->GetObject().SetAsLastSibling();
    Arrange();
}

bool CollectionView::HasArrows() const {
    // The view can be resized before it has data, so check Data() first.
    return Data() && Data()->MayTrade() && Data()->Collection->CollectiblesTradeupRatio > 0;
}

void CollectionView::Arrange() {
    const int count = static_cast<int>(Cells().size());
    if (count == 0) return;
    // The border of the cabinet around its rows, which is not available to the cells.
    const stage::Vector2 frame = _cabinet->Size() - _row->GetObject().Parent()->GetRect()->Size();
    const stage::Vector2 room = GetRect()->Size() - frame;
    const int columns = ColumnsFor(count, room), rows = (count + columns - 1) / columns;
    stage::Vector2 size{room.x / static_cast<float>(columns), room.y / static_cast<float>(rows)};
    // Only a single column can leave space at its sides. With more columns the cells have to
    // touch, because the arrows are placed on their common edges.
    const float width = columns > 1 ? size.x : std::min(size.x, size.y * AspectAlone);
    const float height = std::min(size.y, width / LowestAspect);
    // A single row is only as high as its cells. Three objects in 1200 × 600 get cells 400 wide
    // and 400 / 0.83 ≈ 482 high, and the cabinet shrinks to fit.
    if (rows == 1) size.y = height;
    _cabinet->SetHeight(size.y * static_cast<float>(rows) + frame.y);
    const auto placeOf = [&](int index) {
        const ShelfPlace place = PlaceOnShelf(index, columns);
        // Centres the cell in its column and puts it at the bottom of its row, so that spare
        // height is above the object.
        return stage::Rect{size.x * static_cast<float>(place.Column) + (size.x - width) / 2,
            size.y * static_cast<float>(place.Row + 1) - height, width, height};
    };
    ShowCopies(_row, _rows, static_cast<std::size_t>(rows));
    for (int row = 0; row < rows; ++row) {
        Resize(*_rows[row]->GetRect(), {0, size.y * static_cast<float>(row), room.x, size.y});
        // New rows may have been added after the objects. The lowest indexes put them back behind
        // their later siblings.
        _rows[row]->GetObject().SetSiblingIndex(static_cast<std::size_t>(row));
        _rows[row]->_wall->SetColor(_wall);
    }
    for (int i = 0; i < count; ++i) {
        Resize(*Cells()[i]->GetRect(), placeOf(i));
        // Reset the margins first: an arrow that pointed down from this cell before may be gone or
        // elsewhere. The loop below makes room again where it is needed.
        Cells()[i]->SetPlateMargins(PlateMargin, PlateMargin);
        Cells()[i]->SetThingMargin(HasArrows() && rows == 1 ? MarginBesideArrow : ThingMargin);
    }
    // While SetSize is running, there may still be arrows from a larger set, so the number of
    // cells is checked too.
    for (int i = 0; i < std::ssize(_arrows) && i + 1 < count; ++i) {
        const ShelfPlace from = PlaceOnShelf(i, columns), to = PlaceOnShelf(i + 1, columns);
        const stage::Rect place = placeOf(i);
        // An arrow that points down is at the end of the row. The name plate there leaves room for it.
        const bool isDown = from.Row != to.Row;
        // The side on which the row ends: right in even rows, left in odd ones. A single column
        // has its arrows on the right in each row.
        const float side = from.Row % 2 == 0 || columns == 1 ? 1.0f : -1.0f;
        // Start from the template's size, so that repeated calls don't shrink the arrow further. A
        // cell 312 wide gives 0.8 of that size, and one 200 wide gives the minimum of 0.75.
        const stage::Vector2 arrow = _arrow->GetRect()->Size() * std::clamp(size.x / UsualCell, SmallestArrow, 1.0f);
        const stage::Vector2 center{
            place.x + place.width / 2 + side * (isDown ? place.width / 2 - arrow.x / 3 : place.width / 2),
            place.y + (isDown ? place.height : place.height * 0.4f)};
        // The centre of an arrow that points down is a third of its width inside the cell, and
        // half its width lies further in. An arrow 60 wide thus takes 20 + 30 = 50 from the plate.
        const float beside = arrow.x * (0.5f + 1.0f / 3);
        if (isDown && _arrows[i]->GetObject().IsActive())
            Cells()[i]->SetPlateMargins(side > 0 ? PlateMargin : beside, side > 0 ? beside : PlateMargin);
        _arrows[i]->PointTo(isDown ? -90.0f : side > 0 ? 0.0f : 180.0f);
        Resize(*_arrows[i]->GetRect(), {center.x - arrow.x / 2, center.y - arrow.y / 2, arrow.x, arrow.y});
    }
}

void CollectionView::SetWall(stage::Color color) {
    // Keep the colour for rows that Arrange adds later.
    _wall = color;
    for (const auto& row : _rows) row->_wall->SetColor(color);
}

// Arrow `i` belongs to the object that is given away, `set[i]`. The set must therefore have at
// least as many objects as there are arrows, which SetSize ensures if it gets the size of the set.
void CollectionView::ShowCounts() {
    CollectionTypeView::ShowCounts();
    const auto& set = Data()->Set();
    // Hide the arrows of objects that can't be traded yet. Otherwise, they would look like an order in which to find
    // the objects.
    for (std::size_t i = 0; i < _arrows.size(); ++i)
        _arrows[i]->GetObject().SetActive(
            HasArrows() && CanTradeUp(*Data()->Collection, Data()->UserCollectibles, *set[i]));
    // The name plates only leave room for arrows that are shown.
    Arrange();
}

// The jigsaw

void PuzzleCollectionView::SetSize(std::size_t count) {
    CollectionTypeView::SetSize(count);
    ShowCopies(_pieceSigns, _signs, count);
    for (std::size_t i = 0; i < count; ++i) Cells()[i]->UseSigns(*_signs[i]);
    Arrange();
}

void PuzzleCollectionView::SetPostcard(std::shared_ptr<const stage::Sprite> postcard) {
    _whole->SetSprite(std::move(postcard));
}

void PuzzleCollectionView::Arrange() {
    const auto puzzle = TryGetPuzzleConfig(Cells().size());
    // Not each number of pieces has a layout. Without one, the cells stay where they are.
    if (!puzzle) return;
    const stage::Vector2 room = _board->GetObject().Parent()->GetRect()->Size();
    // The smaller ratio keeps the whole image visible: in a room of 1000 × 570, an image of 1200 ×
    // 570 is scaled by 0.833 to 1000 × 475.
    const float scale = std::min(room.x / _pictureSize.x, room.y / _pictureSize.y);
    _board->SetSize(_pictureSize * scale);
    const stage::Vector2 size = puzzle->PieceSize(_board->Size());
    for (int i = 0; i < puzzle->PuzzleLength(); ++i) {
        const auto& cell = Cells()[i];
        const stage::Rect place{size.x * static_cast<float>(puzzle->Column(i)),
            size.y * static_cast<float>(puzzle->Row(i)), size.x, size.y};
        Resize(*cell->GetRect(), place);
        if (i < std::ssize(_signs)) Resize(*_signs[i]->GetRect(), place);
        // The negative margin makes the picture larger than its cell, because a piece reaches into
        // its neighbours.
        cell->Picture()->GetRect()->Stretch(-PuzzleMargin(size));
    }
}

void PuzzleCollectionView::ShowCounts() {
    CollectionTypeView::ShowCounts();
    const auto puzzle = TryGetPuzzleConfig(Cells().size());
    const bool isWhole = Data()->IsComplete();
    _whole->GetObject().SetActive(isWhole);
    if (!puzzle || isWhole) {
        _seams->GetObject().Hide();
        // Forgetting the state also makes a drawing that is still in progress outdated, so its
        // seams won't appear over the complete image. The next incomplete set is drawn anew.
        _seamsDrawnFor.clear();
        return;
    }
    std::vector<SeamedPiece> pieces;
    for (const GameContentCollectible* const piece : Data()->Set())
        pieces.push_back({Data()->UserCollectibles[piece->Id] < 1, piece->IsExclusive});
    if (pieces == _seamsDrawnFor) return;
    // Hide the old seams until the new ones have been drawn: those of another jigsaw would run across the pieces.
    if (pieces.size() != _seamsDrawnFor.size()) _seams->GetObject().Hide();
    // Remember the state before the drawing is finished, so that another call with the same pieces
    // doesn't start a second drawing.
    _seamsDrawnFor = pieces;
    const stage::Theme& theme = stage::Theme::Current();
    const stage::Color white{1, 1, 1, 1}, gold = theme.ColorOf("gold"),
                                          wood = theme.ColorOf("wood-dark").WithAlpha(0.5f);
    // Lines around a piece that the player has are white. Between two holes they are gold if at
    // least one of the pieces is exclusive, otherwise the colour of wood. The states and colours
    // are copied, since this runs in the background.
    const auto colorOf = [=](int piece, int neighbour) {
        if (!pieces[piece].IsMissing || !pieces[neighbour].IsMissing) return white;
        return pieces[piece].IsExclusive || pieces[neighbour].IsExclusive ? gold : wood;
    };
    // Shared by both callbacks: the first one fills it in the background, the second one turns it
    // into a sprite. The first doesn't use the view, which may be gone before the drawing ends.
    const auto seams = std::make_shared<stage::Texture>();
    stage::Get<stage::Loop>().InBackground(
        stage::InAnyCase([seams, size = _pictureSize, puzzle, colorOf] { *seams = DrawSeams(size, *puzzle, colorOf); }),
        WhileAlive([this, seams, pieces] {
            // Ignore this image if the player has got another piece in the meantime: a newer image is being drawn.
            if (_seamsDrawnFor != pieces) return;
            _seams->SetSprite(std::make_shared<stage::Sprite>(seams));
            _seams->GetObject().Show();
        }));
}

}  // namespace Engine
