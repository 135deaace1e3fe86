/*
 * Maps the answers of stage::Unzip to a bool and an optional text, and logs the failures. Input
 * that isn't compressed counts as a success without a payload, so callers must test both.
 */
#include "framework/net/gzip_bridge_decompressor.h"

#include "framework/logs/debugger.h"
#include "stage/system/format.h"
#include "stage/system/gzip.h"

namespace Foundation {

namespace {

constexpr const char* BridgeTag = "[Utils][GzipBridgeDecompressor]";

}  // namespace

// The payload is cleared first, so no text from an earlier call is left when the function returns
// without unpacking anything.
bool GzipBridgeDecompressor::TryMaybeDecompressGzip(std::string_view input, std::optional<std::string>& payload) {
    payload.reset();
    if (input.empty()) {
        Debugger::LogError("[Utils][GzipBridgeDecompressor] TryMaybeDecompressGzip: input is null/empty");
        return false;
    }
    stage::Unzipped unzipped = stage::Unzip(input);
    switch (unzipped.answer) {
        case stage::GzipAnswer::NotCompressed: return true;
        case stage::GzipAnswer::Unpacked: payload = std::move(unzipped.content); return true;
        case stage::GzipAnswer::TooLarge:
            Debugger::LogError(stage::Format(
                "{0} Builtin: decompressed size exceeds cap {1} bytes", BridgeTag, stage::MaxUnzippedSize));
            return false;
        case stage::GzipAnswer::Damaged:
            Debugger::LogError("[Utils][GzipBridgeDecompressor] Builtin: invalid/truncated/corrupt GZIP stream");
            return false;
    }
    // Reached only for an answer that no case above handles.
    return false;
}

}  // namespace Foundation
