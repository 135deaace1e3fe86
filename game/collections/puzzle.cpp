/*
 * Finds the jigsaw layout for a number of pieces, cuts pieces out of a picture and paints the
 * lines between them. A table gives each piece a shape, and CutOf reads from it whether a side is
 * straight, a tab or a hole. Outline turns these sides into a distance in pixels, from which
 * CutPiece and DrawSeams work out how opaque each pixel is. Both need a puzzle whose number of
 * pieces is in the table, such as one from TryGetPuzzleConfig.
 */
#include "game/collections/puzzle.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>
#include <vector>

namespace Engine {

namespace {

using stage::Vector2;

struct Layout {
    PuzzleConfigData Size;
    // The index of each piece's shape in the table below.
    std::vector<std::uint8_t> Masks;
};

// Layouts are found by their number of pieces alone, so no two may have the same. In the 2 × 2
// layout, piece 0 has shape 32, "-ou-": a tab on the right and a hole at the bottom. Piece 1 has
// shape 33, with a hole on its left, and piece 2 below has shape 26, with a tab at its top.
const std::vector<Layout> Layouts{
    {{2, 2}, {32, 33, 26, 34}},
    {{3, 2}, {10, 11, 14, 26, 23, 1}},
    {{4, 2}, {10, 20, 24, 25, 26, 6, 19, 27}},
    {{3, 3}, {32, 12, 33, 15, 4, 30, 22, 9, 1}},
    {{5, 2}, {10, 20, 12, 13, 14, 26, 7, 23, 19, 27}},
    {{4, 3}, {10, 20, 28, 35, 15, 2, 29, 30, 31, 23, 19, 27}},
    {{5, 3}, {10, 20, 12, 13, 14, 15, 16, 17, 21, 18, 22, 19, 23, 9, 1}},
    {{4, 4}, {10, 11, 12, 14, 36, 3, 17, 18, 15, 4, 3, 18, 22, 9, 5, 27}},
    {{6, 3}, {10, 20, 12, 13, 12, 14, 15, 16, 17, 21, 17, 18, 22, 19, 23, 9, 9, 1}},
    {{5, 4}, {10, 11, 12, 13, 14, 36, 3, 17, 21, 18, 15, 4, 3, 17, 18, 22, 9, 5, 23, 1}},
};

// The shapes of pieces: their top, right, bottom and left sides. "o" is a tab, "u" a hole for one. Where two pieces
// meet, one has a tab and the other a hole.
constexpr std::array<std::string_view, 37> Masks{
    "----",  // 0
    "u--o",
    "uuoo",
    "uuou",
    "uooo",
    "uu-o",
    "uu-o",
    "uu-o",
    "----",  // 8
    "uu-o",
    "-ou-",
    "-oou",
    "-oou",
    "-ouu",
    "--ou",
    "ouu-",
    "uuuo",  // 16
    "uuoo",
    "u-oo",
    "ou-o",
    "-oou",
    "ouoo",
    "ou--",
    "uu-o",
    "-ouu",  // 24
    "--ou",
    "ou--",
    "u--o",
    "-ouu",
    "oouo",
    "u-ou",
    "ou--",
    "-ou-",  // 32
    "--ou",
    "u--o",
    "--ou",
    "oou-",
};

// Lengths, as fractions of the shorter side of a piece.
constexpr float KnobRadius = 0.15f, KnobReach = 0.72f * KnobRadius, Margin = 0.28f;
constexpr float SeamWidth = 0.022f;

float Shorter(Vector2 size) { return std::min(size.x, size.y); }

// Measures the distance to the edge of a piece, in pixels. It is negative inside. Points are relative to the middle of
// the piece, and y points down.
class Outline {
public:
    Outline(const PuzzleConfigData& puzzle, int piece, Vector2 size) : _half(size * 0.5f), _unit(Shorter(size)) {
        for (int side = 0; side < 4; ++side) _cuts[side] = CutOf(puzzle, piece, static_cast<PuzzleSide>(side));
    }

    float DistanceTo(Vector2 point) const {
        // Start from the plain rectangle, then add each tab with min and take out each hole with
        // max. A point 10 pixels beyond the right side, but 5 inside the circle of its tab, gets
        // min(10, -5) = -5 and so belongs to the piece.
        float distance = std::max(std::abs(point.x) - _half.x, std::abs(point.y) - _half.y);
        for (int side = 0; side < 4; ++side) {
            if (_cuts[side] == PuzzleCut::Straight) continue;
            const bool isTab = _cuts[side] == PuzzleCut::Tab;
            const float knob = KnobDistance(point, side, isTab ? 1.0f : -1.0f);
            distance = isTab ? std::min(distance, knob) : std::max(distance, -knob);
        }
        return distance;
    }
    // The distance to the line between this piece and one neighbour.
    float DistanceToSide(Vector2 point, PuzzleSide side) const {
        // The side counts as a line without ends here, so the caller has to limit the area it
        // tests.
        const int index = static_cast<int>(side);
        const bool isTab = _cuts[index] == PuzzleCut::Tab;
        const Vector2 outwards = Outwards(index);
        const float line = point.x * outwards.x + point.y * outwards.y - Reach(index);
        const float knob = KnobDistance(point, index, isTab ? 1.0f : -1.0f);
        return std::abs(isTab ? std::min(line, knob) : std::max(line, -knob));
    }

private:
    static Vector2 Outwards(int side) {
        // In the order of PuzzleSide, like the characters of a shape, so that one index fits them
        // all.
        constexpr Vector2 directions[]{{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
        return directions[side];
    }
    float Reach(int side) const { return side % 2 == 0 ? _half.y : _half.x; }
    float KnobDistance(Vector2 point, int side, float direction) const {
        // The circle's centre lies beyond the side for a tab and within the piece for a hole. Seen
        // from the neighbour, a hole is thus the same circle as the tab that fills it.
        const Vector2 center = Outwards(side) * (Reach(side) + direction * KnobReach * _unit);
        return std::hypot(point.x - center.x, point.y - center.y) - KnobRadius * _unit;
    }

    const Vector2 _half;
    const float _unit;
    std::array<PuzzleCut, 4> _cuts{};
};

// The opacity of a pixel near the edge, which fades over the width of one pixel.
float Coverage(float distance) { return std::clamp(0.5f - distance, 0.0f, 1.0f); }

}  // namespace

std::optional<PuzzleConfigData> TryGetPuzzleConfig(std::size_t pieces) {
    const auto found = std::ranges::find(Layouts, pieces, [](const Layout& layout) { return layout.Masks.size(); });
    return found == Layouts.end() ? std::nullopt : std::optional(found->Size);
}

PuzzleCut CutOf(const PuzzleConfigData& puzzle, int piece, PuzzleSide side) {
    // The number of pieces must be in the table and `piece` below it, because neither is checked
    // here.
    const auto layout = std::ranges::find(Layouts, static_cast<std::size_t>(puzzle.PuzzleLength()),
        [](const Layout& known) { return known.Masks.size(); });
    const char cut = Masks[layout->Masks[static_cast<std::size_t>(piece)]][static_cast<std::size_t>(side)];
    return cut == 'o' ? PuzzleCut::Tab : cut == 'u' ? PuzzleCut::Hole : PuzzleCut::Straight;
}

// A tab reaches 0.72 × 0.15 + 0.15 = 0.258 of the shorter side beyond its piece, so 0.28 leaves a
// little room for the soft edge. Larger knobs need a larger margin.
float PuzzleMargin(Vector2 pieceSize) { return Margin * Shorter(pieceSize); }

stage::Texture CutPiece(const stage::Texture& picture, const PuzzleConfigData& puzzle, int piece) {
    const Vector2 size = puzzle.PieceSize(picture.Size());
    const float margin = PuzzleMargin(size);
    const Outline outline(puzzle, piece, size);
    const int width = static_cast<int>(std::lround(size.x + 2 * margin)),
              height = static_cast<int>(std::lround(size.y + 2 * margin));
    // Where the cut image begins in the picture. With pieces of 240 × 285 the margin is 67.2, so
    // piece 1 begins at x = 172.8 and y = -67.2, above the picture.
    const Vector2 corner{size.x * static_cast<float>(puzzle.Column(piece)) - margin,
        size.y * static_cast<float>(puzzle.Row(piece)) - margin};
    const auto source = picture.Pixels();
    stage::Texture cut(width, height);
    const auto pixels = cut.Write();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Vector2 place{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
            const float coverage = Coverage(outline.DistanceTo(place - (size * 0.5f + Vector2{margin, margin})));
            if (coverage <= 0) continue;
            // Soft edges and rounding can reach just past the border of the picture, so the
            // position is clamped before reading.
            const int sourceX = std::clamp(static_cast<int>(corner.x + place.x), 0, picture.Width() - 1),
                      sourceY = std::clamp(static_cast<int>(corner.y + place.y), 0, picture.Height() - 1);
            stage::Pixel& pixel = pixels[static_cast<std::size_t>(y * width + x)];
            pixel = source[static_cast<std::size_t>(sourceY * picture.Width() + sourceX)];
            pixel.a = static_cast<std::uint8_t>(static_cast<float>(pixel.a) * coverage);
        }
    return cut;
}

stage::Texture DrawSeams(Vector2 pictureSize, const PuzzleConfigData& puzzle,
    const std::function<stage::Color(int piece, int neighbour)>& colorOf) {
    stage::Texture seams(static_cast<int>(pictureSize.x), static_cast<int>(pictureSize.y));
    const auto pixels = seams.Write();
    const Vector2 size = puzzle.PieceSize(pictureSize);
    // Half the width of a line, and half a pixel more so that the fading begins outside it. With
    // pieces of 240 × 285 this is 3.14: the line is solid up to 2.64 pixels from the edge and gone
    // at 3.64.
    const float margin = PuzzleMargin(size), thickness = SeamWidth * Shorter(size) / 2 + 0.5f;
    const auto draw = [&](int piece, PuzzleSide side, int neighbour) {
        const Outline outline(puzzle, piece, size);
        const stage::Pixel color = stage::ToPixel(colorOf(piece, neighbour));
        const Vector2 corner{
            size.x * static_cast<float>(puzzle.Column(piece)), size.y * static_cast<float>(puzzle.Row(piece))};
        // The area around this side of the piece.
        const bool isUpright = side == PuzzleSide::Right;
        const Vector2 from = corner + (isUpright ? Vector2{size.x - margin, 0} : Vector2{0, size.y - margin});
        const Vector2 to = corner + size + (isUpright ? Vector2{margin, 0} : Vector2{0, margin});
        for (int y = static_cast<int>(from.y); y < std::min(static_cast<int>(to.y), seams.Height()); ++y)
            for (int x = static_cast<int>(from.x); x < std::min(static_cast<int>(to.x), seams.Width()); ++x) {
                const Vector2 place{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
                const float distance = outline.DistanceToSide(place - corner - size * 0.5f, side);
                const auto alpha =
                    static_cast<std::uint8_t>(Coverage(distance - thickness) * static_cast<float>(color.a));
                stage::Pixel& pixel = pixels[static_cast<std::size_t>(y * seams.Width() + x)];
                // Where lines meet, the more opaque pixel wins, so the faded rim of a later line
                // can't wipe out the core of an earlier one.
                if (alpha > pixel.a) pixel = {color.r, color.g, color.b, alpha};
            }
    };
    for (int piece = 0; piece < puzzle.PuzzleLength(); ++piece) {
        // Each piece draws just its right and bottom lines. No line is drawn twice, and `colorOf`
        // gets the piece on the left or above first.
        if (puzzle.Column(piece) + 1 < puzzle.PuzzleWidth) draw(piece, PuzzleSide::Right, piece + 1);
        if (puzzle.Row(piece) + 1 < puzzle.PuzzleHeight) draw(piece, PuzzleSide::Bottom, piece + puzzle.PuzzleWidth);
    }
    return seams;
}

}  // namespace Engine
