// Daubed squares are drawn as connected areas: the look of a square depends on which of its neighbours are daubed.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "stage/assets/asset.h"
#include "stage/core/describe.h"

namespace stage {
class Object;
class Sprite;
}  // namespace stage

namespace Engine {

enum class SquareSidesPerNeighbours {
    None = 0,
    Top = 2,
    Bottom = 4,
    TopBottom = 6,
    Left = 8,
    TopLeft = 10,
    BottomLeft = 12,
    TopBottomLeft = 14,
    Right = 16,
    TopRight = 18,
    BottomRight = 20,
    TopBottomRight = 22,
    LeftRight = 24,
    TopLeftRight = 26,
    BottomLeftRight = 28,
    AllSides = 30
};

constexpr SquareSidesPerNeighbours operator|(SquareSidesPerNeighbours a, SquareSidesPerNeighbours b) {
    return static_cast<SquareSidesPerNeighbours>(static_cast<int>(a) | static_cast<int>(b));
}

// A value for each combination of a square's sides. Values may be null.
template <class T>
struct PerNeighbours {
    T None{}, Top{}, Bottom{}, Left{}, Right{}, BottomLeftRight{}, TopBottomLeft{}, TopBottomRight{}, TopLeftRight{},
        TopLeft{}, TopRight{}, BottomLeft{}, BottomRight{}, LeftRight{}, TopBottom{}, AllSides{};

    STAGE_DESCRIBE(PerNeighbours, (), None, Top, Bottom, Left, Right, BottomLeftRight, TopBottomLeft, TopBottomRight,
        TopLeftRight, TopLeft, TopRight, BottomLeft, BottomRight, LeftRight, TopBottom, AllSides)
};

using SquareSpritesPerNeighbours = PerNeighbours<std::shared_ptr<const stage::Sprite>>;

struct SquareGOPerNeighbours : PerNeighbours<stage::Ref<stage::Object>> {
    // The object that is shown now.
    stage::Ref<stage::Object> Active;
    STAGE_DESCRIBE(SquareGOPerNeighbours, (PerNeighbours<stage::Ref<stage::Object>>))
};

// An offset in columns to the right and rows down.
struct SquareOffset {
    int x = 0, y = 0;
    STAGE_DESCRIBE(SquareOffset, (), x, y)
};

class SquareSpritesPerNeighboursConfig final : public stage::Asset {
public:
    SquareSpritesPerNeighbours Sprites;
    // The squares whose look may change when a square is daubed, as offsets from it. (0, 0) is the daubed square
    // itself.
    std::vector<SquareOffset> Neighbours{{0, 0}, {0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    STAGE_DESCRIBE(SquareSpritesPerNeighboursConfig, (), Sprites, Neighbours)
};

}  // namespace Engine
