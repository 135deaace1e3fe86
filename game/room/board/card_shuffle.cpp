/*
 * Squares are moved by a single tween whose value is the time since the start. For each frame,
 * Turned converts that time into a distance for each column, and the square's row follows from the
 * distance modulo the number of rows. The layout group is off and a mask is on until the tween
 * completes. The highlight works separately, frame by frame, while the pointer is over its button.
 */
#include "game/room/board/card_shuffle.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "game/room/board/card_view.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/motion/tween.h"
#include "stage/widgets/layout.h"

namespace Engine {

STAGE_REGISTER(CardShuffleAnimView);
STAGE_REGISTER(CardHighlightView);

namespace {

// Eases in and out. `part` is how much of the time has passed, from 0 to 1.
float Smooth(float part) {
    part = std::clamp(part, 0.0f, 1.0f);
    return part * part * (3 - 2 * part);
}

// A phase without length counts as finished, which also avoids a division by zero.
float Part(float seconds, float length) { return length > 0 ? seconds / length : 1; }

}  // namespace

float CardShuffleAnimView::Turned(float seconds, int rows) const {
    const auto target = static_cast<float>(rows);
    const float start = -_deltaPrepareDistance, end = target + _outBackDistance;
    if (seconds < _prepareDuration) return start * Smooth(Part(seconds, _prepareDuration));
    seconds -= _prepareDuration;
    if (seconds < _duration) return start + (end - start) * Smooth(Part(seconds, _duration));
    return end + (target - end) * Smooth(Part(seconds - _duration, _settleDuration));
}

void CardShuffleAnimView::Shuffle(const std::vector<stage::Ref<stage::RectTransform>>& squares,
    const std::vector<int>& shifts, std::function<void()> onComplete) {
    if (squares.empty() || shifts.empty()) return onComplete();
    stage::Object& holder = *squares.front()->GetObject().Parent();
    auto* const layout = holder.Find<stage::LayoutGroup>();
    // An active layout group could put the squares back while the tween moves them.
    if (layout) layout->SetEnabled(false);
    const stage::Ref<stage::Mask> mask = &holder.Add<stage::Mask>();

    const std::size_t rows = squares.size() / shifts.size();
    std::vector<stage::Vector2> places;
    for (const auto& square : squares) places.push_back(square->AnchoredPosition());
    const float step = rows > 1 ? places[0].y - places[1].y : 0;
    // A square that leaves at the bottom reappears at the top.
    const auto show = [this, squares, shifts, places, rows, step](float seconds) {
        for (std::size_t i = 0; i < rows * shifts.size(); ++i) {
            const std::size_t column = i / rows, top = column * rows;
            // Full turns don't change where a square ends: with 5 rows and a shift of 3 it moves
            // 13 rows, so row 1 ends in row 4.
            const int turns = shifts[column] + _shuffles * static_cast<int>(rows);
            const float turned = Turned(seconds - _columnDelay * static_cast<float>(column), turns);
            const auto ring = static_cast<float>(rows);
            // The added half row makes a square wrap when it is half a row past the last one. With
            // 5 rows, the last square after 0.6 rows gives 5.1, wraps to 0.1, and stands 0.4 rows
            // above the top row.
            float row = std::fmod(static_cast<float>(i - top) + turned + 0.5f, ring);
            if (row < 0) row += ring;
            if (squares[i]) squares[i]->SetAnchoredPosition({places[i].x, places[top].y - (row - 0.5f) * step});
        }
    };
    const float length = Length(shifts.size());
    const auto fadeOverlay = [this](float alpha) {
        if (_overlay) Tweens().Register(stage::Tween::Fade(_overlay, alpha, _overlayFadeTime));
    };
    fadeOverlay(0);
    // The ease has to be linear, because `show` takes the value as seconds and Turned does its own
    // easing.
    Tweens().Register(
        stage::Tween::Value(0.0f, length, length, show)
            .SetEase(stage::Ease::Linear)
            .SetTarget(this)
            .OnComplete([fadeOverlay, squares, places, mask, layout = stage::Ref<stage::LayoutGroup>(layout),
                            onComplete = std::move(onComplete)] {
                for (std::size_t i = 0; i < squares.size(); ++i)
                    if (squares[i]) squares[i]->SetAnchoredPosition(places[i]);
                if (mask) mask->Destroy();
                if (layout) layout->SetEnabled(true);
                fadeOverlay(1);
                onComplete();
            }));
}

void CardHighlightView::OnUpdate() {
    const auto* const card = _isPointedAt ? GetObject().FindInParents<CardBaseView>() : nullptr;
    // Time also adds up while nothing is pointed at, so the first lights usually appear as soon as
    // the pointer enters.
    _sinceStep += stage::Get<stage::Clock>().DeltaTime();
    if (!card || !card->Data() || _sinceStep < _stepDelay) return;
    _sinceStep = 0;
    const int rows = card->Data()->Rows;
    int index = 0;
    for (const auto& square : card->SquareViews()) {
        // The light in each column is one row behind the light in the column to its left.
        const int column = index / rows, row = index++ % rows;
        const auto& light = square->ShuffleComponent();
        // With 5 rows and _row 2, the lights are in row 2 of the first column, row 1 of the
        // second, row 0 of the third and row 4 of the fourth.
        if (!light || (row + column) % rows != _row) continue;
        // Restart the clip.
        light->Hide();
        light->Show();
    }
    _row = (_row + 1) % std::max(rows, 1);
}

void CardHighlightView::Stop() {
    // _row is kept, so the lights go on from the same step next time.
    _isPointedAt = false;
    const auto* const card = GetObject().FindInParents<CardBaseView>();
    if (!card) return;
    for (const auto& square : card->SquareViews())
        if (square && square->ShuffleComponent()) square->ShuffleComponent()->Hide();
}

}  // namespace Engine
