// Unpacks answers that the server may have compressed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation::GzipBridgeDecompressor {

// Returns false if the content is damaged or too large. Returns true with an empty `payload` if the input isn't
// compressed: use the input itself.
bool TryMaybeDecompressGzip(std::string_view input, std::optional<std::string>& payload);

}  // namespace Foundation::GzipBridgeDecompressor
