// Jigsaws: cuts an image into pieces, and draws the lines between them.
//
// A collection is a jigsaw if its "collection_display_type_id" is 2, or 5 for the collection of a continent. Each of
// its sets needs an image of 1200 × 570 pixels. The name of the first image is "dynamic_", followed by the collection's
// "puzzle_texture". The second image has the same name with a 1 at the end, the third with a 2, and so on.
#pragma once

#include <functional>
#include <optional>

#include "stage/core/geometry.h"
#include "stage/screen/texture.h"

namespace Engine {

// Pieces are numbered row by row, from 0 at the upper left.
struct PuzzleConfigData {
    int PuzzleWidth = 0, PuzzleHeight = 0;

    int PuzzleLength() const { return PuzzleWidth * PuzzleHeight; }
    int Column(int piece) const { return piece % PuzzleWidth; }
    int Row(int piece) const { return piece / PuzzleWidth; }
    // The size of a piece without its tabs, for an image of this size.
    stage::Vector2 PieceSize(stage::Vector2 picture) const {
        return {picture.x / static_cast<float>(PuzzleWidth), picture.y / static_cast<float>(PuzzleHeight)};
    }
};

// Returns nullopt if there is no layout with this number of pieces.
std::optional<PuzzleConfigData> TryGetPuzzleConfig(std::size_t pieces);

enum class PuzzleSide { Top, Right, Bottom, Left };
enum class PuzzleCut { Straight, Tab, Hole };
PuzzleCut CutOf(const PuzzleConfigData& puzzle, int piece, PuzzleSide side);

// The image of a piece is larger than the piece by this much on each side, which leaves room for the tabs.
float PuzzleMargin(stage::Vector2 pieceSize);

// Cuts a piece out of an image. Can be called on any thread.
stage::Texture CutPiece(const stage::Texture& picture, const PuzzleConfigData& puzzle, int piece);
// Draws the lines between the pieces of an image. The colour of each depends on the two pieces beside it.
stage::Texture DrawSeams(stage::Vector2 pictureSize, const PuzzleConfigData& puzzle,
    const std::function<stage::Color(int piece, int neighbour)>& colorOf);

}  // namespace Engine
