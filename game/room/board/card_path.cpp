/*
 * Moves figures over the daubed squares of a card towards one edge. A new daub goes into a sorted
 * list, CheckPath sends a waiting figure along a route to a daubed cell ahead of it, and Arrive
 * looks for further routes when the walk ends. The banner of a bingo is held back in _awaitedPlace
 * while a figure may still reach the target. Redraw does without walks: it resets the figures and
 * replays the daubs at once.
 */
#include "game/room/board/card_path.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "framework/core/timer_service.h"
#include "game/round/bingo_feature.h"

namespace Engine {

STAGE_REGISTER(CardPathView);

namespace {

bool IsUpright(PathPatternDirection direction) {
    return direction == PathPatternDirection::Top || direction == PathPatternDirection::Bottom;
}

// Returns a number that grows with the distance from the target edge.
int Distance(GridCell cell, PathPatternDirection direction) {
    // Smaller is nearer: for Bottom, row 4 gives -4 and row 0 gives 0, while for Top, row 0 gives
    // 0 and row 4 gives 4.
    const int line = IsUpright(direction) ? cell.y : cell.x;
    return direction == PathPatternDirection::Top || direction == PathPatternDirection::Left ? line : -line;
}

int StepSize(GridCell a, GridCell b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

}  // namespace

void CardPathController::OnViewLoaded() {
    _pathPattern = GetFeature<BingoFeature>()->Pattern<PathPattern>();
    _pathPattern->InjectDirection(Path().Direction());
    const auto starts = _pathPattern->StartPositions(*Data());
    const auto& objects = Path().MovingObjects();
    const auto& origins = Path().OriginPosition();
    // The shortest of the three lists sets the number of figures: 3 objects, 2 origins and 5
    // starts make 2.
    for (std::size_t i = 0; i < std::min({objects.size(), origins.size(), starts.size()}); ++i) {
        objects[i]->Hide();
        const GridCell origin{origins[i].x, origins[i].y};
        _movingObjects.push_back(
            {.Object = objects[i], .StartPosition = starts[i], .OriginPosition = origin, .CurrentPosition = origin});
    }
    // Comes last, so that any override called by the base class finds the figures.
    CardController::OnViewLoaded();
}

void CardPathController::OnChildrenDisposed() {
    for (const MovingObject& object : _movingObjects) object.Walk.Kill();
    CardController::OnChildrenDisposed();
}

void CardPathController::Redraw() {
    CardController::Redraw();
    _sortedDaubedPositions.clear();
    for (MovingObject& object : _movingObjects) {
        // An old walk must not go on moving a figure that has been reset.
        object.Walk.Kill();
        object.Object->Hide();
        // Undo the enlargement of a figure that has won.
        object.Object->GetTransform().SetLocalScale({1, 1, 1});
        object.CurrentPosition = object.OriginPosition;
        object.CurrentSteps.clear();
        object.IsMoving = object.IsStartPosDaubed = false;
    }
    for (const auto& [position, square] : Data()->ShuffledSquares())
        if (square->IsDaubOrFree()) AddDaubed(SquarePositionUtils::ConvertToGrid(*Data(), position), false);
    CheckPath(false);
    // The figures were placed without walks, so a banner that was waiting for one is due now.
    ShowBanner();
}

void CardPathController::ShowDaubed(SquareController& square, bool moves) {
    // Set the daub first: it stays visible if the template has no image for the path.
    if (!square.View()->NeighboursComponent()) square.View()->SetDaub(*Data());
    square.View()->SetEmpty();
    SetCardEmptyViews(square.Position());
    // A square that is only redrawn is no new daub, so it must not enter the list again.
    if (!moves) return;
    AddDaubed(SquarePositionUtils::ConvertToGrid(*Data(), square.Position()), true);
    CheckPath(true);
}

void CardPathController::AddDaubed(GridCell cell, bool moves) {
    const auto farther = [this](GridCell a, GridCell b) {
        return Distance(a, _pathPattern->Direction()) < Distance(b, _pathPattern->Direction());
    };
    // Cells nearest to the target edge come first, and equal ones stay in order of arrival.
    // CheckPath thus tries the longest advance first.
    _sortedDaubedPositions.insert(std::ranges::upper_bound(_sortedDaubedPositions, cell, farther), cell);
    for (MovingObject& object : _movingObjects) {
        if (object.IsStartPosDaubed || object.StartPosition != cell) continue;
        object.IsStartPosDaubed = true;
        object.Object->Show();
        Move(object, {cell}, moves);
    }
}

bool CardPathController::IsDaubedAhead(GridCell daubed, GridCell from) const {
    return Distance(daubed, _pathPattern->Direction()) < Distance(from, _pathPattern->Direction());
}

void CardPathController::CheckPath(bool moves) {
    // Use a copy, in case the list changes during this loop.
    for (const GridCell daubed : std::vector(_sortedDaubedPositions)) {
        // Collected anew for each cell, because a figure sent off in an earlier round may have
        // changed its reserved position.
        std::vector<GridCell> reserved;
        for (const MovingObject& object : _movingObjects) reserved.push_back(object.ReservedPosition());
        if (std::ranges::find(reserved, daubed) != reserved.end()) continue;

        MovingObject* nearest = nullptr;
        Route shortest;
        for (MovingObject& object : _movingObjects) {
            // The figure must have entered the card and stand still, and the cell must be strictly
            // nearer to the edge: one level with the figure is no goal.
            if (!object.IsStartPosDaubed || object.IsMoving || !IsDaubedAhead(daubed, object.CurrentPosition)) continue;
            auto route = _pathPattern->CheckPath(*Data(), object.CurrentPosition, daubed, reserved);
            if (!route || (nearest && route->size() >= shortest.size())) continue;
            nearest = &object;
            shortest = std::move(*route);
        }
        if (!nearest) continue;
        TrimWinnerSteps(shortest);
        Move(*nearest, std::move(shortest), moves);
    }
}

// Removes the end of the path, `route[0]`, if the cell before it is just as close to the target edge. A figure wins as
// soon as it reaches that edge, so it doesn't have to walk along it.
void CardPathController::TrimWinnerSteps(Route& route) const {
    // For Top, the route (3, 0), (2, 0), (2, 1) loses its first cell, so the figure stops at (2,
    // 0).
    const auto line = [this](GridCell cell) { return IsUpright(_pathPattern->Direction()) ? cell.y : cell.x; };
    if (route.size() > 1 && line(route[0]) == line(route[1])) route.erase(route.begin());
}

stage::Vector3 CardPathController::PlaceOf(const MovingObject& object, GridCell cell) const {
    // Figures are moved in the coordinates of their parent, so the square's place is converted.
    // The cell must be on the card, as GetSquare returns null otherwise.
    const auto square = GetSquare(SquarePositionUtils::ConvertFromGrid(*Data(), cell));
    return object.Object->Parent()->GetTransform().PointToLocal(square->View()->GetTransform().Position());
}

void CardPathController::Move(MovingObject& object, Route route, bool moves) {
    object.IsMoving = true;
    object.CurrentSteps = std::move(route);
    if (!moves) {
        object.Object->GetTransform().SetLocalPosition(PlaceOf(object, object.CurrentSteps.front()));
        return Arrive(object, false);
    }
    int all = 0;
    GridCell from = object.CurrentPosition;
    std::vector<std::pair<GridCell, int>> steps;
    // Routes are stored goal first, so the walk reads them backwards.
    for (auto cell = object.CurrentSteps.rbegin(); cell != object.CurrentSteps.rend(); from = *cell++) {
        steps.emplace_back(*cell, StepSize(from, *cell));
        all += steps.back().second;
    }
    const auto walk = stage::Tween::Sequence();
    // The whole walk takes SquareMoveTime(), shared out by length: steps of 1 and 2 get a third
    // and two thirds of it. A walk of length 0 gets no time, which avoids a division by zero.
    for (const auto& [cell, size] : steps)
        walk.Append(stage::Tween::MoveLocal(object.Object, PlaceOf(object, cell),
            all == 0 ? 0 : Path().SquareMoveTime() * static_cast<float>(size) / static_cast<float>(all)));
    // The reference stays valid because figures are added only in OnViewLoaded.
    walk.OnComplete(WhileAlive([this, &object] { Arrive(object, true); }));
    object.Walk = walk;
}

bool CardPathController::IsTarget(GridCell cell) const {
    const auto targets = _pathPattern->TargetPositions(*Data());
    return std::ranges::find(targets, cell) != targets.end();
}

void CardPathController::Arrive(MovingObject& object, bool moves) {
    object.CurrentPosition = object.CurrentSteps.front();
    object.CurrentSteps.clear();
    // IsMoving stays true for a winner, so CheckPath can't send it on. If SetBingo hasn't been
    // called yet, it will find the figure here and start the animation itself.
    if (GetFeature<BingoFeature>()->CheckBingo(Data()->CardPosition) && IsTarget(object.CurrentPosition)) {
        if (moves && _awaitedPlace) AnimateBingo(object);
        return;
    }
    object.IsMoving = false;
    // Squares daubed during the walk may now be within reach.
    CheckPath(moves);
    if (moves) ShowBannerUnlessFigureMayWin();
}

void CardPathController::SetBingo(int bingoPlace) {
    _awaitedPlace = bingoPlace;
    // Empty steps mean that the figure has arrived; one that is still walking is left to Arrive.
    for (const MovingObject& object : _movingObjects)
        if (object.CurrentSteps.empty() && IsTarget(object.CurrentPosition)) return AnimateBingo(object);
    ShowBannerUnlessFigureMayWin();
}

// Shows the banner now or, if a figure may still reach the target, when that figure has arrived.
void CardPathController::ShowBannerUnlessFigureMayWin() {
    const auto mayFly = [this](const MovingObject& object) {
        return !object.CurrentSteps.empty() || IsTarget(object.CurrentPosition);
    };
    if (std::ranges::none_of(_movingObjects, mayFly)) ShowBanner();
}

void CardPathController::ShowBanner() {
    // Several paths lead here, and clearing the place makes sure that one SetBingo shows the
    // banner at most once.
    if (const auto place = std::exchange(_awaitedPlace, {})) CardController::SetBingo(*place);
}

void CardPathController::AnimateBingo(const MovingObject& object) {
    const CardPathView& view = Path();
    stage::Tween::MoveLocal(object.Object,
        object.Object->Parent()->GetTransform().PointToLocal(view.GetTransform().Position()), view.BingoMoveDuration())
        .SetEase(view.BingoMoveEase());
    stage::Tween::Scale(object.Object, 3, view.ScaleDuration())
        .SetEase(view.BingoScaleEase())
        .OnComplete([shown = object.Object] { shown->Hide(); });
    // The banner waits for the move, not for the scaling, whose end only hides the figure.
    GetTimerService()->StartTimer(view.BingoMoveDuration(), WhileAlive([this] { ShowBanner(); }), TimeMode::RealTime);
}

}  // namespace Engine
