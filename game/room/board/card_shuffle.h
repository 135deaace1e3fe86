// Animates a shuffle: the columns of the card turn like those of a slot machine, and stop from left to right.
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/pointer.h"

namespace Engine {

// Turns the columns of a card that is shuffled. The card's template has this component in addition to CardBaseView.
// Cards without it show the new layout immediately.
class CardShuffleAnimView final : public BaseView<> {
public:
    // Returns how many rows a column has moved down this many seconds after its start. `rows` is the whole distance.
    float Turned(float seconds, int rows) const;
    // Seconds for one column.
    float Length() const { return _prepareDuration + _duration + _settleDuration; }
    // Seconds until the last column stops.
    float Length(std::size_t columns) const { return Length() + _columnDelay * (static_cast<float>(columns) - 1); }

    // Only plays the animation. When it calls back, all squares are in their original places again, and the caller has
    // to redraw them with their new numbers. `squares` are sorted by column. `shifts` says how many rows each column
    // turns down.
    void Shuffle(const std::vector<stage::Ref<stage::RectTransform>>& squares, const std::vector<int>& shifts,
        std::function<void()> onComplete);

private:
    // Everything that covers the squares. It is hidden while they turn.
    stage::Ref<stage::CanvasGroup> _overlay;
    float _overlayFadeTime = 0.1f;
    // Seconds between the starts of two columns.
    float _columnDelay = 0.1f;
    float _prepareDuration = 0.1f, _duration = 0.6f, _settleDuration = 0.1f;
    // Full turns before a column reaches its new place.
    int _shuffles = 2;
    // How far a column first moves back, and how far it goes beyond its new place, in rows.
    float _deltaPrepareDistance = 0.25f, _outBackDistance = 0.2f;

    STAGE_DESCRIBE(CardShuffleAnimView, (BaseView<>), _overlay, _overlayFadeTime, _columnDelay, _prepareDuration,
        _duration, _settleDuration, _shuffles, _deltaPrepareDistance, _outBackDistance)
};

// A component of the button that chooses a card. While the player points at it, lights run down the card's columns.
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
