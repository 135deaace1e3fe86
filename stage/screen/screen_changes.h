// What of the screen looks different from the last frame, so that only this is drawn again: a clock that ticks costs
// next to nothing.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/painter.h"

namespace stage {

class ScreenChanges {
public:
    // In whole pixels from the upper left corner; none when the frame is the same. Good until the next call.
    std::span<const Rect> Compare(std::span<const Painter::Batch> frame, Vector2 screen);
    // The player does not see that frame any more: all of the next one is new.
    void Forget() { _isKnown = false; }

private:
    struct Piece {
        std::uint64_t look = 0;
        Rect place;
    };
    void Gather(std::span<const Painter::Batch> frame);
    void Add(Rect place);

    std::vector<Piece> _pieces, _before;
    std::vector<Rect> _areas;
    bool _isKnown = false;
};

}  // namespace stage
