/*
 * Moves the letters of a text onto a curve and turns each one to follow the curve's slope. Apply
 * copies the flat positions first, works out each letter's place on the curve from that copy, and
 * writes the result into the mesh. A letter is moved and turned as a whole, so it keeps its shape.
 */
#include "framework/ui/widgets/warp_rich_text.h"

#include "stage/scene/object.h"
#include "stage/screen/text.h"
#include "stage/screen/text_places.h"
#include "stage/screen/theme.h"

namespace Foundation {

STAGE_REGISTER(WarpRichText);

namespace {

// How far ahead the slope is measured, as a fraction of the text's width.
constexpr float Ahead = 0.0001f;

}  // namespace

void WarpRichText::Apply(stage::Mesh& mesh) const {
    const auto* label = Find<stage::Text>();
    if (!label || mesh.IsEmpty()) return;
    mesh.Snapping = stage::Mesh::Snap::None;
    std::vector<stage::Vector2> points;
    for (const stage::Vertex& vertex : mesh.Vertices) points.push_back(vertex.position);
    const stage::Rect bounds = stage::Rect::Around(points);
    const stage::TextPlaces places(*label);
    const stage::Font& font = label->GetFont() ? *label->GetFont() : *stage::Theme::Current().DefaultFont();
    const float baseline = font.Descent() / font.LineHeight();

    // Each letter has four consecutive vertices.
    for (std::size_t first = 0; first + 4 <= mesh.Vertices.size(); first += 4) {
        const stage::Vector2 center = (points[first] + points[first + 2]) * 0.5f;
        const stage::Rect line = places.CaretAt(places.PlaceAt(center));
        // The letter turns around this point on the baseline of its own line, so text with several
        // lines bends line by line.
        const stage::Vector2 foot{center.x, line.y + line.height * baseline};
        // With bounds from 10 to 210, a letter centred at 60 gets 0.25, where the default curve is
        // 2 high.
        const float at = bounds.width > 0 ? (center.x - bounds.x) / bounds.width : 0;
        const float height = VertexCurve.Evaluate(at) * CurveScale;
        const stage::Vector2 slope{Ahead * bounds.width, VertexCurve.Evaluate(at + Ahead) * CurveScale - height};
        // A slope of length zero can't be normalized, so the letter then stays upright.
        const stage::Vector2 along = slope.Length() > 0 ? slope * (1 / slope.Length()) : stage::Vector2{1, 0};
        for (std::size_t i = first; i < first + 4; ++i) {
            const stage::Vector2 way = points[i] - foot;
            mesh.Vertices[i].position =
                foot + stage::Vector2{along.x * way.x - along.y * way.y, along.y * way.x + along.x * way.y + height};
        }
    }
}

}  // namespace Foundation
