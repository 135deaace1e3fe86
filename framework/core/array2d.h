// A grid whose cells a designer fills in, row by row.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/engine.h"
#include "stage/core/describe.h"

namespace Foundation {

struct GridSize {
    int x = 5, y = 5;
    STAGE_DESCRIBE(GridSize, (), x, y)
};

template <class T>
struct CellRow {
    std::vector<T> row = std::vector<T>(5);
    STAGE_DESCRIBE(CellRow, (), row)
};

template <class T>
class Array2D {
public:
    GridSize gridSize;
    std::vector<CellRow<T>> cells = std::vector<CellRow<T>>(5);

    // Returns the cell in column x of row y. Throws if the cell doesn't exist: `gridSize` may be larger than the number
    // of cells that were filled in.
    T GetCell(int x, int y) const { return cells.at(static_cast<std::size_t>(y)).row.at(static_cast<std::size_t>(x)); }
    // Returns all cells, row by row.
    std::vector<T> GetCells() const {
        std::vector<T> all;
        for (int y = 0; y < gridSize.y; ++y)
            for (int x = 0; x < gridSize.x; ++x) all.push_back(GetCell(x, y));
        return all;
    }

private:
    STAGE_DESCRIBE(Array2D, (), gridSize, cells)
};

// A pattern on a bingo card: 1 for each square that belongs to the pattern, 0 for all others.
using Array2DBool = Array2D<std::uint8_t>;

}  // namespace Foundation
