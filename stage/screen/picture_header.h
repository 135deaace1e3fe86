// What a picture file says of itself in its first bytes, before anything is unpacked.
#pragma once

#include <cstddef>
#include <span>

namespace stage {

struct PictureHeader {
    // "PNG", "JPG" or "WEBP"; nothing for any other file.
    const char* format = nullptr;
    int width = 0, height = 0;
};
PictureHeader ReadPictureHeader(std::span<const std::byte> file);

}  // namespace stage
