// Text on a canvas.
#pragma once

#include <string>

#include "stage/screen/font.h"
#include "stage/screen/graphic.h"
#include "stage/screen/text_block.h"

namespace stage {

enum class HorizontalAlignment { Left, Center, Right };
BOOST_DESCRIBE_ENUM(HorizontalAlignment, Left, Center, Right)
enum class VerticalAlignment { Top, Middle, Bottom };
BOOST_DESCRIBE_ENUM(VerticalAlignment, Top, Middle, Bottom)
// What happens to text that doesn't fit.
enum class TextOverflow { Show, Cut, Ellipsis };
BOOST_DESCRIBE_ENUM(TextOverflow, Show, Cut, Ellipsis)

// Texts may contain these tags: <b>, <i>, <color=#RRGGBB or name>, <size=120%> or <size=40>, <sup>,
// <sprite=theme:coin>, <br>. Unclosed and unknown tags do no harm. If players have written a text, escape it with this
// function, or switch off the tags.
std::string EscapeRichText(std::string_view text);

class Text : public Graphic {
public:
    const std::string& GetText() const { return _text; }
    virtual void SetText(std::string text);

    const std::shared_ptr<const Font>& GetFont() const { return _font; }
    void SetFont(std::shared_ptr<const Font> font);
    float FontSize() const { return _fontSize; }
    void SetFontSize(float size);
    void SetFontStyle(FontStyle style);
    VerticalAlignment GetVerticalAlignment() const { return _verticalAlignment; }
    void SetAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical);
    void SetWraps(bool wraps);
    // Whether the last line may have only one word. Set this while a text is being typed, so that its lines don't move.
    void SetAllowsSingleLastWord(bool allows);
    void SetOverflow(TextOverflow overflow);
    void SetHasTags(bool hasTags);
    // Whether the text shrinks from the font size until it fits. It doesn't shrink below `smallest`.
    void SetAutoSize(bool autoSize, float smallest = 18);

    // The size that the text needs. Correct immediately after the text has changed, with or without a window.
    float PreferredWidth() const;
    float PreferredHeight() const;
    float PreferredHeight(float width) const;
    // Whether the text is too large for its rectangle, even if it is cut off there.
    bool IsOverflowing() const;
    // The text as the player sees it: without tags, and without the part that is cut off. If "…" replaces that part, it
    // also hides the last letters of this text.
    std::string VisibleText() const;

    float PreferredSize(Axis axis) const override;
    void Build(Mesh& mesh, float pixels) const override;

private:
    friend class TextPlaces;
    void MarkTextChanged();
    const TextBlock& Block() const;
    // Breaks the text into lines of this width at the full font size. Remembers the result for the last few widths.
    const TextBlock::Lines& LinesFor(float width) const;
    // What is drawn: the scale at which the text fits, its lines at this scale, and how many of them are shown.
    struct Shown {
        float scale = 1;
        const TextBlock::Lines* lines = nullptr;
        std::size_t lineCount = 0;
        bool isCut = false;
    };
    Shown Fit() const;
    // The upper edge of the first line, and the left edge of a line of this width.
    float TopOfLines(const Shown& shown) const;
    float LeftOfLine(float width) const;
    void DrawPicture(Mesh& mesh, const TextBlock::Letter& letter, Vector2 at, float scale, float pixels) const;
    std::size_t EndOfCutLine(const TextBlock::Line& line, float room, float ellipsis) const;

    std::string _text;
    std::shared_ptr<const Font> _font;
    float _fontSize = 36;
    FontStyle _fontStyle = FontStyle::Normal;
    HorizontalAlignment _horizontalAlignment = HorizontalAlignment::Left;
    VerticalAlignment _verticalAlignment = VerticalAlignment::Middle;
    TextOverflow _overflow = TextOverflow::Show;
    bool _wraps = true;
    bool _allowsSingleLastWord = false;
    bool _hasTags = true;
    bool _autoSize = false;
    float _smallestSize = 18;

    mutable std::unique_ptr<TextBlock> _block;
    struct Broken {
        float width = -1;
        TextBlock::Lines lines;
    };
    mutable std::array<Broken, 3> _broken;
    mutable std::size_t _nextBroken = 0;

    STAGE_DESCRIBE(Text, (Graphic), SetText, SetFontSize, _text, _font, _fontSize, _fontStyle, _horizontalAlignment,
        _verticalAlignment, _overflow, _wraps, _hasTags, _autoSize, _smallestSize)
};

STAGE_COMPILED_ONCE(Text);

}  // namespace stage
