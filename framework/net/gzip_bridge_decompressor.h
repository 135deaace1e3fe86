// Unpacks answers that the server may have packed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation::GzipBridgeDecompressor {

// False for damaged or too large content. True without payload: it was not packed, so use the input as it is.
bool TryMaybeDecompressGzip(std::string_view input, std::optional<std::string>& payload);

}  // namespace Foundation::GzipBridgeDecompressor
