// A font file. Shapes words, and draws letters at any size. Unless stated otherwise, lengths are in ems: 1 is the font
// size.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/texture.h"

namespace stage {

// How the letters of a font file are changed, for example to make them bold or italic.
struct FaceStyle {
    // How much thicker letters are on all sides. This also rounds their corners.
    float weight = 0;
    // How far the top of a letter is shifted to the right, as a fraction of its height.
    float slant = 0;
    bool operator==(const FaceStyle&) const = default;
};

class Face {
public:
    // Opens a font file. If it was opened before, returns the same face again. If it can't be read, logs an error and
    // returns null.
    static std::shared_ptr<const Face> Open(const std::string& file);
    ~Face();

    std::uint32_t Id() const { return _id; }
    // The height of a line above and below its baseline. Capitals are always in the middle of a line, whatever the file
    // says, so that text looks centred on buttons.
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }
    bool Has(char32_t letter) const;
    // Whether this is a font with coloured emojis.
    bool HasColors() const { return _hasColors; }

    struct Glyph {
        std::uint32_t index = 0;
        // The byte of the text at which the glyph's letters begin.
        std::uint32_t place = 0;
        float advance = 0;
        Vector2 offset;
    };
    // Returns the glyphs of `text` from `begin` to `end`, in reading order.
    std::vector<Glyph> Shape(std::string_view text, std::size_t begin, std::size_t end, bool isRightToLeft) const;

    // The picture of a glyph. Letters are white, with an alpha channel. Emojis have their own colours.
    struct Picture {
        Texture texture;
        // The distance from the letter's origin to the picture's upper left corner, in pixels. y points up.
        Vector2 corner;
        bool hasColors = false;
    };
    // Draws a glyph. `shift` moves it to the right by a fraction of a pixel.
    Picture Draw(std::uint32_t index, float pixels, FaceStyle style, float shift) const;

private:
    struct Handles;
    Face() = default;

    std::unique_ptr<Handles> _handles;
    std::uint32_t _id = 0;
    float _ascent = 0;
    float _descent = 0;
    bool _hasColors = false;
};

}  // namespace stage
