// Cards that are won by a path from one edge to the opposite one. When a square at the first edge is daubed, a figure
// appears there, and walks as far as the daubed squares lead. If the card has won, the figure that reaches the target
// jumps to the middle of the card, and only then does the banner appear.
#pragma once

#include <optional>
#include <vector>

#include "game/room/board/card_controller.h"
#include "game/round/patterns/path_pattern.h"

namespace Engine {

// The figures of the card, and how they move. The card's template has this component in addition to its CardBaseView.
class CardPathView final : public BaseView<> {
public:
    // Seconds that a figure takes for its whole way, no matter how many squares it crosses.
    float SquareMoveTime() const { return _squareMoveTime; }
    const std::vector<stage::Ref<stage::Object>>& MovingObjects() const { return _movingObjects; }
    // The cell from which each figure comes, which may be outside the card. The figure is hidden until it steps onto
    // the card.
    const std::vector<SquareOffset>& OriginPosition() const { return _originPosition; }
    PathPatternDirection Direction() const { return _direction; }
    float ScaleDuration() const { return _scaleDuration; }
    float BingoMoveDuration() const { return _bingoMoveDuration; }
    stage::Ease BingoMoveEase() const { return _bingoMoveEase; }
    stage::Ease BingoScaleEase() const { return _bingoScaleEase; }

private:
    float _squareMoveTime = 0.3f;
    std::vector<stage::Ref<stage::Object>> _movingObjects;
    std::vector<SquareOffset> _originPosition;
    PathPatternDirection _direction = PathPatternDirection::Top;
    float _scaleDuration = 0.5f, _bingoMoveDuration = 0.5f;
    stage::Ease _bingoMoveEase = stage::Ease::OutQuad, _bingoScaleEase = stage::Ease::OutQuad;

    STAGE_DESCRIBE(CardPathView, (BaseView<>), _squareMoveTime, _movingObjects, _originPosition, _direction,
        _scaleDuration, _bingoMoveDuration, _bingoMoveEase, _bingoScaleEase)
};

class CardPathController final : public CardController {
public:
    using CardController::Redraw;
    void Redraw() override;
    void SetBingo(int bingoPlace) override;

private:
    using Route = std::vector<GridCell>;

    struct MovingObject {
        stage::Ref<stage::Object> Object;
        GridCell StartPosition, OriginPosition, CurrentPosition;
        bool IsMoving = false;
        bool IsStartPosDaubed = false;
        // The cells of the figure's current walk, in reverse order: the figure starts with the last cell in the list.
        // Empty while the figure stands still.
        Route CurrentSteps;
        stage::Tween Walk;

        GridCell ReservedPosition() const { return CurrentSteps.empty() ? CurrentPosition : CurrentSteps.front(); }
    };

    const CardPathView& Path() const { return *View()->GetObject().Find<CardPathView>(); }
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void ShowDaubed(SquareController& square, bool moves) override;

    void AddDaubed(GridCell cell, bool moves);
    // Starts a walk for each figure that can get closer to the target edge.
    void CheckPath(bool moves);
    bool IsDaubedAhead(GridCell daubed, GridCell from) const;
    void TrimWinnerSteps(Route& route) const;
    void Move(MovingObject& object, Route route, bool moves);
    void Arrive(MovingObject& object, bool moves);
    void AnimateBingo(const MovingObject& object);
    stage::Vector3 PlaceOf(const MovingObject& object, GridCell cell) const;
    bool IsTarget(GridCell cell) const;
    void ShowBanner();
    void ShowBannerUnlessFigureMayWin();

    std::vector<MovingObject> _movingObjects;
    // Daubed cells, those closest to the target edge first.
    std::vector<GridCell> _sortedDaubedPositions;
    std::shared_ptr<PathPattern> _pathPattern;
    // The winner's place that the banner will show. Set while the banner waits for a figure on its way to the target.
    std::optional<int> _awaitedPlace;
};

}  // namespace Engine
