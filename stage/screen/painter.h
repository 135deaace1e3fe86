// Gathers what all graphics draw into a few large batches, for a window or a screenshot.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/mesh.h"

namespace stage {

class Painter {
public:
    explicit Painter(Stage& stage);

    // One picture or text within a batch.
    struct Piece {
        Rect place;
        std::uint32_t firstVertex = 0, firstIndex = 0;
    };

    // Triangles with the same texture. Positions are in pixels from the upper left corner of the screen.
    struct Batch {
        std::shared_ptr<const Texture> texture;
        // The visible area: upper left corner and size. y points down.
        std::optional<Rect> clip;
        std::vector<Vertex> vertices;
        std::vector<std::uint32_t> indices;
        // The pictures and texts in this batch. A later graphic may join the batch if it doesn't touch anything that
        // was drawn after the batch.
        std::vector<Piece> pieces;
        Rect bounds;
    };
    // Returns the batches that draw the current screen. They are valid until the next call.
    std::span<const Batch> Paint();

private:
    struct Shown {
        const DrawList::Item* item;
        bool isMoving = false;
    };
    // Checks whether a graphic has changed, and if so, builds its mesh again.
    void Build(Shown& shown);
    // Builds the mesh if the graphic has changed, or if some of its pictures were missing the last time. Otherwise does
    // nothing.
    void Complete(Shown& shown);
    void Add(Shown& shown);
    Batch& BatchFor(const std::shared_ptr<const Texture>& texture, const std::optional<Rect>& clip, Rect place);

    std::vector<Shown> _shown;
    std::vector<Batch> _batches;
    std::size_t _count = 0;
    std::vector<Vector2> _points;
};

}  // namespace stage
