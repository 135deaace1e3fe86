// Unpacks a PNG line by line, for whoever wants it smaller: large pictures take much memory, and new memory takes time.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include <png.h>

#include "stage/screen/texture.h"

namespace stage {

class PngLines {
public:
    // The file has to stay.
    explicit PngLines(std::span<const std::byte> file);
    ~PngLines();
    PngLines(const PngLines&) = delete;

    // False for damaged files, and for rare kinds that have to be unpacked as a whole.
    bool IsGood() const { return _isGood; }
    Vector2 Size() const;
    // From the top, none twice. What is missing of a damaged file looks like the line above.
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
