// Cards whose daubed squares leave their column. The remaining squares close the gap, and a display counts those that
// have left.
#pragma once

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "framework/core/tweens_collection.h"
#include "game/room/board/card_controller.h"

namespace Engine {

// How squares move. The card's template has this component in addition to CardBaseView.
class CardVerticalView : public BaseView<> {
public:
    float DaubCenterDelay() const { return _daubCenterDelay; }
    float MoveFromDaubDuration() const { return _moveFromDaubDuration; }
    float MoveToDaubDuration() const { return _moveToDaubDuration; }
    float MoveToOriginDuration() const { return _moveToOriginDuration; }
    // How far a square moves past its new place before it returns there, as a fraction of its height.
    float MoveToDaubShift() const { return _moveToDaubShift; }
    // Seconds until the next square of the same column can leave.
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

// Columns in which an object appears for each square that has gone.
class CardVerticalDaubsView final : public CardVerticalView {
public:
    void IncreaseProgress(int columnPosition, int rawProgress, int rows) override;

private:
    // The objects, column by column.
    std::vector<stage::Ref<stage::Object>> _daubedSquares;
    STAGE_DESCRIBE(CardVerticalDaubsView, (CardVerticalView), _daubedSquares)
};

// A flask that fills by one step for each square that has gone.
class CardFlaskView final : public BaseView<> {
public:
    void ShowProgress(int rawProgress);

private:
    stage::Ref<stage::Animator> _animator;
    std::string _daubTriggerName;
    float _moveDuration = 0.4f;
    // The height of the liquid after 1, 2, … steps.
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
    void ShowDaubed(SquareController& square, bool moves) override;

    CardVerticalView& Columns() const { return *View()->GetObject().Find<CardVerticalView>(); }
    // Removes the square at this position, and moves the other squares of the column to close the gap.
    virtual void PostReplace(int column, int daubedPosition) = 0;
    // Whether the remaining squares gather at the top of their column. If false, they gather at the bottom.
    virtual bool IsFilledFromTop() const = 0;

    int FirstOf(int column) const { return Data()->Rows * (column - 1) + 1; }
    int LastOf(int column) const { return Data()->Rows * column; }
    bool HasGone(int position) const { return _daubedPositions.contains(position); }
    // Returns the height at which a square stands when the square at `daubedPosition` has also left.
    float PlaceWithout(int position, int daubedPosition) const;
    stage::RectTransform& RectOf(int position) const;
    // One movement: the height to move to, and how many seconds that takes.
    struct Step {
        float Y, Duration;
    };
    void Move(int position, const std::vector<Step>& steps);
    void TakeAway(int column, int daubedPosition);

private:
    void Replace(int daubedPosition);
    void ReplaceNext(int column);
    void IncreaseProgress(int column);

    // The height of each position, before anything has moved.
    std::map<int, float> _places;
    std::map<int, int> _columnProgresses;
    // The positions of the squares that still have to leave, by column. The first one of each column is leaving now.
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
