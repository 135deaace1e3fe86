// The coloured, textured triangles that a graphic is drawn with.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/texture.h"

namespace stage {

struct Vertex {
    Vector2 position;
    Pixel color;
    // The position in the texture, as fractions of its size, from its upper left corner.
    Vector2 texture;
};

class Mesh {
public:
    // Successive triangles with the same texture.
    struct Run {
        std::shared_ptr<const Texture> texture;
        std::uint32_t firstIndex = 0;
    };

    // How to move a graphic to whole pixels, so that it is sharp: not at all, each corner by itself, or the graphic as
    // a whole. Ignored while the graphic is rotated or moving.
    enum class Snap { None, Corners, Origin };
    Snap Snapping = Snap::None;

    void Clear();
    bool IsEmpty() const { return Indices.empty(); }

    // Sets the texture for everything that is added after this.
    void Use(const std::shared_ptr<const Texture>& texture);
    // Adds a rectangle. `part` is in pixels of the texture, from its lower left corner.
    void AddQuad(Rect where, Rect part, Pixel color);
    // Adds only the part of the rectangle that is inside `room`.
    void AddQuad(Rect where, Rect part, Pixel color, Rect room);
    void AddQuad(const Vertex (&corners)[4]);
    void AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c);

    std::vector<Vertex> Vertices;
    std::vector<std::uint32_t> Indices;
    std::vector<Run> Runs;
};

}  // namespace stage
