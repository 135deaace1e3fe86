/*
 * Turns a string into placed letters and pictures. The setters only mark what has become outdated;
 * the text block and its lines are built when a measurement or a drawing first needs them, and are
 * then kept. Fit chooses the scale and the lines to show, and the overflow check, the visible text
 * and the mesh all start from its result. Lines are measured at the full font size and multiplied
 * by the scale afterwards. Fit and the methods that use it need a rectangle.
 */
#include "stage/screen/text.h"

#include <algorithm>

#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/mesh.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/text_changes.h"
#include "stage/screen/theme.h"

namespace stage {

STAGE_REGISTER(Text);

namespace {

constexpr float AnyWidth = 1e9f;
// Automatic font sizes change in steps, so that labels with slightly longer or shorter texts look alike.
constexpr int SizeSteps = 24;
// In pixels. Larger letters are drawn at this size and stretched.
constexpr float LargestLetter = 1024;

}  // namespace

// The ampersand is escaped too, so that a text which already contains an entity keeps it as
// written: "a<b&c" becomes "a&lt;b&amp;c".
std::string EscapeRichText(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        if (letter == '<') escaped += "&lt;";
        else if (letter == '&') escaped += "&amp;";
        else escaped += letter;
    }
    return escaped;
}

void Text::SetText(std::string text) {
    if (_text == text) return;
    _text = std::move(text);
    MarkTextChanged();
}

void Text::SetFont(std::shared_ptr<const Font> font) {
    _font = std::move(font);
    MarkTextChanged();
}

void Text::SetFontSize(float size) {
    if (_fontSize == size) return;
    _fontSize = size;
    MarkTextChanged();
}

void Text::SetFontStyle(FontStyle style) {
    _fontStyle = style;
    MarkTextChanged();
}

// Alignment only moves finished lines, so the block, its line breaks and the requested size all
// stay as they are.
void Text::SetAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical) {
    _horizontalAlignment = horizontal;
    _verticalAlignment = vertical;
    MarkChanged();
}

// The letters stay the same and lines are remembered by width, so the block can be kept. Only the
// requested size may differ.
void Text::SetWraps(bool wraps) {
    _wraps = wraps;
    MarkSizeRequestChanged();
}

void Text::SetAllowsSingleLastWord(bool allows) {
    _allowsSingleLastWord = allows;
    MarkTextChanged();
}

void Text::SetOverflow(TextOverflow overflow) {
    _overflow = overflow;
    MarkChanged();
}

void Text::SetHasTags(bool hasTags) {
    _hasTags = hasTags;
    MarkTextChanged();
}

void Text::SetAutoSize(bool autoSize, float smallest) {
    _autoSize = autoSize;
    _smallestSize = smallest;
    MarkSizeRequestChanged();
}

// The remembered lines are outdated now as well, but Block discards them when it builds the new
// block, and LinesFor calls Block before it looks at them.
void Text::MarkTextChanged() {
    _block.reset();
    MarkSizeRequestChanged();
}

Event<const Text&>& OnTextMeasured() {
    static Event<const Text&> event;
    return event;
}

const TextBlock& Text::Block() const {
    if (!_block) {
        _block = std::make_unique<TextBlock>(
            _text, _font ? _font : Theme::Current().DefaultFont(), _fontStyle, _fontSize, _hasTags);
        // A width of -1 marks an entry as empty. The new block is already stored when the event is
        // raised, so a handler can measure this text without building it again.
        for (Broken& broken : _broken) broken.width = -1;
        if (GetObject().IsInScene()) OnTextMeasured().Raise(*this);
    }
    return *_block;
}

// The entries are overwritten in turn, so a returned reference holds until three more new widths
// have been requested or the block is rebuilt.
const TextBlock::Lines& Text::LinesFor(float width) const {
    const TextBlock& block = Block();
    for (const Broken& broken : _broken)
        if (broken.width == width) return broken.lines;
    Broken& broken = _broken[_nextBroken++ % _broken.size()];
    broken = {width, _allowsSingleLastWord ? block.Break(width) : block.BreakWithoutSingleLastWord(width)};
    return broken.lines;
}

float Text::PreferredWidth() const { return LinesFor(AnyWidth).size.x; }
float Text::PreferredHeight() const { return PreferredHeight(GetRect() ? GetRect()->Width() : AnyWidth); }
float Text::PreferredHeight(float width) const { return LinesFor(_wraps ? width : AnyWidth).size.y; }

float Text::PreferredSize(Axis axis) const { return axis == Axis::Horizontal ? PreferredWidth() : PreferredHeight(); }

namespace {

// A line splits a word if more letters follow it, neither the last letter nor the next one ends a
// line, and no break is allowed after the last letter.
bool SplitsWord(const std::vector<TextBlock::Letter>& letters, const TextBlock::Lines& lines) {
    return std::ranges::any_of(lines.lines, [&](const TextBlock::Line& line) {
        return line.end > line.first && line.end < letters.size() && !letters[line.end].endsLine &&
               !letters[line.end - 1].endsLine && !letters[line.end - 1].mayBreak;
    });
}

}  // namespace

bool Text::IsOverflowing() const {
    const Shown shown = Fit();
    const Vector2 size = shown.lines->size * shown.scale, room = GetRect()->Size();
    // The text is also too large if a word is wider than its line and has to be split.
    return size.x > room.x + 0.01f || size.y > room.y + 0.01f || SplitsWord(Block().Letters(), *shown.lines);
}

Text::Shown Text::Fit() const {
    const Vector2 room = GetRect()->Size();
    const auto linesAt = [&](float scale) -> const TextBlock::Lines& {
        // Lines are broken at the full font size, so the room grows as the scale shrinks: 200
        // units at scale 0.5 hold what 400 hold at scale 1.
        return LinesFor(_wraps ? room.x / scale : AnyWidth);
    };
    const auto fits = [&](float scale) {
        const TextBlock::Lines& lines = linesAt(scale);
        const Vector2 size = lines.size * scale;
        return size.x <= room.x + 0.01f && size.y <= room.y + 0.01f && !SplitsWord(Block().Letters(), lines);
    };
    Shown shown;
    if (_autoSize && _smallestSize < _fontSize && !fits(1)) {
        const float smallest = _smallestSize / _fontSize;
        const auto scaleAt = [&](int step) { return Lerp(smallest, 1, static_cast<float>(step) / SizeSteps); };
        // A binary search in which `high` is known not to fit. With sizes from 18 to 36, a step is
        // 0.75, and the first test is step 12, which is size 27. If nothing fits, `low` stays 0,
        // which is the smallest size.
        int low = 0, high = SizeSteps;
        while (high - low > 1) {
            const int middle = (low + high) / 2;
            (fits(scaleAt(middle)) ? low : high) = middle;
        }
        shown.scale = scaleAt(low);
    }
    // Requested again after the search, because the tests may have overwritten the entry for this
    // scale.
    shown.lines = &linesAt(shown.scale);
    shown.lineCount = shown.lines->lines.size();
    if (_overflow == TextOverflow::Show) return shown;
    float height = 0;
    for (std::size_t i = 0; i < shown.lineCount; ++i) {
        height += (shown.lines->lines[i].ascent + shown.lines->lines[i].descent) * shown.scale;
        // The first line is kept even if it is too high. Otherwise, the first line that doesn't
        // fit lowers the count to its own index, which also ends the loop.
        if (height <= room.y + 0.01f || i == 0) continue;
        shown.lineCount = i;
        shown.isCut = true;
    }
    // Catches a line that is too wide although its height fits, such as a long text that doesn't
    // wrap.
    if (shown.lineCount > 0 && shown.lines->lines[shown.lineCount - 1].width * shown.scale > room.x + 0.01f)
        shown.isCut = true;
    return shown;
}

// Works at the full font size, so callers divide the room by the scale. If each letter is 10 wide,
// the room 35 and the ellipsis 8, the third letter would need 38, so two letters stay.
std::size_t Text::EndOfCutLine(const TextBlock::Line& line, float room, float ellipsis) const {
    float x = 0;
    for (std::size_t i = line.first; i < line.end; ++i) {
        x += Block().Letters()[i].advance;
        if (x + ellipsis > room) return i;
    }
    return line.end;
}

std::string Text::VisibleText() const {
    const Shown shown = Fit();
    const std::string& text = Block().PlainText();
    if (!shown.isCut || shown.lineCount == 0) return text;
    // The ellipsis counts as 0 wide here, so letters that it covers on the screen are still
    // returned.
    const std::size_t end = EndOfCutLine(shown.lines->lines[shown.lineCount - 1], GetRect()->Width() / shown.scale, 0);
    return end < Block().Letters().size() ? text.substr(0, Block().Letters()[end].place) : text;
}

void Text::DrawPicture(Mesh& mesh, const TextBlock::Letter& letter, Vector2 at, float scale, float pixels) const {
    const Sprite& sprite = *letter.sprite;
    const Vector2 size = sprite.Size();
    // The advance decides the width, and the height follows from the proportions of the sprite.
    const float width = letter.advance * scale, factor = size.x > 0 ? width / size.x : 0;
    const Sprite::Piece piece = sprite.PieceFor(factor * pixels);
    if (!piece.texture || piece.texture->Width() == 0) return;
    // Centre the picture on the capitals beside it.
    const float height = size.y * factor, capital = letter.size * scale * 0.7f, bleed = sprite.Bleed() * factor;
    // Capitals count as 0.7 of the letter size. At size 36 that is 25.2, so a picture 40 high
    // starts 7.4 below the baseline.
    const Vector2 corner = at + letter.offset * scale + Vector2{0, (capital - height) / 2};
    mesh.Use(piece.texture);
    mesh.AddQuad({corner.x - bleed, corner.y - bleed, width + 2 * bleed, height + 2 * bleed}, piece.part,
        ToPixel({1, 1, 1, ShownColor().a}));
}

float Text::TopOfLines(const Shown& shown) const {
    float height = 0;
    for (std::size_t i = 0; i < shown.lineCount; ++i)
        height += shown.lines->lines[i].ascent + shown.lines->lines[i].descent;
    const Rect room = GetRect()->LocalRect();
    const float above[] = {0, 0.5f, 1};
    return room.Max().y - (room.height - height * shown.scale) * above[static_cast<std::size_t>(_verticalAlignment)];
}

float Text::LeftOfLine(float width) const {
    const Rect room = GetRect()->LocalRect();
    const float before[] = {0, 0.5f, 1};
    return room.x + (room.width - width) * before[static_cast<std::size_t>(_horizontalAlignment)];
}

namespace {

// Draws a letter. Its picture is placed on whole pixels, so that it is sharp. A small letter can be shifted within its
// picture by quarters of a pixel, so that all letters are evenly spaced.
void DrawLetter(Mesh& mesh, const TextBlock::Letter& letter, Vector2 at, float scale, float pixels, Color color) {
    const Vector2 place = (at + letter.offset * scale) * pixels;
    const float size = letter.size * scale * pixels;
    // Rounds to the nearest quarter: 10.3 becomes 10.25, so the picture is placed at 10 and the
    // letter is shifted by 0.25 within it. From a size of 60 pixels, the shift is left out.
    const float x = std::floor(place.x * 4 + 0.5f) / 4, left = std::floor(x), baseline = std::round(place.y);
    if (!std::isfinite(size)) return;
    const float growth = std::max(size / LargestLetter, 1.0f);
    const auto* const picture =
        Get<PicturePages>().Letter(*letter.face, letter.index, size / growth, letter.style, size < 60 ? x - left : 0);
    if (!picture || !picture->page) return;
    // A letter's own colour replaces that of the text, but is still multiplied by its alpha, so
    // that the whole text fades together.
    if (letter.color) color = *letter.color * Color{1, 1, 1, color.a};
    if (picture->hasColors) color = Color{1, 1, 1, color.a};
    mesh.Use(picture->page);
    const Vector2 corner = Vector2{left, baseline} + picture->corner * growth;
    const Vector2 extent = picture->part.Size() * growth;
    // Pixels are turned back into canvas units. The corner is the upper one, while a rectangle
    // starts at its lower edge, so the height is subtracted.
    mesh.AddQuad(Rect{corner.x / pixels, (corner.y - extent.y) / pixels, extent.x / pixels, extent.y / pixels},
        picture->part, ToPixel(color));
}

}  // namespace

void Text::Build(Mesh& mesh, float pixels) const {
    mesh.Snapping = Mesh::Snap::Origin;
    const Shown shown = Fit();
    if (shown.lineCount == 0) return;
    const std::vector<TextBlock::Letter>& letters = Block().Letters();
    const float scale = shown.scale;
    const Color color = ShownColor();
    const auto draw = [&](const TextBlock::Letter& letter, Vector2 at) {
        if (letter.sprite) DrawPicture(mesh, letter, at, scale, pixels);
        else DrawLetter(mesh, letter, at, scale, pixels, color);
    };

    float top = TopOfLines(shown);
    for (std::size_t i = 0; i < shown.lineCount; ++i) {
        const TextBlock::Line& line = shown.lines->lines[i];
        std::size_t end = line.end;
        float width = line.width, left = line.left;
        std::vector<TextBlock::Letter> ellipsis;
        if (shown.isCut && i + 1 == shown.lineCount && _overflow != TextOverflow::Show) {
            if (_overflow == TextOverflow::Ellipsis)
                ellipsis = TextBlock("…", _font ? _font : Theme::Current().DefaultFont(), _fontStyle, _fontSize, false)
                               .Letters();
            const float dots = ellipsis.empty() ? 0 : ellipsis.front().advance;
            end = EndOfCutLine(line, GetRect()->Width() / scale, dots);
            // The line is shorter now, so its width is added up again from what remains.
            // Otherwise, centred and right-aligned lines would be misplaced.
            width = dots;
            left = 0;
            for (std::size_t letter = line.first; letter < end; ++letter) width += letters[letter].advance;
        }
        float x = LeftOfLine(width * scale) + left * scale;
        const float baseline = top - line.ascent * scale;
        const auto drawNext = [&](const TextBlock::Letter& letter) {
            if (!letter.isSpace) draw(letter, {x, baseline});
            x += letter.advance * scale;
        };
        // `x` runs from left to right for both directions of writing, so the ellipsis of a
        // right-to-left text has to come first to stand at its end.
        if (Block().IsRightToLeft()) std::ranges::for_each(ellipsis, drawNext);
        for (const std::size_t letter : Block().FromLeftToRight(line.first, end)) drawNext(letters[letter]);
        if (!Block().IsRightToLeft()) std::ranges::for_each(ellipsis, drawNext);
        top -= (line.ascent + line.descent) * scale;
    }
}

STAGE_COMPILE(Text);

}  // namespace stage
