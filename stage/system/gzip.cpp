#include "stage/system/gzip.h"

#include <zlib.h>

namespace stage {

namespace {

constexpr int GzipOnly = 16 + MAX_WBITS;

bool LooksLikeGzip(std::string_view bytes) { return bytes.starts_with("\x1f\x8b"); }

// Returns Z_STREAM_END if everything was unpacked, Z_BUF_ERROR if the content is larger than `maxSize`, and another
// error if the data can't be unpacked.
int Inflate(std::string_view bytes, std::size_t maxSize, std::string& content) {
    z_stream stream{};
    if (const int answer = inflateInit2(&stream, GzipOnly); answer != Z_OK) return answer;
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> guard(&stream, inflateEnd);

    char buffer[32768];
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    while (true) {
        stream.next_out = reinterpret_cast<Bytef*>(buffer);
        stream.avail_out = sizeof buffer;
        const int answer = inflate(&stream, Z_NO_FLUSH);
        if (answer != Z_OK && answer != Z_STREAM_END) return Z_DATA_ERROR;
        content.append(buffer, sizeof buffer - stream.avail_out);
        if (content.size() > maxSize) return Z_BUF_ERROR;
        if (answer == Z_OK) continue;
        // Another stream may follow. Anything else after the end is ignored.
        const std::string_view rest(reinterpret_cast<const char*>(stream.next_in), stream.avail_in);
        if (!LooksLikeGzip(rest)) return Z_STREAM_END;
        inflateReset(&stream);
    }
}

}  // namespace

Unzipped Unzip(std::string_view bytes, std::size_t maxSize) {
    if (bytes.empty() || bytes.size() > std::numeric_limits<uInt>::max()) return {};
    if (!LooksLikeGzip(bytes)) return {GzipAnswer::NotCompressed, {}};
    std::string content;
    switch (Inflate(bytes, maxSize, content)) {
        case Z_STREAM_END: return {GzipAnswer::Unpacked, std::move(content)};
        case Z_BUF_ERROR: return {GzipAnswer::TooLarge, {}};
        default: return {};
    }
}

}  // namespace stage
