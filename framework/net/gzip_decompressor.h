// Unpacks a gzip member whose header has already been read. Accepts more than stage/system/gzip.h does: a payload in
// zlib format, and a wrong trailer unless `StrictTrailerValidation` is set.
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

// Unpacks the data between `headerEnd` and `trailerPos`. Returns nullopt and logs an error if it is damaged or too
// large.
std::optional<std::string> ManualDecompress(std::string_view gz, std::size_t headerEnd, std::size_t payloadLen,
    std::size_t trailerPos, const Options& options = {});

// Whether the checksum and the size at the end of `gz` match `raw`. Unless `strict` is set, a difference is only
// logged.
bool ValidateTrailer(std::string_view gz, std::string_view raw, bool strict);

}  // namespace Foundation::GzipDecompressor
