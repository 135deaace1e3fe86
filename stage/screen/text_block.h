// A text as letters with their widths, which can be broken into lines of any width.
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
        // Set if this is a picture, not a letter.
        std::shared_ptr<const Sprite> sprite;
        FaceStyle style;
        std::uint32_t index = 0;
        float size = 0;
        float advance = 0;
        Vector2 offset;
        std::optional<Color> color;
        // The byte of PlainText at which the letter begins.
        std::uint32_t place = 0;
        bool isSpace = false;
        bool endsLine = false;
        // An odd number if the letter is read from right to left, otherwise an even one.
        std::uint8_t level = 0;
        // Whether a line may end after this letter.
        bool mayBreak = false;
    };
    struct Line {
        std::size_t first = 0, end = 0;
        float width = 0;
        // The horizontal position of the leftmost letter. Negative if a line that is read from right to left is broken
        // after a space: the space then sticks out on the left.
        float left = 0;
        float ascent = 0, descent = 0;
    };
    struct Lines {
        std::vector<Line> lines;
        Vector2 size;
    };

    // Breaks lines between words. If a word is wider than a whole line, it is split.
    Lines Break(float width) const;
    // Breaks lines between words, and makes them a little narrower if the last line would have only one word.
    Lines BreakWithoutSingleLastWord(float width) const;

    // All letters in reading order.
    const std::vector<Letter>& Letters() const { return _letters; }
    // Returns the indices of the letters from `first` to `end` in the order in which they are shown, from left to
    // right. All of them must be on one line.
    std::vector<std::size_t> FromLeftToRight(std::size_t first, std::size_t end) const;
    // Whether the text as a whole is read from right to left.
    bool IsRightToLeft() const { return _isRightToLeft; }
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
    bool HasSingleLastWord(const Lines& broken) const;

    std::shared_ptr<const Font> _font;
    float _size;
    std::string _plainText;
    std::vector<Letter> _letters;
    // The direction of each byte. If this is empty, all of the text is read from left to right.
    std::vector<std::uint8_t> _levels;
    bool _isRightToLeft = false;
};

}  // namespace stage
