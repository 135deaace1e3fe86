// The columns of a card turn like those of a slot machine, from the old layout to the new one, and stop from left to
// right.
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/pointer.h"

namespace Engine {

// Beside the card's own view. Cards without it show the new layout at once.
class CardShuffleAnimView final : public BaseView<> {
public:
    // Where a column stands so many seconds after its start: in rows, downwards. It turns by `rows` in all.
    float Turned(float seconds, int rows) const;
    // Of one column. Seconds.
    float Length() const { return _prepareDuration + _duration + _settleDuration; }
    // Until the last column stands.
    float Length(std::size_t columns) const { return Length() + _columnDelay * (static_cast<float>(columns) - 1); }

    // `squares` column after column, each turned down by its number of rows. Nothing is left moved when it calls back.
    void Shuffle(const std::vector<stage::Ref<stage::RectTransform>>& squares, const std::vector<int>& shifts,
        std::function<void()> onComplete);

private:
    // What stands or lies over the squares, and goes while they turn.
    stage::Ref<stage::CanvasGroup> _over;
    float _overFadeTime = 0.1f;
    // Seconds from one column to the next.
    float _columnDelay = 0.1f;
    float _prepareDuration = 0.1f, _duration = 0.6f, _settleDuration = 0.1f;
    // Whole turns before the new place.
    int _shuffles = 2;
    // In rows: back before the start, and past the new place.
    float _deltaPrepareDistance = 0.25f, _outBackDistance = 0.2f;

    STAGE_DESCRIBE(CardShuffleAnimView, (BaseView<>), _over, _overFadeTime, _columnDelay, _prepareDuration, _duration,
        _settleDuration, _shuffles, _deltaPrepareDistance, _outBackDistance)
};

// On the button that chooses a card: while the player points at it, lights run down the card's columns.
class CardHighlightView final : public BaseView<>, public stage::PointerHoverHandler {
public:
    void OnPointerEnter(const stage::PointerEvent&) override { _isPointedAt = true; }
    void OnPointerExit(const stage::PointerEvent&) override { Stop(); }
    void OnUpdate() override;
    void OnDisable() override { Stop(); }

private:
    void Stop();

    // Seconds from one row to the next.
    float _stepDelay = 0.12f;
    bool _isPointedAt = false;
    float _sinceStep = 0;
    int _row = 0;

    STAGE_DESCRIBE(CardHighlightView, (BaseView<>), _stepDelay)
};

}  // namespace Engine
