/*
 * Collects the vertices and indices of triangles, in runs that share a texture. Use starts a run
 * at the current end of Indices, and whatever is added next belongs to it, so Use must come before
 * the first quad. The quad functions that take rectangles turn pixels of the texture into
 * fractions and pass on four corners.
 */
#include "stage/screen/mesh.h"

namespace stage {

void Mesh::Clear() {
    Vertices.clear();
    Indices.clear();
    Runs.clear();
    Snapping = Snap::None;
}

void Mesh::Use(const std::shared_ptr<const Texture>& texture) {
    if (!Runs.empty() && Runs.back().texture == texture) return;
    Runs.push_back({texture, static_cast<std::uint32_t>(Indices.size())});
}

void Mesh::AddQuad(Rect where, Rect part, Pixel color) {
    const Vector2 size = Runs.back().texture->Size();
    const float left = part.x / size.x, right = part.Max().x / size.x;
    // Fractions count from the top, so y is turned over: in a texture 100 high, a part from 10 to
    // 30 has its bottom at 0.9 and its top at 0.7.
    const float bottom = 1 - part.y / size.y, top = 1 - part.Max().y / size.y;
    const Vector2 min = where.Min(), max = where.Max();
    AddQuad({{min, color, {left, bottom}}, {{min.x, max.y}, color, {left, top}}, {max, color, {right, top}},
        {{max.x, min.y}, color, {right, bottom}}});
}

void Mesh::AddQuad(Rect where, Rect part, Pixel color, Rect room) {
    const Vector2 min{std::max(where.x, room.x), std::max(where.y, room.y)};
    const Vector2 max{std::min(where.Max().x, room.Max().x), std::min(where.Max().y, room.Max().y)};
    // This also catches a `where` without width or height, which would make the density below
    // divide by zero.
    if (min.x >= max.x || min.y >= max.y) return;
    const Vector2 density{part.width / where.width, part.height / where.height};
    AddQuad(Rect::FromCorners(min, max),
        Rect::FromCorners(part.Min() + (min - where.Min()) * density, part.Min() + (max - where.Min()) * density),
        color);
}

void Mesh::AddQuad(const Vertex (&corners)[4]) {
    const auto first = static_cast<std::uint32_t>(Vertices.size());
    Vertices.insert(Vertices.end(), std::begin(corners), std::end(corners));
    for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) Indices.push_back(first + corner);
}

void Mesh::AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c) {
    for (const Vertex* corner : {&a, &b, &c}) {
        Indices.push_back(static_cast<std::uint32_t>(Vertices.size()));
        Vertices.push_back(*corner);
    }
}

}  // namespace stage
