// The two ways to draw a set: things on a shelf, and a jigsaw. In both each collectible has a cell, in the order in
// which doubles of one become the next.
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

// What stands on a piece or in its gap, where the cell itself has no signs.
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
    // More than before pops up, among stars.
    void SetCount(std::int64_t count);
    // On a piece, which shows its count only meanwhile.
    void ShowAmount(bool isShown);
    void OnPointerEnter(const stage::PointerEvent&) override { SetHovered(true); }
    void OnPointerExit(const stage::PointerEvent&) override { SetHovered(false); }
    std::int64_t Count() const { return _shownCount; }
    // Says "New", or how many more there are.
    void ShowWon(std::int64_t amount, bool isNew);
    // It falls into its place.
    void Drop();
    // How far the thing, and the plate with its name, stay away from the sides.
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
    // In place of the picture while it is missing. Without one its outline shows.
    stage::Ref<stage::Text> _number;

    bool _isExclusive = false;
    std::int64_t _shownCount = -1;
    stage::Tween _fading;

    STAGE_DESCRIBE(CollectibleCellView, (BaseView<>), _button, _collectible, _plate, _name, _countText, _moreText,
        _count, _new, _more, _exclusive, _picture, _stars, _number)
};

// Three of them hop over, and then the next one has its new count. Seconds until that has happened.
float PlayTrade(stage::Object& layer, const stage::Ref<CollectibleCellView>& from, std::int64_t left,
    const stage::Ref<CollectibleCellView>& to, std::int64_t next);

class CollectionTypeView : public BaseView<CollectionData> {
public:
    // Some of one have become one or more of the next.
    struct Trade {
        std::size_t From = 0;
        std::int64_t Left = 0, Next = 0;
    };

    const std::vector<stage::Ref<CollectibleCellView>>& Cells() const { return _cells; }
    virtual void SetSize(std::size_t count);
    // As Data() says. Arrows and seams follow.
    virtual void ShowCounts();

    // One after the other, and then calls back.
    void PlayTrades(const std::vector<Trade>& trades, std::function<void()> onComplete);

    void OnRectResized() override { Arrange(); }

protected:
    // Places all cells in the view's rectangle.
    virtual void Arrange() = 0;

private:
    // What the others are copied from.
    stage::Ref<CollectibleCellView> _cell;
    std::vector<stage::Ref<CollectibleCellView>> _cells;

    STAGE_DESCRIBE(CollectionTypeView, (BaseView<CollectionData>), _cell)
};

// Where the things of a shelf stand: row by row, every second from right to left, so that each stands beside the next.
struct ShelfPlace {
    int Column = 0, Row = 0;
    bool operator==(const ShelfPlace&) const = default;
};
ShelfPlace PlaceOnShelf(int index, int columns);

// Between two things: makes one of the second from doubles of the first.
class TradeArrowView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _button;

    // Green, or of wood while nothing can be traded.
    void SetOpen(bool isOpen);
    // Degrees; 0 points to the right.
    void PointTo(float direction) { _sign->SetLocalRotation({0, 0, direction}); }

private:
    stage::Ref<stage::Object> _open, _closed;
    stage::Ref<stage::Transform> _sign;

    STAGE_DESCRIBE(TradeArrowView, (BaseView<>), _button, _open, _closed, _sign)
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
    // Wherever the player may trade.
    bool HasArrows() const;

    // A single board has a cabinet of its own height, in the middle.
    stage::Ref<stage::RectTransform> _cabinet;
    // Copied for each row, and for each pair of neighbours.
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
    // What the pieces are cut from.
    void SetPostcard(std::shared_ptr<const stage::Sprite> postcard);

private:
    void Arrange() override;

    // As large as the picture, in the view's middle.
    stage::Ref<stage::RectTransform> _board;
    // Below the pieces lies the whole picture as soon as there is one, and above them the lines between them.
    stage::Ref<stage::Image> _whole, _seams;
    // Copied for each piece. Above all of them and the lines, since pieces reach into their neighbours.
    stage::Ref<PieceSignsView> _pieceSigns;
    std::vector<stage::Ref<PieceSignsView>> _signs;
    stage::Vector2 _pictureSize{1200, 570};
    // What the lines between them tell.
    struct SeamedPiece {
        bool IsMissing = false, IsExclusive = false;
        bool operator==(const SeamedPiece&) const = default;
    };
    std::vector<SeamedPiece> _seamsDrawnFor;

    STAGE_DESCRIBE(PuzzleCollectionView, (CollectionTypeView), _board, _whole, _seams, _pieceSigns, _pictureSize)
};

}  // namespace Engine
