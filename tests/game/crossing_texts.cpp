#include "tests/game/crossing_texts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/image.h"
#include "stage/screen/mesh.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/screen/text_places.h"

namespace Engine {

namespace {

// An image or a text that the player sees. `text` is null for an image. `place` is in the world, and leaves out what is
// cut off.
struct DrawnPart {
    const stage::Text* text;
    stage::Rect place;
};

stage::Rect PlaceInWorld(const stage::Graphic& graphic, const stage::Rect& local) {
    const stage::Matrix& world = graphic.GetRect()->ToWorld();
    const stage::Vector2 min = local.Min(), max = local.Max();
    return stage::Rect::Around(std::array{(world * min).XY(), (world * stage::Vector2{min.x, max.y}).XY(),
        (world * max).XY(), (world * stage::Vector2{max.x, min.y}).XY()});
}

// Returns all images and texts in drawing order, except those that are almost transparent.
std::vector<DrawnPart> DrawnParts() {
    constexpr float Faint = 0.3f;
    const stage::Rect screen = stage::Rect::FromCorners(
        stage::Camera::ScreenToWorld({}).XY(), stage::Camera::ScreenToWorld(stage::Get<stage::Surface>().Size()).XY());
    std::vector<DrawnPart> parts;
    for (const stage::DrawList::Item& item : stage::Get<stage::DrawList>().Items()) {
        if (item.alpha * item.graphic->ShownColor().a < Faint) continue;
        const auto* const text = stage::As<stage::Text>(*item.graphic);
        if (!text && !stage::As<stage::Image>(*item.graphic)) continue;
        const stage::Rect local = text ? stage::TextPlaces(*text).Bounds() : item.graphic->GetRect()->LocalRect();
        parts.push_back({text, stage::Overlap(PlaceInWorld(*item.graphic, local), item.clip.value_or(screen))});
    }
    return parts;
}

std::vector<stage::Rect> PlacesOfLetters(const stage::Text& text) {
    stage::Mesh mesh;
    text.Build(mesh, 1);
    std::vector<stage::Rect> letters;
    for (std::size_t i = 0; i < mesh.Vertices.size(); i += 4)
        letters.push_back(
            PlaceInWorld(text, stage::Rect::FromCorners(mesh.Vertices[i].position, mesh.Vertices[i + 2].position)));
    return letters;
}

// Returns the place where letters of the first and the last part cover each other. Empty if there is none, or if an
// image between the two texts hides it.
stage::Rect CrossingOf(std::span<const DrawnPart> parts) {
    // Ignore letters that only touch: their rectangles are larger than they are, most of all if they are rotated.
    constexpr float Least = 0.25f;
    const DrawnPart &back = parts.front(), &front = parts.back();
    const auto isHidden = [&](const stage::Rect& place) {
        return std::ranges::any_of(
            parts, [&](const DrawnPart& part) { return !part.text && stage::Overlap(part.place, place) == place; });
    };
    const stage::Rect shared = stage::Overlap(back.place, front.place);
    if (shared.width <= 0 || shared.height <= 0 || isHidden(shared)) return {};
    const std::vector<stage::Rect> behind = PlacesOfLetters(*back.text);
    for (const stage::Rect& a : PlacesOfLetters(*front.text))
        for (const stage::Rect& b : behind) {
            const stage::Rect both = stage::Overlap(stage::Overlap(a, b), shared);
            if (both.width > Least * std::min(a.width, b.width) && both.height > Least * std::min(a.height, b.height) &&
                !isHidden(both))
                return both;
        }
    return {};
}

std::string Describe(const stage::Text& text) {
    return '"' + text.VisibleText() + "\" (" + text.GetObject().Path() + ')';
}

}  // namespace

std::vector<std::string> FindCrossingTexts() {
    const std::vector<DrawnPart> parts = DrawnParts();
    std::vector<std::string> faults;
    for (std::size_t front = 0; front < parts.size(); ++front)
        for (std::size_t back = 0; parts[front].text && back < front; ++back) {
            if (!parts[back].text || !stage::Touches(parts[back].place, parts[front].place)) continue;
            const stage::Rect crossing = CrossingOf(std::span(parts).subspan(back, front - back + 1));
            if (crossing.width <= 0) continue;
            const stage::Vector2 place = stage::Camera::WorldToScreen(crossing.Center());
            faults.push_back(Describe(*parts[front].text) + " is written across " + Describe(*parts[back].text) +
                             " at x = " + std::to_string(std::lround(place.x)) +
                             ", y = " + std::to_string(std::lround(stage::Get<stage::Surface>().Size().y - place.y)) +
                             ": give each its own room in the template");
        }
    return faults;
}

}  // namespace Engine
