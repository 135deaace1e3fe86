// The two ways to draw a set: objects on a shelf, and a jigsaw. Both have a cell for each collectible. Several copies
// of a collectible can be traded for the next collectible.
#pragma once

#include <utility>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/view.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/collections/collection_data.h"
#include "game/collections/generic_collectible.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/particles.h"
#include "stage/screen/text.h"
#include "stage/widgets/pointer.h"

namespace Engine {

// The marks on a piece of a jigsaw, or on the hole where a piece is missing: the number of copies, "New", and the mark
// of exclusive pieces. Cells on a shelf have marks of their own.
class PieceSignsView final : public BaseView<> {
public:
    stage::Ref<stage::Object> _count, _new, _exclusive;
    stage::Ref<stage::Text> _countText;
    stage::Ref<stage::CanvasGroup> _amount;
    stage::Ref<stage::ParticleSystem> _stars;

    STAGE_DESCRIBE(PieceSignsView, (BaseView<>), _count, _new, _exclusive, _countText, _amount, _stars)
};

class CollectibleCellView final : public BaseView<>, public stage::PointerHoverHandler {
public:
    stage::Ref<stage::Button> _button;
    stage::Ref<CollectibleView> _collectible;

    void Show(const GameContentCollectible& collectible, int number);
    // If the count has grown, the collectible swells for a moment, with stars around it.
    void SetCount(std::int64_t count);
    // Shows or hides the count on a piece of a jigsaw.
    void ShowAmount(bool isShown);
    void OnPointerEnter(const stage::PointerEvent&) override { SetHovered(true); }
    void OnPointerExit(const stage::PointerEvent&) override { SetHovered(false); }
    std::int64_t Count() const { return _shownCount; }
    // Says "New", or how many copies the player has won.
    void ShowWon(std::int64_t amount, bool isNew);
    // Drops the collectible into place.
    void Drop();
    // These two functions set how far the object, and the plate with its name, are from the sides of the cell.
    void SetThingMargin(float margin);
    void SetPlateMargins(float left, float right);
    void UseSigns(const PieceSignsView& signs);

    const stage::Ref<stage::CanvasGroup>& Picture() const { return _picture; }

private:
    void SetHovered(bool isHovered);

    stage::Ref<stage::RectTransform> _plate;
    stage::Ref<stage::Text> _name, _countText, _moreText;
    stage::Ref<stage::Object> _count, _new, _more, _exclusive;
    stage::Ref<stage::CanvasGroup> _picture, _amount;
    stage::Ref<stage::ParticleSystem> _stars;
    // Shown instead of a missing collectible. If null, the outline of the collectible is shown.
    stage::Ref<stage::Text> _number;

    bool _isExclusive = false;
    std::int64_t _shownCount = -1;
    stage::Tween _fading;

    STAGE_DESCRIBE(CollectibleCellView, (BaseView<>), _button, _collectible, _plate, _name, _countText, _moreText,
        _count, _new, _more, _exclusive, _picture, _stars, _number)
};

// Shows three copies hopping from one cell to the next, and then updates the count there. Returns the duration in
// seconds.
float PlayTrade(stage::Object& layer, const stage::Ref<CollectibleCellView>& from, std::int64_t left,
    const stage::Ref<CollectibleCellView>& to, std::int64_t next);

class CollectionTypeView : public BaseView<CollectionData> {
public:
    // A trade of several copies of the collectible at `From` for copies of the next collectible. After the trade, the
    // player has `Left` copies of the first and `Next` copies of the second.
    struct Trade {
        std::size_t From = 0;
        std::int64_t Left = 0, Next = 0;
    };

    const std::vector<stage::Ref<CollectibleCellView>>& Cells() const { return _cells; }
    virtual void SetSize(std::size_t count);
    // Shows the counts in Data(), and updates arrows and seams.
    virtual void ShowCounts();

    // Shows the trades one after the other, then calls back.
    void PlayTrades(const std::vector<Trade>& trades, std::function<void()> onComplete);

    void OnRectResized() override { Arrange(); }

protected:
    // Places all cells in the view's rectangle.
    virtual void Arrange() = 0;

private:
    // The cell that is copied for each collectible, and its copies.
    stage::Ref<CollectibleCellView> _cell;
    std::vector<stage::Ref<CollectibleCellView>> _cells;

    STAGE_DESCRIBE(CollectionTypeView, (BaseView<CollectionData>), _cell)
};

// The place of an object on a shelf. Every second row runs from right to left, so that each object is beside the next
// one.
struct ShelfPlace {
    int Column = 0, Row = 0;
    bool operator==(const ShelfPlace&) const = default;
};
ShelfPlace PlaceOnShelf(int index, int columns);

// The button between two objects, which trades copies of the first for one of the second.
class TradeArrowView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _button;

    // Degrees; 0 points to the right.
    void PointTo(float direction) { _sign->SetLocalRotation({0, 0, direction}); }

private:
    stage::Ref<stage::Transform> _sign;

    STAGE_DESCRIBE(TradeArrowView, (BaseView<>), _button, _sign)
};

// A board of the shelf, and the wall behind it.
class ShelfRowView final : public BaseView<> {
public:
    stage::Ref<stage::Image> _wall;

    STAGE_DESCRIBE(ShelfRowView, (BaseView<>), _wall)
};

class CollectionView final : public CollectionTypeView {
public:
    const std::vector<stage::Ref<TradeArrowView>>& Arrows() const { return _arrows; }
    void SetSize(std::size_t count) override;
    void ShowCounts() override;
    void SetWall(stage::Color color);

private:
    void Arrange() override;
    // Whether there are arrows between the objects. The player trades with these arrows.
    bool HasArrows() const;

    // The shelf. With a single row, it is only as high as that row, and in the middle of the view.
    stage::Ref<stage::RectTransform> _cabinet;
    // The row is copied for each row of the shelf, the arrow for each pair of neighbours.
    stage::Ref<ShelfRowView> _row;
    stage::Ref<TradeArrowView> _arrow;
    std::vector<stage::Ref<ShelfRowView>> _rows;
    std::vector<stage::Ref<TradeArrowView>> _arrows;
    stage::Color _wall{1, 1, 1, 1};

    STAGE_DESCRIBE(CollectionView, (CollectionTypeView), _cabinet, _row, _arrow)
};

class PuzzleCollectionView final : public CollectionTypeView {
public:
    void SetSize(std::size_t count) override;
    void ShowCounts() override;
    // Sets the complete image, which is shown when no piece is missing.
    void SetPostcard(std::shared_ptr<const stage::Sprite> postcard);

private:
    void Arrange() override;

    // The area of the jigsaw, in the middle of the view. It has the proportions of the image, and is as large as
    // possible.
    stage::Ref<stage::RectTransform> _board;
    // `_whole` is the complete image, shown when no piece is missing. `_seams` shows the lines between the pieces.
    stage::Ref<stage::Image> _whole, _seams;
    // Copied for each piece. The copies are above all pieces and lines, because pieces reach into their neighbours.
    stage::Ref<PieceSignsView> _pieceSigns;
    std::vector<stage::Ref<PieceSignsView>> _signs;
    stage::Vector2 _pictureSize{1200, 570};
    // The state of a piece, which decides the colours of the lines around it.
    struct SeamedPiece {
        bool IsMissing = false, IsExclusive = false;
        bool operator==(const SeamedPiece&) const = default;
    };
    std::vector<SeamedPiece> _seamsDrawnFor;

    STAGE_DESCRIBE(PuzzleCollectionView, (CollectionTypeView), _board, _whole, _seams, _pieceSigns, _pictureSize)
};

}  // namespace Engine
