// One font file: shapes words, and draws letters at any size. Lengths are in ems, the size of the font, unless told.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "stage/core/geometry.h"
#include "stage/screen/texture.h"

namespace stage {

// How letters differ from the way the file has them.
struct FaceStyle {
    // Added all around, with round corners.
    float weight = 0;
    // Leans to the right by this much per height.
    float slant = 0;
    bool operator==(const FaceStyle&) const = default;
};

class Face {
public:
    // Each file is read once. Nothing, and a line in the log, when it cannot be read.
    static std::shared_ptr<const Face> Open(const std::string& file);
    ~Face();

    std::uint32_t Id() const { return _id; }
    // Of a line. Capitals stand in its middle, whatever the file says, so that words sit well on buttons.
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }
    bool Has(char32_t letter) const;
    // Emoji.
    bool HasColors() const { return _hasColors; }

    struct Glyph {
        std::uint32_t index = 0;
        // The byte of the text it stands for.
        std::uint32_t place = 0;
        float advance = 0;
        Vector2 offset;
    };
    // The letters of `text` from `begin` to `end`, in the order in which they are read.
    std::vector<Glyph> Shape(std::string_view text, std::size_t begin, std::size_t end, bool isRightToLeft) const;

    // White letters with their cover as alpha; emoji in their colours.
    struct Picture {
        Texture texture;
        // From the letter's origin to the upper left corner, in pixels; y up.
        Vector2 corner;
        bool hasColors = false;
    };
    // `shift` moves the letter to the right by a part of a pixel.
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
