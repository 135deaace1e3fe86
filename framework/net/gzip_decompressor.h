// Unpacks a gzip member whose header somebody else has read already. It forgives more than stage/system/gzip.h does: a
// payload in the zlib form, and, unless told otherwise, a wrong trailer.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation::GzipDecompressor {

struct Options {
    // 0 for no limit.
    int MaxCompressedBytes = 0;
    int MaxDecompressedBytes = 0;
    bool StrictTrailerValidation = false;
};

// The packed data lies between `headerEnd` and `trailerPos`. Nothing, with a line in the log, when it is no good.
std::optional<std::string> ManualDecompress(std::string_view gz, std::size_t headerEnd, std::size_t payloadLen,
    std::size_t trailerPos, const Options& options = {});

// Whether checksum and size at the end of `gz` are those of `raw`. When not strict, a difference is only logged.
bool ValidateTrailer(std::string_view gz, std::string_view raw, bool strict);

}  // namespace Foundation::GzipDecompressor
