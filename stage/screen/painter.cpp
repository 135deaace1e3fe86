/*
 * Turns the draw list into batches of triangles in screen pixels. Paint works in passes over the
 * shown graphics: Build renews meshes that are out of date, Complete builds those again that still
 * lacked pictures, and Add moves the vertices to the screen and hands them to batches. Meshes stay
 * with their graphics between frames, while batches are filled anew in each call. The passes share
 * _shown, which points into the draw list, and _count, which tells how many entries of _batches
 * are in use.
 */
#include "stage/screen/painter.h"

#include <ranges>

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/graphic.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/surface.h"

namespace stage {

namespace {

// How many of the latest batches are checked when a picture or text is added. It may be able to join one of them, so
// that no new batch is needed.
constexpr std::size_t LookBack = 12;

bool Holds(const Rect& outer, const Rect& inner) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.Max().x <= outer.Max().x && inner.Max().y <= outer.Max().y;
}

// Moves corners to whole pixels. A line that is thinner than a pixel becomes one pixel wide, so that it doesn't
// disappear.
void SnapCorners(std::span<Vector2> points) {
    const Rect before = Rect::Around(points);
    const Vector2 middle = before.Center();
    const auto snap = [](float value, float size, float center) {
        // Rounding both ends of a line from 10.1 to 10.4 would give 10 twice. Its middle is 10.25,
        // so the ends become 10 and 11 instead.
        return size >= 1 ? std::round(value) : std::floor(center) + (value > center ? 1.0f : 0.0f);
    };
    for (Vector2& point : points)
        point = {snap(point.x, before.width, middle.x), snap(point.y, before.height, middle.y)};
}

}  // namespace

Painter::Painter(Stage& stage) { stage.Get<PicturePages>(); }

std::span<const Painter::Batch> Painter::Paint() {
    auto& pages = Get<PicturePages>();
    pages.Tidy();
    _shown.clear();
    for (const DrawList::Item& item : Get<DrawList>().Items())
        if (item.alpha > 0 && item.graphic->GetRect()) _shown.push_back({&item});
    const auto forEach = [&](void (Painter::*work)(Shown& shown)) {
        for (Shown& shown : _shown) {
            try {
                (this->*work)(shown);
            } catch (...) {
                // One graphic that fails must not stop the others. Its mesh is emptied, because it
                // may be half built, and Add then skips it.
                const Graphic& graphic = *shown.item->graphic;
                LogCurrentException("drawing " + graphic.GetObject().Path());
                graphic.DrawnNow().mesh.Clear();
            }
        }
    };
    // Building the meshes can queue pictures that aren't on a page yet. They are drawn together
    // after the first pass, and only if there were any does a second pass fill the gaps.
    pages.BeginQueuing();
    forEach(&Painter::Build);
    if (pages.DrawQueued()) forEach(&Painter::Complete);
    _count = 0;
    forEach(&Painter::Add);
    // Release the textures that only earlier frames have used.
    for (std::size_t i = _count; i < _batches.size(); ++i) _batches[i].texture.reset();
    return std::span(_batches).first(_count);
}

void Painter::Build(Shown& shown) {
    const Graphic& graphic = *shown.item->graphic;
    const RectTransform& rect = *graphic.GetRect();
    const Matrix& world = rect.ToWorld();
    // The longer axis decides, so that a graphic that is stretched in one direction is sharp in
    // that direction too.
    const float pixels = std::max(world.x.XY().Length(), world.y.XY().Length()) * Camera::PixelsPerUnit();
    Graphic::Drawn& drawn = graphic.DrawnNow();
    // The version is stored at once, so a graphic counts as moving only in the first Paint after a
    // change. The next Paint finds the same version and may snap it to whole pixels.
    shown.isMoving = drawn.place != rect.Version();
    drawn.place = rect.Version();
    // While a graphic grows or shrinks, scale its earlier drawing. Draw the graphic again only if it has become much
    // larger or smaller.
    const bool isSharp =
        drawn.pixels == pixels || (shown.isMoving && pixels < drawn.pixels * 1.5f && pixels > drawn.pixels * 0.6f);
    // A mesh built for 10 pixels per unit is kept while the graphic moves at more than 6 and less
    // than 15. Once it rests, any value other than 10 builds it again.
    if (drawn.look == graphic.Look() && drawn.content == graphic.ContentVersion() &&
        drawn.generation == Get<PicturePages>().Generation() && isSharp)
        return;
    drawn.look = graphic.Look();
    drawn.content = graphic.ContentVersion();
    drawn.pixels = pixels;
    // 0 marks the mesh as unfinished. Complete works only on such meshes, and the mark stays if
    // building throws, so the second pass can try again.
    drawn.generation = 0;
    Complete(shown);
}

void Painter::Complete(Shown& shown) {
    const Graphic& graphic = *shown.item->graphic;
    Graphic::Drawn& drawn = graphic.DrawnNow();
    if (drawn.generation != 0) return;
    drawn.mesh.Clear();
    if (!(drawn.pixels > 0)) return;
    graphic.BuildWithEffects(drawn.mesh, drawn.pixels);
    // These bounds are in the graphic's own space, so Add can test four corners before it converts
    // every vertex.
    drawn.bounds = Rect::Around(drawn.mesh.Vertices | std::views::transform(&Vertex::position));
    auto& pages = Get<PicturePages>();
    drawn.generation = pages.TakeIncomplete() ? 0 : pages.Generation();
}

void Painter::Add(Shown& shown) {
    const DrawList::Item& item = *shown.item;
    const Graphic::Drawn& drawn = item.graphic->DrawnNow();
    const Mesh& mesh = drawn.mesh;
    if (mesh.IsEmpty()) return;
    const Matrix& world = item.graphic->GetRect()->ToWorld();
    const float perUnit = Camera::PixelsPerUnit();
    const Vector2 screen = Get<Surface>().Size();

    // World y points up from the middle of the screen, screen y down from the top. With 100 pixels
    // per unit on an 800 by 600 screen, the world point (1, 1) lands on (500, 200).
    const Vector2 right{world.x.x * perUnit, -world.x.y * perUnit}, up{world.y.x * perUnit, -world.y.y * perUnit};
    Vector2 origin{world.origin.x * perUnit + screen.x / 2, screen.y / 2 - world.origin.y * perUnit};
    const bool snaps = !shown.isMoving && right.y == 0 && up.x == 0;
    if (snaps && mesh.Snapping == Mesh::Snap::Origin) origin = {std::round(origin.x), std::round(origin.y)};
    const auto toScreen = [&](Vector2 place) { return origin + right * place.x + up * place.y; };

    std::optional<Rect> clip;
    if (item.clip) {
        // The clip's highest y becomes its upper edge on the screen, hence Max().y for the upper
        // left corner.
        const Vector2 corner{item.clip->x * perUnit + screen.x / 2, screen.y / 2 - item.clip->Max().y * perUnit};
        const Vector2 end = corner + item.clip->Size() * perUnit;
        clip = Rect::FromCorners({std::round(corner.x), std::round(corner.y)}, {std::round(end.x), std::round(end.y)});
    }
    const Rect visible = clip.value_or(Rect{0, 0, screen.x, screen.y});
    // Skip graphics that aren't visible, such as most rows of a long list.
    const Vector2 min = drawn.bounds.Min(), max = drawn.bounds.Max();
    const Rect reach =
        Rect::Around(std::array{toScreen(min), toScreen({min.x, max.y}), toScreen(max), toScreen({max.x, min.y})});
    // The extra pixel on each side allows for SnapCorners, which runs later and can move a corner
    // by almost a pixel.
    if (!Touches(visible, {reach.x - 1, reach.y - 1, reach.width + 2, reach.height + 2})) return;

    _points.clear();
    for (const Vertex& vertex : mesh.Vertices) _points.push_back(toScreen(vertex.position));
    if (snaps && mesh.Snapping == Mesh::Snap::Corners) SnapCorners(_points);

    for (std::size_t run = 0; run < mesh.Runs.size(); ++run) {
        const std::size_t first = mesh.Runs[run].firstIndex;
        const std::size_t end = run + 1 < mesh.Runs.size() ? mesh.Runs[run + 1].firstIndex : mesh.Indices.size();
        if (first == end) continue;
        // The vertices of a run are next to each other, so its lowest and highest index tell where they begin and end.
        const auto [low, high] = std::minmax_element(mesh.Indices.begin() + static_cast<std::ptrdiff_t>(first),
            mesh.Indices.begin() + static_cast<std::ptrdiff_t>(end));
        const std::size_t from = *low, count = *high - from + 1;
        const Rect place = Rect::Around(std::span(_points).subspan(from, count));
        if (!Touches(visible, place)) continue;
        // A piece that lies entirely within its clip doesn't need it. Without the clip, it can
        // share a batch with pieces that have none.
        Batch& batch = BatchFor(mesh.Runs[run].texture, clip && !Holds(*clip, place) ? clip : std::nullopt, place);
        // The difference may be negative and wrap around, but adding it to an index wraps back.
        // With 2 vertices in the batch and from = 8, index 9 becomes 3.
        const auto offset = static_cast<std::uint32_t>(batch.vertices.size() - from);
        for (std::size_t i = from; i < from + count; ++i) {
            Vertex vertex = mesh.Vertices[i];
            vertex.position = _points[i];
            // Adding 0.5 rounds to the nearest value: 255 at half alpha gives 128.
            if (item.alpha < 1)
                vertex.color.a = static_cast<std::uint8_t>(static_cast<float>(vertex.color.a) * item.alpha + 0.5f);
            batch.vertices.push_back(vertex);
        }
        for (std::size_t i = first; i < end; ++i) batch.indices.push_back(mesh.Indices[i] + offset);
    }
}

Painter::Batch& Painter::BatchFor(
    const std::shared_ptr<const Texture>& texture, const std::optional<Rect>& clip, Rect place) {
    // Searches from the newest batch backwards. Joining an older batch draws the piece beneath all
    // later batches, so the search ends at the first one that has a piece touching this place.
    // Touching pieces in the matching batch itself does no harm, since the new triangles come
    // after them.
    for (std::size_t back = 0; back < std::min(_count, LookBack); ++back) {
        Batch& batch = _batches[_count - 1 - back];
        if (batch.texture == texture && batch.clip == clip) {
            batch.pieces.push_back({place, static_cast<std::uint32_t>(batch.vertices.size()),
                static_cast<std::uint32_t>(batch.indices.size())});
            batch.bounds = Around(batch.bounds, place);
            return batch;
        }
        const auto touches = [&](const Piece& other) { return Touches(other.place, place); };
        // The bounds are a quick test first. They may cover gaps between the pieces, so only the
        // pieces themselves decide.
        if (Touches(batch.bounds, place) && std::ranges::any_of(batch.pieces, touches)) break;
    }
    // Batches left from earlier frames are used again, so their vectors can keep their memory.
    // Growing the vector can move the batches, so a reference from an earlier call may no longer
    // hold.
    if (_count == _batches.size()) _batches.emplace_back();
    Batch& batch = _batches[_count++];
    batch.texture = texture;
    batch.clip = clip;
    batch.vertices.clear();
    batch.indices.clear();
    batch.pieces.assign(1, {place});
    batch.bounds = place;
    return batch;
}

}  // namespace stage
