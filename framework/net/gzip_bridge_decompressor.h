// Unpacks answers that the server may have compressed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation::GzipBridgeDecompressor {

// Returns false if the input is empty or damaged, or if its content is too large. If the input isn't compressed,
// returns true and sets `payload` to nullopt: use the input itself.
bool TryMaybeDecompressGzip(std::string_view input, std::optional<std::string>& payload);

}  // namespace Foundation::GzipBridgeDecompressor
