// Cards whose covered squares leave their column: the rest closes the gap, and a progress display counts what has gone.
#pragma once

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "framework/core/tweens_collection.h"
#include "game/room/board/card_controller.h"

namespace Engine {

// Beside the card's own view.
class CardVerticalView : public BaseView<> {
public:
    float DaubCenterDelay() const { return _daubCenterDelay; }
    float MoveFromDaubDuration() const { return _moveFromDaubDuration; }
    float MoveToDaubDuration() const { return _moveToDaubDuration; }
    float MoveToOriginDuration() const { return _moveToOriginDuration; }
    // By so much of its height a square passes its new place.
    float MoveToDaubShift() const { return _moveToDaubShift; }
    // Until the next square of the same column may go.
    float DaubDuration() const {
        return _moveFromDaubDuration + _moveToDaubDuration + _moveToOriginDuration + _betweenDaubDuration;
    }

    // Column and progress are counted from 1.
    virtual void IncreaseProgress(int columnPosition, int rawProgress, int rows) = 0;

private:
    float _daubCenterDelay = 5;
    float _moveFromDaubDuration = 0.2f, _moveToDaubDuration = 0.22f, _moveToOriginDuration = 0.25f;
    float _moveToDaubShift = 0.3f;
    float _betweenDaubDuration = 0.1f;

    STAGE_DESCRIBE(CardVerticalView, (BaseView<>), _daubCenterDelay, _moveFromDaubDuration, _moveToDaubDuration,
        _moveToOriginDuration, _moveToDaubShift, _betweenDaubDuration)
};

// One object appears for each square that has gone.
class CardVerticalDaubsView final : public CardVerticalView {
public:
    void IncreaseProgress(int columnPosition, int rawProgress, int rows) override;

private:
    // Column after column.
    std::vector<stage::Ref<stage::Object>> _daubedSquares;
    STAGE_DESCRIBE(CardVerticalDaubsView, (CardVerticalView), _daubedSquares)
};

// Fills up, a step for each square that has gone.
class CardFlaskView final : public BaseView<> {
public:
    void ShowProgress(int rawProgress);

private:
    stage::Ref<stage::Animator> _animator;
    std::string _daubTriggerName;
    float _moveDuration = 0.4f;
    // Where the filling lies with progress 1, 2…
    std::vector<float> _height;
    stage::Ref<stage::RectTransform> _movedRect, _movedParticles;
    stage::Tween _moveTween, _moveParticlesTween;

    STAGE_DESCRIBE(
        CardFlaskView, (BaseView<>), _animator, _daubTriggerName, _moveDuration, _height, _movedRect, _movedParticles)
};

class CardVerticalLinesView final : public CardVerticalView {
public:
    void IncreaseProgress(int columnPosition, int rawProgress, int rows) override;

private:
    std::vector<stage::Ref<CardFlaskView>> _flaskViews;
    STAGE_DESCRIBE(CardVerticalLinesView, (CardVerticalView), _flaskViews)
};

class CardVerticalBaseController : public CardController {
public:
    using CardController::Redraw;
    void Redraw() override;

protected:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void SetCenterFreeDaub(int position) override;
    void ShowCenter(SquareController& square) override;
    void ShowCovered(SquareController& square, bool moves) override;

    CardVerticalView& Columns() const { return *View()->GetObject().Find<CardVerticalView>(); }
    // The square at this position goes, and those that stay close the gap.
    virtual void PostReplace(int column, int daubedPosition) = 0;
    // Which end of its column stays filled.
    virtual bool IsFilledFromTop() const = 0;

    int FirstOf(int column) const { return Data()->Rows * (column - 1) + 1; }
    int LastOf(int column) const { return Data()->Rows * column; }
    bool HasGone(int position) const { return _daubedPositions.contains(position); }
    // Where a square stands once this one has gone too.
    float PlaceWithout(int position, int daubedPosition) const;
    stage::RectTransform& RectOf(int position) const;
    // Moves one after the other: to a place, and how long it takes.
    struct Step {
        float Y, Duration;
    };
    void Move(int position, const std::vector<Step>& steps);
    void TakeAway(int column, int daubedPosition);

private:
    void Replace(int daubedPosition);
    void ReplaceNext(int column);
    void IncreaseProgress(int column);

    // By position, before anything has moved.
    std::map<int, float> _places;
    std::map<int, int> _columnProgresses;
    // By column: who goes, the first one now.
    std::map<int, std::deque<int>> _columnActiveAnimation;
    std::set<int> _daubedPositions;
    TweensCollection _sequences;
};

class CardVerticalUpController final : public CardVerticalBaseController {
    void PostReplace(int column, int daubedPosition) override;
    bool IsFilledFromTop() const override { return true; }
};

class CardVerticalDownController final : public CardVerticalBaseController {
    void PostReplace(int column, int daubedPosition) override;
    bool IsFilledFromTop() const override { return false; }
};

}  // namespace Engine
