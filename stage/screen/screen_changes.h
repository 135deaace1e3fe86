// Finds what has changed on the screen since the last frame. If that is only a small part, only that part is drawn
// again, so a ticking clock costs next to nothing.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/painter.h"

namespace stage {

class ScreenChanges {
public:
    // Returns the changed areas in whole pixels, from the upper left corner. Empty if the frame is the same. Valid
    // until the next call.
    std::span<const Rect> Compare(std::span<const Painter::Batch> frame, Vector2 screen);
    // Call this if the last frame is no longer visible. Then all of the next frame counts as changed.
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
