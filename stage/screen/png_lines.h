// Unpacks a PNG line by line, to make a smaller copy of it. The whole picture is never in memory, because allocating
// that much takes a long time.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include <png.h>

#include "stage/screen/texture.h"

namespace stage {

class PngLines {
public:
    // The file must stay in memory.
    explicit PngLines(std::span<const std::byte> file);
    ~PngLines();
    PngLines(const PngLines&) = delete;

    // False for damaged files, and for rare kinds that have to be unpacked as a whole.
    bool IsGood() const { return _isGood; }
    Vector2 Size() const;
    // Returns a line. Request the lines from top to bottom. If lines are missing because the file is damaged, returns
    // the last good one instead.
    const Pixel* At(int y);

private:
    bool Begin();
    bool Read();

    std::span<const std::byte> _rest;
    png_structp _png = nullptr;
    png_infop _info = nullptr;
    std::vector<Pixel> _line;
    int _next = 0;
    bool _isGood = false;
};

}  // namespace stage
