/*
 * Checks the caller's positions against the gzip data, inflates the payload between them and
 * compares the result with the trailer. ManualDecompress runs these steps in that order, since the
 * later ones rely on positions that FindFault has accepted. Each step can end the work with a
 * logged reason and no result. The functions share no state between calls.
 */
#include "framework/net/gzip_decompressor.h"

#include <array>
#include <cstdint>

#include <zlib.h>

#include "framework/logs/debugger.h"
#include "stage/system/format.h"

namespace Foundation::GzipDecompressor {

namespace {

constexpr const char* Tag = "[Service][GzipDecompressor]";
// 18 is the header of 10 bytes plus the trailer of 8.
constexpr std::size_t SmallestMember = 18, SmallestHeader = 10, TrailerSize = 8;

// Reads four bytes with the lowest first: 01 02 00 00 gives 0x0201, which is 513. The cast to
// unsigned char keeps bytes from 0x80 up from being sign-extended. The caller must make sure that
// four bytes follow `at`.
std::uint32_t NumberAt(std::string_view bytes, std::size_t at) {
    std::uint32_t number = 0;
    for (int i = 3; i >= 0; --i)
        number = number << 8 | static_cast<unsigned char>(bytes[at + static_cast<std::size_t>(i)]);
    return number;
}

// A limit of zero or less means no limit. A size equal to the limit is still accepted.
bool IsAbove(std::size_t size, int limit) { return limit > 0 && size > static_cast<std::size_t>(limit); }

// Returns what is wrong with the positions and sizes, or an empty text.
std::string FindFault(std::string_view gz, std::size_t headerEnd, std::size_t payloadLen, std::size_t trailerPos,
    const Options& options) {
    if (gz.size() < SmallestMember) return "input too small (<18)";
    if (headerEnd < SmallestHeader) return "headerEnd < 10";
    // The size check above keeps this subtraction from wrapping around. For 20 bytes the trailer
    // may start at 12 at the latest, so its eight bytes can be read below.
    if (trailerPos > gz.size() - TrailerSize) return "trailer out of bounds";
    if (payloadLen < 1 || trailerPos < headerEnd || payloadLen != trailerPos - headerEnd)
        return stage::Format("invalid payloadLen (calc={0}, given={1})", trailerPos - headerEnd, payloadLen);
    if (IsAbove(gz.size(), options.MaxCompressedBytes))
        return stage::Format(
            "compressed size exceeds limit (len={0}, limit={1})", gz.size(), options.MaxCompressedBytes);
    // Refuses a large payload before any work is done. The stored size is only a claim, so Inflate
    // checks the real size again.
    if (IsAbove(NumberAt(gz, trailerPos + 4), options.MaxDecompressedBytes))
        return stage::Format("stored ISIZE exceeds max (isize={0}, limit={1})", NumberAt(gz, trailerPos + 4),
            options.MaxDecompressedBytes);
    return {};
}

// The negative window size makes zlib expect bare deflate data, without a header or checksum
// around it.
std::optional<std::string> Inflate(std::string_view payload, int limit) {
    z_stream stream{};
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return std::nullopt;
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(payload.data()));
    stream.avail_in = static_cast<uInt>(payload.size());
    std::string raw;
    std::array<char, 16384> piece;
    int state = Z_OK;
    // The limit is tested after each piece, so a limit of 20000 stops the loop at 32768 bytes at
    // the latest. Truncated data ends it too, because inflate then reports an error instead of
    // Z_OK.
    while (state == Z_OK && !IsAbove(raw.size(), limit)) {
        stream.next_out = reinterpret_cast<Bytef*>(piece.data());
        stream.avail_out = piece.size();
        state = inflate(&stream, Z_NO_FLUSH);
        raw.append(piece.data(), piece.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    return state == Z_STREAM_END && !IsAbove(raw.size(), limit) ? std::optional(std::move(raw)) : std::nullopt;
}

// The first two bytes, read as one number, must be divisible by 31: 0x789C is 30876, or 31 times
// 996.
bool LooksLikeZlib(std::string_view payload) {
    return payload.size() >= 3 && payload[0] == 0x78 && (0x7800 + static_cast<unsigned char>(payload[1])) % 31 == 0;
}

}  // namespace

std::optional<std::string> ManualDecompress(std::string_view gz, std::size_t headerEnd, std::size_t payloadLen,
    std::size_t trailerPos, const Options& options) {
    const auto refuse = [](const std::string& reason) {
        Debugger::LogError(stage::Format("{0} ManualDecompress: {1}", Tag, reason));
        return std::nullopt;
    };
    if (const std::string fault = FindFault(gz, headerEnd, payloadLen, trailerPos, options); !fault.empty())
        return refuse(fault);

    const std::string_view payload = gz.substr(headerEnd, payloadLen);
    auto raw = Inflate(payload, options.MaxDecompressedBytes);
    // Skips the two bytes of the zlib header, since Inflate takes bare deflate data. It stops at
    // the end of that data, so a zlib checksum behind it isn't read.
    if (!raw && LooksLikeZlib(payload)) raw = Inflate(payload.substr(2), options.MaxDecompressedBytes);
    if (!raw) return refuse("inflate failed after fallbacks");
    // Leave out the bytes after the trailer: they don't belong to this gzip member.
    if (!ValidateTrailer(gz.substr(0, trailerPos + TrailerSize), *raw, options.StrictTrailerValidation))
        return refuse("trailer validation failed (strict)");
    return raw;
}

// Takes the last eight bytes of `gz` as the trailer, so the caller must cut off whatever follows
// it.
bool ValidateTrailer(std::string_view gz, std::string_view raw, bool strict) {
    if (gz.size() < TrailerSize) {
        Debugger::LogError(stage::Format("{0} ValidateTrailer: missing trailer (gzLen<8)", Tag));
        return !strict;
    }
    const std::uint32_t storedCrc = NumberAt(gz, gz.size() - 8), storedSize = NumberAt(gz, gz.size() - 4);
    const auto crc = static_cast<std::uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(raw.data()), raw.size()));
    // The trailer holds the size modulo 2^32, so the real size is cut to 32 bits before the
    // comparison.
    const auto size = static_cast<std::uint32_t>(raw.size());
    if (size != storedSize)
        Debugger::LogError(
            stage::Format("{0} ValidateTrailer: ISIZE mismatch (stored={1}, actual={2})", Tag, storedSize, size));
    if (crc != storedCrc)
        Debugger::LogError(
            stage::Format("{0} ValidateTrailer: CRC mismatch (stored=0x{1:X8}, actual=0x{2:X8})", Tag, storedCrc, crc));
    return !strict || (size == storedSize && crc == storedCrc);
}

}  // namespace Foundation::GzipDecompressor
