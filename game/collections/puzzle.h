// Jigsaws: how a picture is cut into pieces, and what lies between them.
//
// A collection is a jigsaw with "collection_display_type_id": 2, or 5 for a continent's, and pictures of 1200 × 570
// that are called dynamic_ and its puzzle_texture; the second set's has a 1 behind its name.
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
    // Of a picture of this size: a piece without its tabs.
    stage::Vector2 PieceSize(stage::Vector2 picture) const {
        return {picture.x / static_cast<float>(PuzzleWidth), picture.y / static_cast<float>(PuzzleHeight)};
    }
};

// Nothing for a number of pieces that cannot be cut.
std::optional<PuzzleConfigData> TryGetPuzzleConfig(std::size_t pieces);

enum class PuzzleSide { Top, Right, Bottom, Left };
enum class PuzzleCut { Straight, Tab, Hole };
PuzzleCut CutOf(const PuzzleConfigData& puzzle, int piece, PuzzleSide side);

// A piece's picture is larger than the piece by this much on each side: there are its tabs.
float PuzzleMargin(stage::Vector2 pieceSize);

// Any thread may cut.
stage::Texture CutPiece(const stage::Texture& picture, const PuzzleConfigData& puzzle, int piece);
// The lines between the pieces of such a picture. Each has the colour of the two pieces beside it.
stage::Texture DrawSeams(stage::Vector2 pictureSize, const PuzzleConfigData& puzzle,
    const std::function<stage::Color(int piece, int neighbour)>& colorOf);

}  // namespace Engine
