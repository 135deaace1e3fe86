// Gathers what all graphics draw into few large batches, whoever then puts them on the screen.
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

    // Positions in pixels from the upper left corner of the screen.
    struct Batch {
        std::shared_ptr<const Texture> texture;
        // The upper left corner, and sizes to the right and down.
        std::optional<Rect> clip;
        std::vector<Vertex> vertices;
        std::vector<std::uint32_t> indices;
        // Something drawn later may join when it touches none of what came between.
        std::vector<Piece> pieces;
        Rect bounds;
    };
    // The screen as it is now. Good until the next call.
    std::span<const Batch> Paint();

private:
    struct Shown {
        const DrawList::Item* item;
        bool isMoving = false;
    };
    // What the graphic shows, where that has changed.
    void Build(Shown& shown);
    // The same again, when a picture was missing.
    void Complete(Shown& shown);
    void Add(Shown& shown);
    Batch& BatchFor(const std::shared_ptr<const Texture>& texture, const std::optional<Rect>& clip, Rect place);

    std::vector<Shown> _shown;
    std::vector<Batch> _batches;
    std::size_t _count = 0;
    std::vector<Vector2> _points;
};

}  // namespace stage
