#include "stage/screen/text_block.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <memory>
#include <numeric>
#include <span>

#include <unicode/ubidi.h>
#include <unicode/uchar.h>

#include "stage/assets/assets.h"
#include "stage/core/describe.h"
#include "stage/core/stage.h"
#include "stage/system/text.h"

namespace stage {

namespace {

constexpr float SuperscriptSize = 0.6f;
constexpr float SuperscriptRise = 0.4f;
constexpr float PictureSize = 1.15f;

char32_t ReadLetter(std::string_view text, std::size_t& at) {
    std::string_view rest = text.substr(at);
    const char32_t letter = NextCharacter(rest);
    at = text.size() - rest.size();
    return letter;
}

// Whether this character is a part of the one before it. Examples are joiners, skin tones and the tags of flags.
bool IsContinuation(char32_t letter) {
    return letter == 0x200D || (letter >= 0xFE00 && letter <= 0xFE0F) || letter == 0x20E3 ||
           (letter >= 0x1F3FB && letter <= 0x1F3FF) || (letter >= 0xE0020 && letter <= 0xE007F) ||
           (letter >= 0x0300 && letter <= 0x036F);
}

// Whether a character is shown as a coloured emoji. Older symbols are shown in colour only if the next character asks
// for it.
bool IsEmoji(char32_t letter, char32_t next) {
    constexpr char32_t AsPicture = 0xFE0F, FirstSkin = 0x1F3FB, LastSkin = 0x1F3FF;
    return next == AsPicture || (next >= FirstSkin && next <= LastSkin) ||
           u_hasBinaryProperty(static_cast<UChar32>(letter), UCHAR_EMOJI_PRESENTATION);
}

// Whether a line may end after this character although no space follows, as in Chinese.
bool BreaksAnywhere(char32_t letter) {
    return (letter >= 0x2E80 && letter <= 0xD7FF) || (letter >= 0xF900 && letter <= 0xFAFF) || letter >= 0x1F000;
}

std::string_view Unquoted(std::string_view value) {
    while (!value.empty() && (value.front() == '"' || value.front() == ' ')) value.remove_prefix(1);
    while (!value.empty() && (value.back() == '"' || value.back() == ' ')) value.remove_suffix(1);
    return value;
}

// Reads a font size: "70%" of the label's size, "40" units, or "+4" and "-4" for 4 units more or less than the label's
// size.
std::optional<float> ReadSize(std::string_view value, float base) {
    const bool isRelative = value.starts_with('+') || value.starts_with('-');
    const bool isPercent = value.ends_with('%');
    if (value.starts_with('+')) value.remove_prefix(1);
    if (isPercent) value.remove_suffix(1);
    float number = 0;
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
    if (error != std::errc() || end != value.data() + value.size()) return std::nullopt;
    const float size = isPercent ? base * number / 100 : isRelative ? base + number : number;
    return std::clamp(size, 0.0f, 1000.0f);
}

// Removes the tags from a text. Returns spans of the remaining text, each with the look that its tags ask for.
template <class Span>
class TagReader {
public:
    TagReader(const Span& base, std::string& plainText) : _base(base), _plainText(plainText) {}

    std::vector<Span> Read(std::string_view text) {
        while (!text.empty()) {
            const std::size_t length = text[0] == '<' ? ReadTag(text) : text[0] == '&' ? ReadEscape(text) : 0;
            if (length == 0) _plainText += text[0];
            text.remove_prefix(std::max<std::size_t>(length, 1));
        }
        return std::move(_spans);
    }

private:
    // Returns the length of the tag at the beginning. 0 if it isn't a tag: it then stays in the text.
    std::size_t ReadTag(std::string_view text) {
        const std::size_t end = text.find('>');
        return end != text.npos && Apply(text.substr(1, end - 1)) ? end + 1 : 0;
    }

    // Reads the two escapes that EscapeRichText writes.
    std::size_t ReadEscape(std::string_view text) {
        const bool isLess = text.starts_with("&lt;");
        if (!isLess && !text.starts_with("&amp;")) return 0;
        _plainText += isLess ? '<' : '&';
        return isLess ? 4 : 5;
    }

    bool Apply(std::string_view tag) {
        if (tag.starts_with('/')) return Close(tag.substr(1));
        const std::size_t equals = tag.find('=');
        const std::string_view name = tag.substr(0, equals);
        const std::string_view value = equals == tag.npos ? "" : Unquoted(tag.substr(equals + 1));
        if (EqualIgnoringCase(name, "br")) return _plainText += '\n', true;
        if (EqualIgnoringCase(name.substr(0, name.find(' ')), "sprite")) return AddSprite(value), true;
        const Span before = _now;
        const std::string_view known = ChangeLook(name, value);
        if (known.empty()) return false;
        _open.push_back({known, before});
        BeginSpan();
        return true;
    }

    // Returns the name of the tag, or an empty string if it is unknown.
    std::string_view ChangeLook(std::string_view name, std::string_view value) {
        if (EqualIgnoringCase(name, "b")) return SetStyle(Bold, true), "b";
        if (EqualIgnoringCase(name, "i")) return SetStyle(Italic, true), "i";
        if (EqualIgnoringCase(name, "sup")) {
            _now.rise += _now.size * SuperscriptRise;
            _now.size *= SuperscriptSize;
            return "sup";
        }
        if (EqualIgnoringCase(name, "size")) {
            if (const auto size = ReadSize(value, _base.size)) _now.size = *size;
            return "size";
        }
        if (EqualIgnoringCase(name, "color") || name.starts_with('#')) {
            if (const auto color = ParseColor(name.starts_with('#') ? name : value)) _now.color = color;
            return "color";
        }
        return {};
    }

    bool Close(std::string_view tag) {
        if (EqualIgnoringCase(tag, "sprite")) return true;
        const auto isKnown = [tag](std::string_view known) { return EqualIgnoringCase(tag, known); };
        if (std::ranges::none_of(std::array{"b", "i", "color", "size", "sup"}, isKnown)) return false;
        const auto last =
            std::find_if(_open.rbegin(), _open.rend(), [&](const Open& open) { return isKnown(open.tag); });
        if (last == _open.rend()) return true;
        GoBack(last->tag, last->before);
        _open.erase(std::next(last).base());
        BeginSpan();
        return true;
    }

    // Undoes only what this tag has changed, because tags may overlap.
    void GoBack(std::string_view tag, const Span& before) {
        if (tag == "b") return SetStyle(Bold, Has(before, Bold));
        if (tag == "i") return SetStyle(Italic, Has(before, Italic));
        if (tag == "color") _now.color = before.color;
        else _now.size = before.size;
        if (tag == "sup") _now.rise = before.rise;
    }

    void AddSprite(std::string_view name) {
        _now.sprite = Get<Assets>().Load<Sprite>(std::string(name));
        if (!_now.sprite) return;
        BeginSpan();
        // In the plain text, one character stands for the picture.
        _plainText += "\uFFFC";
        _now.sprite = nullptr;
        BeginSpan();
    }

    void BeginSpan() {
        _now.begin = _plainText.size();
        if (_spans.back().begin == _now.begin) _spans.back() = _now;
        else _spans.push_back(_now);
    }

    // The bits of FontStyle.
    enum StyleBit { Bold = 1, Italic = 2 };
    static bool Has(const Span& span, StyleBit bit) { return (static_cast<int>(span.style) & bit) != 0; }
    void SetStyle(StyleBit bit, bool isOn) {
        const int others = static_cast<int>(_now.style) & ~bit;
        _now.style = static_cast<FontStyle>(isOn ? others | bit : others);
    }

    // A tag that isn't closed yet, and the look of the text before the tag.
    struct Open {
        std::string_view tag;
        Span before;
    };

    const Span _base;
    std::string& _plainText;
    Span _now = _base;
    std::vector<Span> _spans{_base};
    std::vector<Open> _open;
};

TextBlock::Letter PictureLetter(std::shared_ptr<const Sprite> picture, float size) {
    const Vector2 shape = picture->Size();
    TextBlock::Letter letter;
    letter.sprite = std::move(picture);
    letter.size = size;
    letter.advance = shape.y > 0 ? size * PictureSize * shape.x / shape.y : 0;
    letter.mayBreak = true;
    return letter;
}

TextBlock::Letter LineEnd(float size) {
    TextBlock::Letter letter;
    letter.size = size;
    letter.isSpace = letter.endsLine = true;
    return letter;
}

// Returns the face for the letter at `at`. Moves `at` past this letter, and past the following ones that have the same
// face.
const Font::StyledFace* FindFace(const Font& font, FontStyle style, std::string_view text, std::size_t& at) {
    const Font::StyledFace* styled = nullptr;
    while (at < text.size() && text[at] != '\n') {
        std::size_t next = at;
        const char32_t letter = ReadLetter(text, next);
        if (!styled || !IsContinuation(letter)) {
            std::size_t after = next;
            const char32_t follower = after < text.size() ? ReadLetter(text, after) : 0;
            const Font::StyledFace* own = font.FaceFor(style, letter, IsEmoji(letter, follower));
            if (styled && own != styled) break;
            if (!styled) styled = own;
        }
        at = next;
    }
    return styled;
}

TextBlock::Letter LetterOf(const Font::StyledFace& styled, const Face::Glyph& glyph, char32_t letter, float size) {
    const float weight = styled.style.weight;
    TextBlock::Letter shaped;
    shaped.face = styled.face.get();
    shaped.style = styled.style;
    shaped.index = glyph.index;
    shaped.size = size;
    // Thicker letters need more room. Add only half of their extra width, so that the letters of a word stay close
    // together.
    shaped.advance = (glyph.advance + (glyph.advance > 0 ? weight : 0)) * size;
    shaped.offset = (glyph.offset + Vector2{weight / 2, 0}) * size;
    shaped.isSpace = letter == ' ' || letter == '\t' || letter == 0x3000;
    shaped.mayBreak = shaped.isSpace || letter == '-' || BreaksAnywhere(letter);
    return shaped;
}

float WidestWord(const std::vector<TextBlock::Letter>& letters) {
    float widest = 0, width = 0;
    for (const TextBlock::Letter& letter : letters) {
        if (!letter.isSpace) width += letter.advance;
        widest = std::max(widest, width);
        if (letter.mayBreak || letter.endsLine) width = 0;
    }
    return widest;
}

// Whether most words are read from right to left. The first word doesn't decide that: an English sentence may begin
// with an Arabic name.
bool IsMostlyRightToLeft(std::u16string_view text) {
    int more = 0;
    bool isInWord = false;
    for (const char16_t letter : text) {
        if (u_isWhitespace(letter)) isInWord = false;
        if (isInWord || !u_isalpha(letter)) continue;
        more += IsRightToLeftLetter(letter) ? 1 : -1;
        isInWord = true;
    }
    return more > 0;
}

}  // namespace

TextBlock::TextBlock(std::string_view text, std::shared_ptr<const Font> font, FontStyle style, float size, bool hasTags)
    : _font(std::move(font)), _size(size) {
    std::vector<Span> spans{{0, style, size, 0, {}}};
    std::string lines(text);
    std::erase(lines, '\r');
    if (hasTags) spans = ReadTags(lines, spans.front());
    else _plainText = std::move(lines);
    FindDirections();
    for (std::size_t i = 0; i < spans.size(); ++i)
        Shape(spans[i], spans[i].begin, i + 1 < spans.size() ? spans[i + 1].begin : _plainText.size());
}

std::vector<TextBlock::Span> TextBlock::ReadTags(std::string_view text, Span base) {
    return TagReader<Span>(base, _plainText).Read(text);
}

void TextBlock::FindDirections() {
    // The first bytes of letters in Hebrew, Arabic and related scripts. 0xEF begins their presentation forms, such as
    // U+FEFB.
    const auto mayBeginOne = [](char byte) { return ((byte & 0xF0) == 0xD0 && (byte & 0x0F) >= 6) || byte == '\xEF'; };
    if (std::ranges::none_of(_plainText, mayBeginOne)) return;
    std::u16string units;
    for (std::size_t at = 0; at < _plainText.size();) {
        const char32_t letter = ReadLetter(_plainText, at);
        // Replace emojis: they have no direction of their own.
        units += letter < 0x10000 ? static_cast<char16_t>(letter) : u'\uFFFC';
    }
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> directions(ubidi_open(), ubidi_close);
    const auto lay = [&](UBiDiLevel whole) {
        ubidi_setPara(directions.get(), units.data(), static_cast<std::int32_t>(units.size()), whole, nullptr, &error);
    };
    lay(UBIDI_DEFAULT_LTR);
    _isRightToLeft = ubidi_getParaLevel(directions.get()) % 2 != 0 && IsMostlyRightToLeft(units);
    lay(_isRightToLeft ? 1 : 0);
    const UBiDiLevel* const levels = ubidi_getLevels(directions.get(), &error);
    if (U_FAILURE(error)) return;
    std::size_t at = 0;
    for (const UBiDiLevel level : std::span(levels, units.size())) {
        ReadLetter(_plainText, at);
        _levels.resize(at, level);
    }
}

std::vector<std::size_t> TextBlock::FromLeftToRight(std::size_t first, std::size_t end) const {
    std::vector<std::size_t> order(end - first);
    std::iota(order.begin(), order.end(), first);
    if (_levels.empty()) return order;
    std::vector<UBiDiLevel> levels;
    for (std::size_t i = first; i < end; ++i) levels.push_back(_letters[i].level);
    // Spaces at the end of the line stay there, whatever the direction of the last word is.
    for (std::size_t i = end; i > first && _letters[i - 1].isSpace; --i) levels[i - 1 - first] = _isRightToLeft ? 1 : 0;
    std::vector<std::int32_t> places(levels.size());
    ubidi_reorderVisual(levels.data(), static_cast<std::int32_t>(levels.size()), places.data());
    std::ranges::transform(
        places, order.begin(), [&](std::int32_t place) { return first + static_cast<std::size_t>(place); });
    return order;
}

void TextBlock::Shape(const Span& span, std::size_t begin, std::size_t end) {
    const auto add = [&](Letter letter, std::size_t place) {
        letter.offset.y += span.rise;
        letter.color = span.color;
        letter.place = static_cast<std::uint32_t>(place);
        letter.level = LevelAt(place);
        _letters.push_back(std::move(letter));
    };
    if (span.sprite && end > begin) return add(PictureLetter(span.sprite, span.size), begin);
    // Cut off the text after `end`: a damaged character right before `end` must not use any bytes of what follows.
    const std::string_view text = std::string_view(_plainText).substr(0, end);
    for (std::size_t at = begin; at < end;) {
        if (text[at] == '\n') {
            add(LineEnd(span.size), at++);
            continue;
        }
        const std::size_t first = at;
        std::size_t turn = _levels.empty() ? end : first;
        while (turn < end && _levels[turn] == _levels[first]) ++turn;
        const Font::StyledFace* styled = FindFace(*_font, span.style, text.substr(0, turn), at);
        if (!styled) return;
        for (const Face::Glyph& glyph : styled->face->Shape(_plainText, first, at, LevelAt(first) % 2 != 0)) {
            std::size_t next = glyph.place;
            add(LetterOf(*styled, glyph, ReadLetter(_plainText, next), span.size), glyph.place);
        }
    }
}

TextBlock::Lines TextBlock::Break(float width) const {
    Lines result;
    // Allow for rounding errors: a line that was measured to fit must not be broken.
    const float room = width + 0.01f;
    const auto add = [&](std::size_t first, std::size_t end) {
        Line line{first, end};
        float size = 0, x = 0;
        for (std::size_t i = first; i < end; ++i) {
            const Letter& letter = _letters[i];
            x += letter.advance;
            if (!letter.isSpace) line.width = x;
            size = std::max(size, letter.size);
        }
        const bool isBroken = end < _letters.size() && !_letters[end].endsLine;
        if (_isRightToLeft && isBroken) line.left = line.width - x;
        // Include spaces at the end, so that the caret is visible after them while the player types from right to left.
        else if (_isRightToLeft) line.width = x;
        if (first == end) size = _size;
        line.ascent = size * _font->Ascent();
        line.descent = size * _font->Descent();
        result.size.x = std::max(result.size.x, line.width);
        result.size.y += line.ascent + line.descent;
        result.lines.push_back(line);
    };

    if (_letters.empty()) return result;
    std::size_t first = 0, afterBreak = 0;
    float x = 0;
    for (std::size_t i = 0; i < _letters.size(); ++i) {
        const Letter& letter = _letters[i];
        if (letter.endsLine) {
            add(first, i);
            first = afterBreak = i + 1;
            x = 0;
            continue;
        }
        if (x + letter.advance > room && !letter.isSpace && i > first && letter.advance > 0) {
            const std::size_t next = afterBreak > first ? afterBreak : i;
            add(first, next);
            first = afterBreak = next;
            x = 0;
            i = next - 1;
            continue;
        }
        x += letter.advance;
        if (letter.mayBreak) afterBreak = i + 1;
    }
    add(first, _letters.size());
    return result;
}

TextBlock::Lines TextBlock::BreakWithoutSingleLastWord(float width) const {
    constexpr float Narrowest = 0.7f, Step = 0.05f;
    Lines lines = Break(width);
    if (!HasSingleLastWord(lines)) return lines;
    // Don't make lines narrower than the widest word: a split word would be worse than a single word on the last line.
    const float widestWord = WidestWord(_letters);
    for (float part = 1 - Step; part > Narrowest && width * part >= widestWord; part -= Step) {
        Lines narrower = Break(width * part);
        if (narrower.lines.size() > lines.lines.size()) break;
        if (!HasSingleLastWord(narrower)) return narrower;
    }
    return lines;
}

bool TextBlock::HasSingleLastWord(const Lines& broken) const {
    if (broken.lines.size() < 2) return false;
    const Line& last = broken.lines.back();
    if (last.first == last.end || _letters[last.first - 1].endsLine) return false;
    return std::none_of(_letters.begin() + static_cast<std::ptrdiff_t>(last.first),
        _letters.begin() + static_cast<std::ptrdiff_t>(last.end) - 1,
        [](const Letter& letter) { return letter.mayBreak; });
}

}  // namespace stage
