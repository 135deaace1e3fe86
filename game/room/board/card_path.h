// Cards that are won by a way from one edge to the opposite one. Somebody waits at each start and goes as far as the
// covered squares reach; who arrives on a card that won leaps into its middle, and only then the banner comes.
#pragma once

#include <optional>
#include <vector>

#include "game/room/board/card_controller.h"
#include "game/round/patterns/path_pattern.h"

namespace Engine {

// Beside the card's own view.
class CardPathView final : public BaseView<> {
public:
    // For one whole walk, however long it is.
    float SquareMoveTime() const { return _squareMoveTime; }
    const std::vector<stage::Ref<stage::Object>>& MovingObjects() const { return _movingObjects; }
    // Where each of them waits; that need not be on the card.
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
        // From the cell where it is going back to the one next to it; empty while it stands.
        Route CurrentSteps;
        stage::Tween Walk;

        GridCell ReservedPosition() const { return CurrentSteps.empty() ? CurrentPosition : CurrentSteps.front(); }
    };

    const CardPathView& Path() const { return *View()->GetObject().Find<CardPathView>(); }
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void ShowCovered(SquareController& square, bool moves) override;

    void Cover(GridCell cell, bool moves);
    // Sends off whoever can get further.
    void CheckPath(bool moves);
    bool IsDaubedAhead(GridCell daubed, GridCell from) const;
    void TrimWinnerSteps(Route& route) const;
    void Move(MovingObject& object, Route route, bool moves);
    void Arrive(MovingObject& object, bool moves);
    void AnimateBingo(const MovingObject& object);
    stage::Vector3 PlaceOf(const MovingObject& object, GridCell cell) const;
    bool IsTarget(GridCell cell) const;
    void ShowBanner();
    void ShowBannerUnlessOneMayFly();

    std::vector<MovingObject> _movingObjects;
    // Those next to the target edge first.
    std::vector<GridCell> _sortedDaubedPositions;
    std::shared_ptr<PathPattern> _pathPattern;
    // For the banner, while that waits for whoever is on his way to the target.
    std::optional<int> _awaitedPlace;
};

}  // namespace Engine
