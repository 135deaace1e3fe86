// A text as letters with their widths, before anybody knows how wide its lines may be.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "stage/screen/font.h"

namespace stage {

class TextBlock {
public:
    TextBlock(std::string_view text, std::shared_ptr<const Font> font, FontStyle style, float size, bool hasTags);

    struct Letter {
        const Face* face = nullptr;
        // A picture among the letters instead.
        std::shared_ptr<const Sprite> sprite;
        FaceStyle style;
        std::uint32_t index = 0;
        float size = 0;
        float advance = 0;
        Vector2 offset;
        std::optional<Color> color;
        // Where it begins in PlainText.
        std::uint32_t place = 0;
        bool isSpace = false;
        bool endsLine = false;
        // Odd when it is read from the right.
        std::uint8_t level = 0;
        // A line may end after it.
        bool mayBreak = false;
    };
    struct Line {
        std::size_t first = 0, end = 0;
        float width = 0;
        // Blanks where it is broken lie outside: to the left of it when it is read from the right.
        float left = 0;
        float ascent = 0, descent = 0;
    };
    struct Lines {
        std::vector<Line> lines;
        Vector2 size;
    };

    // Breaks where words end, and inside a word that is wider than a whole line.
    Lines Break(float width) const;
    // The same, but the last line takes along a word of the one above rather than hold a single one.
    Lines BreakWithCompany(float width) const;

    // In the order in which they are read.
    const std::vector<Letter>& Letters() const { return _letters; }
    // Those from `first` to `end`, all in one line, as they stand from left to right.
    std::vector<std::size_t> FromLeftToRight(std::size_t first, std::size_t end) const;
    // As a whole it is read from the right.
    bool EndsLeft() const { return _endsLeft; }
    const std::string& PlainText() const { return _plainText; }

private:
    struct Span {
        std::size_t begin = 0;
        FontStyle style = FontStyle::Normal;
        float size = 0;
        float rise = 0;
        std::optional<Color> color;
        std::shared_ptr<const Sprite> sprite;
    };
    std::vector<Span> ReadTags(std::string_view text, Span base);
    void FindDirections();
    std::uint8_t LevelAt(std::size_t place) const { return _levels.empty() ? 0 : _levels[place]; }
    void Shape(const Span& span, std::size_t begin, std::size_t end);
    bool LeavesWordAlone(const Lines& broken) const;

    std::shared_ptr<const Font> _font;
    float _size;
    std::string _plainText;
    std::vector<Letter> _letters;
    // Of each byte. None while everything is read from the left.
    std::vector<std::uint8_t> _levels;
    bool _endsLeft = false;
};

}  // namespace stage
