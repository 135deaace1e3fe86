/*
 * A daub that moves enters its column's queue through Replace, and ReplaceNext handles one square
 * per column at a time: it shows the daub, lets PostReplace start the movements, and starts a
 * timer that marks the square as gone and calls the next. Columns run independently of each other.
 * Timers aren't cancelled by a redraw, so their callbacks first compare the front of the queue
 * with the square they were started for. Positions and columns count from 1, and a column's
 * positions are consecutive.
 */
#include "game/room/board/card_vertical.h"

#include <algorithm>

#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "game/round/room_config.h"

namespace Engine {

STAGE_REGISTER(CardVerticalDaubsView);
STAGE_REGISTER(CardFlaskView);
STAGE_REGISTER(CardVerticalLinesView);

void CardVerticalDaubsView::IncreaseProgress(int columnPosition, int rawProgress, int rows) {
    // With 5 rows, column 2 and progress 3 give index 7. Only this one object is shown, so the
    // caller must pass through each progress value in turn.
    const auto index = static_cast<std::size_t>((columnPosition - 1) * rows + rawProgress - 1);
    if (index < _daubedSquares.size() && _daubedSquares[index]) _daubedSquares[index]->Show();
}

void CardVerticalLinesView::IncreaseProgress(int columnPosition, int rawProgress, int) {
    const auto index = static_cast<std::size_t>(columnPosition - 1);
    if (index < _flaskViews.size() && _flaskViews[index]) _flaskViews[index]->ShowProgress(rawProgress);
}

void CardFlaskView::ShowProgress(int rawProgress) {
    // Stops the previous rise, so that two tweens don't pull the liquid to different heights.
    _moveTween.Kill();
    _moveParticlesTween.Kill();
    // Too much progress is logged and shown as the highest step: with three heights, progress 4
    // uses the third.
    if (const int steps = static_cast<int>(_height.size()); steps < rawProgress) {
        Debugger::LogError("[View][Board] _height smaller than rawProgress",
            GetObject().Name() + ", " + std::to_string(rawProgress) + ", " + std::to_string(steps));
        rawProgress = steps;
    }
    // Has to come before the lookup below, which needs at least one height and a progress of at
    // least 1.
    if (_height.empty())
        return Debugger::LogError(
            "[View][Board] _height is empty", GetObject().Name() + ", " + std::to_string(rawProgress));
    if (_animator) _animator->SetTrigger(_daubTriggerName);
    const float to = _height[static_cast<std::size_t>(rawProgress - 1)];
    if (_movedRect) _moveTween = stage::Tween::MoveAnchoredY(_movedRect, to, _moveDuration);
    if (_movedParticles) _moveParticlesTween = stage::Tween::MoveAnchoredY(_movedParticles, to, _moveDuration);
}

void CardVerticalBaseController::OnViewLoaded() {
    const auto& squares = View()->SquareViews();
    // Heights are recorded before the base class loads and before any square moves, since
    // PlaceWithout takes all its results from them.
    for (std::size_t i = 0; i < squares.size(); ++i)
        _places[static_cast<int>(i) + 1] = squares[i]->GetRect()->AnchoredPosition().y;
    CardController::OnViewLoaded();
}

void CardVerticalBaseController::OnChildrenDisposed() {
    // The sequences move the rects of the squares, so they end before the base class does its
    // part.
    _sequences.KillAllTweens();
    CardController::OnChildrenDisposed();
}

// Redraws the card after a shuffle, which has given the hidden squares other positions.
void CardVerticalBaseController::Redraw() {
    _sequences.KillAllTweens();
    // An empty queue makes the callbacks of timers that are still running return without effect.
    _columnActiveAnimation.clear();
    _daubedPositions.clear();
    for (const auto& [position, square] : Data()->ShuffledSquares()) RectOf(position).GetObject().Show();
    CardController::Redraw();
    // Squares that remain go straight to their closed-up places. Position 0 belongs to no square,
    // so only those already gone are left out.
    for (const auto& square : SquareControllers()) {
        const int position = square->Position();
        if (!HasGone(position))
            RectOf(position).SetAnchoredPosition({RectOf(position).AnchoredPosition().x, PlaceWithout(position, 0)});
    }
    // A redraw can interrupt a square before TakeAway has counted it, and this loop catches up
    // step by step. Counts are only raised here, never lowered.
    for (int column = 1; column <= Data()->Columns; ++column) {
        const auto gone = std::ranges::count_if(
            _daubedPositions, [&](int position) { return position >= FirstOf(column) && position <= LastOf(column); });
        while (_columnProgresses[column] < gone) IncreaseProgress(column);
    }
}

void CardVerticalBaseController::ShowDaubed(SquareController& square, bool moves) {
    const int position = square.Position();
    if (moves) return Replace(position);
    // A square in the queue is left alone, because hiding it now would cut off its animation.
    if (std::ranges::any_of(_columnActiveAnimation, [position](const auto& column) {
            return std::ranges::find(column.second, position) != column.second.end();
        }))
        return;
    _daubedPositions.insert(position);
    square.View()->GetObject().Hide();
}

void CardVerticalBaseController::SetCenterFreeDaub(int position) {
    GetSquare(position)->View()->SetCenter();
    GetTimerService()->StartTimer(Columns().DaubCenterDelay(), WhileAlive([this, position] {
        // Do nothing if a shuffle has moved the free square in the meantime.
        if (Data()->FindSquare(position)->Number != 0) return;
        RemoveCardMinigameToken();
        SetFreeDaub(position);
    }),
        TimeMode::RealTime);
}

void CardVerticalBaseController::ShowCenter(SquareController& square) {
    square.View()->SetEmpty();
    // The weak pointer lets the square be destroyed while the timer runs.
    const std::weak_ptr centre = std::static_pointer_cast<SquareController>(square.shared_from_this());
    GetTimerService()->StartTimer(Columns().DaubCenterDelay(), WhileAlive([this, centre] {
        // Do nothing if a shuffle has moved the free square in the meantime.
        const auto alive = centre.lock();
        if (alive && alive->Number() == 0) CardController::ShowCenter(*alive);
    }),
        TimeMode::RealTime);
}

void CardVerticalBaseController::Replace(int daubedPosition) {
    const int column = SquarePositionUtils::ConvertToGrid(*Data(), daubedPosition).x;
    auto& waiting = _columnActiveAnimation[column];
    // A square can be daubed only once: one that has gone or is already queued is ignored.
    if (HasGone(daubedPosition) || std::ranges::find(waiting, daubedPosition) != waiting.end()) return;
    waiting.push_back(daubedPosition);
    // The leaving square stays at the front until its timer ends, so a second daub finds two
    // entries and waits for ReplaceNext.
    if (waiting.size() == 1) ReplaceNext(column);
}

// Shows the daub of the next square in the column, and then removes the square.
void CardVerticalBaseController::ReplaceNext(int column) {
    const int leaving = _columnActiveAnimation[column].front();
    const auto square = GetSquare(leaving);
    square->Number() == 0 ? square->View()->SetCenter() : square->SetDaub(*Data());
    PostReplace(column, leaving);
    // With the default settings this is 0.77 seconds, 0.1 more than the longest movement, so the
    // next square starts when the column is at rest.
    GetTimerService()->StartTimer(Columns().DaubDuration(), WhileAlive([this, column, leaving] {
        auto& waiting = _columnActiveAnimation[column];
        // Do nothing if the card has been redrawn in the meantime.
        if (waiting.empty() || waiting.front() != leaving) return;
        // Must happen before the next ReplaceNext, whose target heights depend on which squares
        // have gone.
        _daubedPositions.insert(leaving);
        waiting.pop_front();
        if (!waiting.empty()) ReplaceNext(column);
    }),
        TimeMode::RealTime);
}

void CardVerticalBaseController::IncreaseProgress(int column) {
    // A column without an entry starts at 0, so its first call reports 1.
    Columns().IncreaseProgress(column, ++_columnProgresses[column], Data()->Rows);
}

void CardVerticalBaseController::TakeAway(int column, int daubedPosition) {
    const auto square = GetSquare(daubedPosition);
    // The daub stays visible for this time. The square is still at the front of the queue then,
    // unless a redraw has emptied it.
    GetTimerService()->StartTimer(Columns().MoveFromDaubDuration(), WhileAlive([this, column, daubedPosition, square] {
        const auto& waiting = _columnActiveAnimation[column];
        if (waiting.empty() || waiting.front() != daubedPosition) return;
        IncreaseProgress(column);
        square->View()->GetObject().Hide();
    }),
        TimeMode::RealTime);
}

stage::RectTransform& CardVerticalBaseController::RectOf(int position) const {
    return *View()->SquareViews().at(static_cast<std::size_t>(position - 1))->GetRect();
}

// Starts at the end where the squares gather and moves one place on for each remaining square in
// between. With 5 rows, position 2 gone and 4 leaving, position 5 passes 1 and 3 when filled from
// the top and gets the height of position 3.
float CardVerticalBaseController::PlaceWithout(int position, int daubedPosition) const {
    const int column = SquarePositionUtils::ConvertToGrid(*Data(), position).x;
    const auto stays = [&](int other) { return other != daubedPosition && !HasGone(other); };
    int place = IsFilledFromTop() ? FirstOf(column) : LastOf(column);
    if (IsFilledFromTop())
        for (int other = FirstOf(column); other < position; ++other) place += stays(other);
    else
        for (int other = LastOf(column); other > position; --other) place -= stays(other);
    return _places.at(place);
}

void CardVerticalBaseController::Move(int position, const std::vector<Step>& steps) {
    const auto sequence = stage::Tween::Sequence();
    for (const Step& step : steps)
        sequence.Append(stage::Tween::MoveAnchoredY(RectOf(position), step.Y, step.Duration));
    // Registered so that Redraw and OnChildrenDisposed can stop it halfway.
    _sequences.Register(sequence);
}

void CardVerticalUpController::PostReplace(int column, int daubedPosition) {
    TakeAway(column, daubedPosition);
    const CardVerticalView& view = Columns();
    const float height = RectOf(daubedPosition).Size().y;
    for (int position = FirstOf(column); position <= LastOf(column); ++position) {
        if (position == daubedPosition || HasGone(position)) continue;
        // The current height is the right start only because the previous movement in this column
        // has finished.
        const float from = RectOf(position).AnchoredPosition().y;
        const float to = PlaceWithout(position, daubedPosition);
        // All squares first move down a little, those above the daubed square further than those below it.
        const float back = position < daubedPosition ? 1.5f : 0.5f;
        // For a height of 100 and squares at 0, -100 and -200, daubing the middle one sends the
        // lowest to -250, then to -70, and finally to -100. The top one goes to -150 and 30, and
        // returns to 0.
        Move(position,
            {{from - back * height, view.MoveFromDaubDuration()},
                {to + height * view.MoveToDaubShift(), view.MoveToDaubDuration()}, {to, view.MoveToOriginDuration()}});
    }
}

// Unlike the upward version, this has no step back: the squares start moving while the daubed one
// is still visible. Those below it keep their places, but also dip and return.
void CardVerticalDownController::PostReplace(int column, int daubedPosition) {
    TakeAway(column, daubedPosition);
    const CardVerticalView& view = Columns();
    const float shift = RectOf(daubedPosition).Size().y * view.MoveToDaubShift();
    for (int position = FirstOf(column); position <= LastOf(column); ++position) {
        if (position == daubedPosition || HasGone(position)) continue;
        const float to = PlaceWithout(position, daubedPosition);
        // With a height of 100 and the default shift of 0.3, a square bound for -200 first goes to
        // -230.
        Move(position, {{to - shift, view.MoveToDaubDuration()}, {to, view.MoveToOriginDuration()}});
    }
}

}  // namespace Engine
