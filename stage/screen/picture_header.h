// Reads the format and the size of a picture from the first bytes of its file, without unpacking it.
#pragma once

#include <cstddef>
#include <span>

namespace stage {

struct PictureHeader {
    // "PNG", "JPG" or "WEBP". Null for any other file.
    const char* format = nullptr;
    int width = 0, height = 0;
};
PictureHeader ReadPictureHeader(std::span<const std::byte> file);

}  // namespace stage
