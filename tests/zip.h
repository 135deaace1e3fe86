// Compresses data as a server does before sending it.
#pragma once

#include <string>

#include <zlib.h>

// Zlib picks the wrapper by this number: with MAX_WBITS at 15, 31 writes gzip, 15 zlib and -15
// bare deflate data.
constexpr int GzipForm = 16 + MAX_WBITS, ZlibForm = MAX_WBITS, RawForm = -MAX_WBITS;

inline std::string Zip(const std::string& content, int form = GzipForm) {
    z_stream stream{};
    deflateInit2(&stream, 1, Z_DEFLATED, form, 8, Z_DEFAULT_STRATEGY);
    // Room for the worst case lets the single call with Z_FINISH below write everything.
    std::string packed(deflateBound(&stream, content.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(content.data()));
    stream.avail_in = static_cast<uInt>(content.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}
