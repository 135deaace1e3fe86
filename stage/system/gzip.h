// Unpacks data that the server may have compressed.
#pragma once

#include <string>
#include <string_view>

namespace stage {

enum class GzipAnswer {
    NotCompressed,  // use the bytes as they are
    Unpacked,
    Damaged,
    TooLarge,  // stopped before it could fill the memory
};

struct Unzipped {
    GzipAnswer answer = GzipAnswer::Damaged;
    std::string content;
};

constexpr std::size_t MaxUnzippedSize = 64 * 1024 * 1024;

Unzipped Unzip(std::string_view bytes, std::size_t maxSize = MaxUnzippedSize);

}  // namespace stage
