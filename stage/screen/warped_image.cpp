/*
 * Draws a picture as a grid of 8 by 8 quads: Image lays it out flat, and each grid point then
 * moves by a blend of the four corner offsets, while a layout that hasn't exactly four vertices is
 * drawn unwarped.
 */
#include "stage/screen/warped_image.h"

#include "stage/scene/transform.h"
#include "stage/screen/mesh.h"

namespace stage {

STAGE_REGISTER(WarpedImage);

void WarpedImage::Build(Mesh& mesh, float pixels) const {
    // One quad would fold along its diagonal.
    constexpr int Steps = 8;
    Mesh flat;
    Image::Build(flat, pixels);
    if (flat.Vertices.size() != 4) return Image::Build(mesh, pixels);
    const Rect rect = GetRect()->LocalRect();
    // Blends four corner values, given clockwise from the lower left: x = 0 and y = 1 return b,
    // the upper left.
    const auto mix = [](const auto& a, const auto& b, const auto& c, const auto& d, float x, float y) {
        return (a * (1 - y) + b * y) * (1 - x) + (d * (1 - y) + c * y) * x;
    };
    const auto& corners = flat.Vertices;
    const auto at = [&](int column, int row) {
        const float x = static_cast<float>(column) / Steps, y = static_cast<float>(row) / Steps;
        const auto place =
            mix(corners[0].position, corners[1].position, corners[2].position, corners[3].position, x, y);
        // The bleed around the picture is pulled along.
        const Vector2 share =
            (place - rect.Min()) * Vector2{1 / std::max(rect.width, 0.001f), 1 / std::max(rect.height, 0.001f)};
        // In a rectangle 100 wide with a bleed of 10, the left edge has the share -0.1: it moves
        // by 1.1 times the left offset minus 0.1 times the right one.
        return Vertex{place + mix(LowerLeft, UpperLeft, UpperRight, LowerRight, share.x, share.y), corners[0].color,
                      mix(corners[0].texture, corners[1].texture, corners[2].texture, corners[3].texture, x, y)};
    };
    mesh.Use(flat.Runs.front().texture);
    for (int row = 0; row < Steps; ++row)
        for (int column = 0; column < Steps; ++column)
            mesh.AddQuad({at(column, row), at(column, row + 1), at(column + 1, row + 1), at(column + 1, row)});
}

}  // namespace stage
