#include "framework/net/gzip_decompressor.h"
#include "tests/framework/client_fixture.h"
#include "tests/zip.h"

namespace Foundation {
namespace {

constexpr std::size_t HeaderSize = 10, TrailerSize = 8;

// Returns the text as a gzip member. `form` says whether the compressed data is raw or has a zlib header.
std::string Pack(const std::string& text, int form) {
    std::string member = std::string(HeaderSize, 'h') + Zip(text, form);
    const auto crc = crc32(0, reinterpret_cast<const Bytef*>(text.data()), static_cast<uInt>(text.size()));
    for (const std::size_t number : {static_cast<std::size_t>(crc), text.size()})
        for (int byte = 0; byte < 4; ++byte) member += static_cast<char>(number >> 8 * byte);
    return member;
}

TEST_F(ClientTest, GzipMembersAreValidated) {
    const std::string text(100'000, 'x');
    const std::string good = Pack(text, RawForm);
    std::string wrongSum = good, cut = good;
    wrongSum[wrongSum.size() - TrailerSize] ^= 1;
    cut[HeaderSize + 4] ^= 0x55;
    const struct {
        const char* what;
        std::string member;
        GzipDecompressor::Options options;
        bool opens;
    } cases[] = {
        {"good", good, {.StrictTrailerValidation = true}, true},
        {"in the other form", Pack(text, ZlibForm), {.StrictTrailerValidation = true}, true},
        {"with more behind it", good + "junk", {.StrictTrailerValidation = true}, true},
        {"a wrong sum, forgiven", wrongSum, {}, true},
        {"a wrong sum", wrongSum, {.StrictTrailerValidation = true}, false},
        {"too large", good, {.MaxDecompressedBytes = 99'999}, false},
        {"damaged", cut, {}, false},
        {"too small", "tiny", {}, false},
    };
    for (const auto& c : cases) {
        const std::size_t after = c.member.ends_with("junk") ? 4 : 0;
        const std::size_t trailer = std::max(c.member.size(), HeaderSize + TrailerSize) - TrailerSize - after;
        const auto raw =
            GzipDecompressor::ManualDecompress(c.member, HeaderSize, trailer - HeaderSize, trailer, c.options);
        EXPECT_EQ(raw.has_value(), c.opens) << c.what;
        EXPECT_EQ(raw.value_or(text), text) << c.what;
    }
}

}  // namespace
}  // namespace Foundation
