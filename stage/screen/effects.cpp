/*
 * Builds shadows and outlines by rewriting a graphic's mesh: tinted copies go in first and the
 * unchanged original last, so that it covers them. An outline is a shadow with its copies arranged
 * in a circle. The effects keep no mesh of their own; a changed setting marks the graphics as
 * changed.
 */
#include "stage/screen/effects.h"

#include <numbers>

#include "stage/scene/object.h"
#include "stage/screen/graphic.h"

namespace stage {

STAGE_REGISTER(Shadow);
STAGE_REGISTER(Outline);

void MeshEffect::MarkChanged() {
    for (Graphic* graphic : GetObject().FindAll<Graphic>()) graphic->MarkChanged();
}

void Shadow::SetColor(Color color) {
    _color = color;
    MarkChanged();
}

void Shadow::SetDistance(Vector2 distance) {
    _distance = distance;
    MarkChanged();
}

void Shadow::AddCopies(Mesh& mesh, const std::vector<Vector2>& offsets) const {
    const Mesh original = mesh;
    const Mesh::Snap snapping = mesh.Snapping;
    mesh.Clear();
    mesh.Snapping = snapping;
    const auto add = [&](Vector2 offset, bool isShadow) {
        // Each copy's indices must point at its own vertices. With 4 vertices already in the mesh,
        // index 2 becomes 6.
        const auto firstVertex = static_cast<std::uint32_t>(mesh.Vertices.size());
        for (std::size_t run = 0; run < original.Runs.size(); ++run) {
            mesh.Use(original.Runs[run].texture);
            // A run ends where the next one begins, and the last one at the end of the indices.
            const std::size_t end =
                run + 1 < original.Runs.size() ? original.Runs[run + 1].firstIndex : original.Indices.size();
            for (std::size_t i = original.Runs[run].firstIndex; i < end; ++i)
                mesh.Indices.push_back(original.Indices[i] + firstVertex);
        }
        for (Vertex vertex : original.Vertices) {
            vertex.position += offset;
            if (isShadow) {
                // Multiplies both alphas, so the shadow of a faded picture fades too: 128 and 128
                // give 64.
                const std::uint8_t alpha = vertex.color.a;
                vertex.color = ToPixel(_color);
                vertex.color.a = static_cast<std::uint8_t>(vertex.color.a * alpha / 255);
            }
            mesh.Vertices.push_back(vertex);
        }
    };
    for (const Vector2 offset : offsets) add(offset, true);
    add({}, false);
}

void Outline::Apply(Mesh& mesh) const {
    // The number of copies that form an outline. With fewer, the outline wouldn't look smooth.
    constexpr int Copies = 16;
    // Only the length of the distance counts, not its direction: (3, -4) has the length 5 and
    // gives a width of about 3.5.
    const float width = Distance().Length() / std::numbers::sqrt2_v<float>;
    std::vector<Vector2> offsets;
    for (int i = 0; i < Copies; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Copies;
        offsets.push_back(Vector2{std::cos(angle), std::sin(angle)} * width);
    }
    AddCopies(mesh, offsets);
}

}  // namespace stage
