/*
 * Recognises a picture by its first bytes, then reads the sides from the places where that format
 * stores them. Reads beyond the end give 0, so a cut file can yield a wrong size but no read
 * outside the bytes. Unknown files give an empty header with a null format.
 */
#include "stage/screen/picture_header.h"

#include <climits>
#include <string_view>

namespace stage {

namespace {

class HeaderBytes {
public:
    explicit HeaderBytes(std::span<const std::byte> file)
        : _text(reinterpret_cast<const char*>(file.data()), file.size()) {}

    bool Has(std::size_t at, std::string_view text) const {
        return _text.substr(std::min(at, _text.size())).starts_with(text);
    }
    // Returns 0 beyond the end.
    int operator[](std::size_t at) const { return at < _text.size() ? static_cast<unsigned char>(_text[at]) : 0; }
    int Big(std::size_t at) const { return (*this)[at] << 8 | (*this)[at + 1]; }
    int Little(std::size_t at) const { return (*this)[at + 1] << 8 | (*this)[at]; }
    std::size_t Size() const { return _text.size(); }

private:
    std::string_view _text;
};

PictureHeader ReadPng(const HeaderBytes& file) {
    // Each side has four bytes, highest first. If either upper half is used, both sides become
    // INT_MAX: a width of 70000 has 1 in its upper half.
    const bool isHuge = file.Big(16) > 0 || file.Big(20) > 0;
    return {"PNG", isHuge ? INT_MAX : file.Big(18), isHuge ? INT_MAX : file.Big(22)};
}

// Goes through the segments of the file until one describes the picture.
PictureHeader ReadJpeg(const HeaderBytes& file) {
    for (std::size_t at = 2; at + 9 < file.Size() && file[at] == 0xFF;) {
        const int kind = file[at + 1];
        if (kind == 0xFF) {
            ++at;
            continue;
        }
        // These three kinds lie within the range of frames, but hold no picture size.
        const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
        if (isFrame) return {"JPG", file.Big(at + 7), file.Big(at + 5)};
        // The length counts its own two bytes but not the two of the marker: a length of 16 at 2
        // leads to 20. Even a length of 0 moves on, so the loop ends.
        at += 2 + static_cast<std::size_t>(file.Big(at + 2));
    }
    return {};
}

PictureHeader ReadWebp(const HeaderBytes& file) {
    if (file.Has(12, "VP8 ")) return {"WEBP", file.Little(26) & 0x3FFF, file.Little(28) & 0x3FFF};
    if (file.Has(12, "VP8L")) {
        // Both sides are stored less one, in 14 bits each: the width in the lowest, the height
        // directly above.
        const int bits = file.Little(21) | file.Little(23) << 16;
        return {"WEBP", (bits & 0x3FFF) + 1, (bits >> 14 & 0x3FFF) + 1};
    }
    if (file.Has(12, "VP8X"))
        return {"WEBP", (file.Little(24) | file[26] << 16) + 1, (file.Little(27) | file[29] << 16) + 1};
    return {};
}

}  // namespace

PictureHeader ReadPictureHeader(std::span<const std::byte> bytes) {
    const HeaderBytes file(bytes);
    if (file.Has(0, "\x89PNG\r\n\x1a\n")) return ReadPng(file);
    if (file.Has(0, "\xFF\xD8\xFF")) return ReadJpeg(file);
    if (file.Has(0, "RIFF") && file.Has(8, "WEBP")) return ReadWebp(file);
    return {};
}

}  // namespace stage
