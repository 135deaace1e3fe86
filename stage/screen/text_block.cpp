#include "stage/screen/text_block.h"

#include <charconv>

#include <unicode/uchar.h>

#include "stage/assets/assets.h"
#include "stage/core/describe.h"
#include "stage/core/stage.h"

namespace stage {

namespace {

constexpr float SuperscriptSize = 0.6f;
constexpr float SuperscriptRise = 0.4f;
constexpr float PictureSize = 1.15f;

char32_t ReadLetter(std::string_view text, std::size_t& at) {
    const auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    const unsigned first = byte(at);
    const std::size_t length = first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t letter = length == 1 ? first : first & (0xFFu >> (length + 1));
    for (std::size_t i = 1; i < length; ++i) letter = (letter << 6) | (byte(at + i) & 0x3F);
    at = std::min(at + length, text.size());
    return letter;
}

// Joiners, variants, skin tones and flags' tags: they belong to the letter before them.
bool IsContinuation(char32_t letter) {
    return letter == 0x200D || (letter >= 0xFE00 && letter <= 0xFE0F) || letter == 0x20E3 ||
           (letter >= 0x1F3FB && letter <= 0x1F3FF) || (letter >= 0xE0020 && letter <= 0xE007F) ||
           (letter >= 0x0300 && letter <= 0x036F);
}

// Shown in colours, unless it is an old sign that nobody asked to be an emoji.
bool IsEmoji(char32_t letter, char32_t next) {
    constexpr char32_t AsPicture = 0xFE0F, FirstSkin = 0x1F3FB, LastSkin = 0x1F3FF;
    return next == AsPicture || (next >= FirstSkin && next <= LastSkin) ||
           u_hasBinaryProperty(static_cast<UChar32>(letter), UCHAR_EMOJI_PRESENTATION);
}

// Scripts that put no blanks between words.
bool BreaksAnywhere(char32_t letter) {
    return (letter >= 0x2E80 && letter <= 0xD7FF) || (letter >= 0xF900 && letter <= 0xFAFF) || letter >= 0x1F000;
}

std::string_view Unquoted(std::string_view value) {
    while (!value.empty() && (value.front() == '"' || value.front() == ' ')) value.remove_prefix(1);
    while (!value.empty() && (value.back() == '"' || value.back() == ' ')) value.remove_suffix(1);
    return value;
}

// "70%" of the label's size, "40" units, "+4" or "-4" units more.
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

}  // namespace

TextBlock::TextBlock(std::string_view text, std::shared_ptr<const Font> font, FontStyle style, float size, bool hasTags)
    : _font(std::move(font)), _size(size) {
    std::vector<Span> spans{{0, style, size, 0, {}}};
    std::string lines(text);
    std::erase(lines, '\r');
    if (hasTags) spans = ReadTags(lines, spans.front());
    else _plainText = std::move(lines);
    for (std::size_t i = 0; i < spans.size(); ++i)
        Shape(spans[i], spans[i].begin, i + 1 < spans.size() ? spans[i + 1].begin : _plainText.size());
}

std::vector<TextBlock::Span> TextBlock::ReadTags(std::string_view text, Span base) {
    // What each open tag replaced.
    struct Open {
        std::string_view tag;
        Span before;
    };
    std::vector<Span> spans{base};
    std::vector<Open> open;
    Span now = base;
    const auto change = [&] {
        now.begin = _plainText.size();
        if (spans.back().begin == now.begin) spans.back() = now;
        else spans.push_back(now);
    };
    const auto close = [&](std::string_view tag) {
        for (std::size_t i = open.size(); i-- > 0;) {
            if (open[i].tag != tag) continue;
            // Tags may overlap: only what this one changed goes back.
            const Span& before = open[i].before;
            if (tag == "color") now.color = before.color;
            else if (tag == "size") now.size = before.size;
            else if (tag == "sup") now.size = before.size, now.rise = before.rise;
            else {
                const int bit = tag == "b" ? 1 : 2;
                now.style = static_cast<FontStyle>((static_cast<int>(now.style) & ~bit) |
                                                   (static_cast<int>(before.style) & bit));
            }
            open.erase(open.begin() + static_cast<std::ptrdiff_t>(i));
            return change();
        }
    };
    const auto addStyle = [&](int bit) { now.style = static_cast<FontStyle>(static_cast<int>(now.style) | bit); };

    // False for what is no tag: it stays in the text.
    const auto apply = [&](std::string_view tag) {
        if (tag.starts_with('/')) {
            tag.remove_prefix(1);
            for (const std::string_view known : {"b", "i", "color", "size", "sup", "sprite"})
                if (EqualIgnoringCase(tag, known)) return close(known), true;
            return false;
        }
        const std::size_t equals = tag.find('=');
        const std::string_view name = tag.substr(0, equals);
        const std::string_view value = equals == tag.npos ? "" : Unquoted(tag.substr(equals + 1));
        const Span before = now;
        const auto opened = [&](std::string_view known) {
            open.push_back({known, before});
            change();
            return true;
        };
        if (EqualIgnoringCase(name, "br")) return _plainText += '\n', true;
        if (EqualIgnoringCase(name, "b")) return addStyle(1), opened("b");
        if (EqualIgnoringCase(name, "i")) return addStyle(2), opened("i");
        if (EqualIgnoringCase(name, "sup")) {
            now.rise += now.size * SuperscriptRise;
            now.size *= SuperscriptSize;
            return opened("sup");
        }
        if (EqualIgnoringCase(name, "size")) {
            if (const auto size = ReadSize(value, base.size)) now.size = *size;
            return opened("size");
        }
        if (EqualIgnoringCase(name, "color") || name.starts_with('#')) {
            if (const auto color = ParseColor(name.starts_with('#') ? name : value)) now.color = color;
            return opened("color");
        }
        if (!EqualIgnoringCase(name.substr(0, name.find(' ')), "sprite")) return false;
        now.sprite = Get<Assets>().Load<Sprite>(std::string(value));
        if (!now.sprite) return true;
        change();
        // What a reader's plain text has in its place.
        _plainText += "\uFFFC";
        now.sprite = nullptr;
        change();
        return true;
    };

    for (std::size_t at = 0; at < text.size();) {
        if (text[at] == '<') {
            const std::size_t end = text.find('>', at);
            if (end != text.npos && apply(text.substr(at + 1, end - at - 1))) {
                at = end + 1;
                continue;
            }
        } else if (text[at] == '&') {
            // The two that EscapeRichText writes.
            const std::string_view rest = text.substr(at);
            const bool isLess = rest.starts_with("&lt;");
            if (isLess || rest.starts_with("&amp;")) {
                _plainText += isLess ? '<' : '&';
                at += isLess ? 4 : 5;
                continue;
            }
        }
        _plainText += text[at++];
    }
    return spans;
}

void TextBlock::Shape(const Span& span, std::size_t begin, std::size_t end) {
    if (span.sprite && end > begin) {
        const Vector2 size = span.sprite->Size();
        Letter letter;
        letter.sprite = span.sprite;
        letter.size = span.size;
        letter.advance = size.y > 0 ? span.size * PictureSize * size.x / size.y : 0;
        letter.offset.y = span.rise;
        letter.place = static_cast<std::uint32_t>(begin);
        letter.mayBreak = true;
        _letters.push_back(letter);
        return;
    }
    // A broken letter at the end takes nothing from what follows.
    const std::string_view text = std::string_view(_plainText).substr(0, end);
    std::size_t at = begin;
    while (at < end) {
        if (_plainText[at] == '\n') {
            Letter letter;
            letter.size = span.size;
            letter.place = static_cast<std::uint32_t>(at++);
            letter.isSpace = letter.endsLine = true;
            _letters.push_back(letter);
            continue;
        }
        // As many letters as one face has.
        const std::size_t first = at;
        const Font::Cut* cut = nullptr;
        while (at < end && _plainText[at] != '\n') {
            std::size_t next = at;
            const char32_t letter = ReadLetter(text, next);
            if (!cut || !IsContinuation(letter)) {
                std::size_t after = next;
                const char32_t follower = after < end ? ReadLetter(text, after) : 0;
                const Font::Cut* own = _font->CutFor(span.style, letter, IsEmoji(letter, follower));
                // The words of a script that is read from the right only keep their order together.
                const bool isBetweenWords = cut && letter == ' ' && !cut->face->HasColors() && follower != ' ' &&
                                            _font->CutFor(span.style, follower, false) == cut;
                if (cut && own != cut && !isBetweenWords) break;
                if (!cut) cut = own;
            }
            at = next;
        }
        if (!cut) return;
        for (const Face::Glyph& glyph : cut->face->Shape(_plainText, first, at)) {
            std::size_t next = glyph.place;
            const char32_t letter = ReadLetter(_plainText, next);
            const float weight = cut->style.weight;
            Letter added;
            added.face = cut->face.get();
            added.style = cut->style;
            added.index = glyph.index;
            added.size = span.size;
            // Thicker letters need room, but less than they grow: they should keep together.
            added.advance = (glyph.advance + (glyph.advance > 0 ? weight : 0)) * span.size;
            added.offset = (glyph.offset + Vector2{weight / 2, 0}) * span.size + Vector2{0, span.rise};
            added.color = span.color;
            added.place = glyph.place;
            added.isSpace = letter == ' ' || letter == '\t' || letter == 0x3000;
            added.mayBreak = added.isSpace || letter == '-' || BreaksAnywhere(letter);
            _letters.push_back(added);
        }
    }
}

TextBlock::Lines TextBlock::Break(float width) const {
    Lines result;
    // Rounding must not break a line that was measured to fit.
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

TextBlock::Lines TextBlock::BreakWithCompany(float width) const {
    constexpr float Narrowest = 0.7f, Step = 0.05f;
    Lines lines = Break(width);
    if (!LeavesWordAlone(lines)) return lines;
    for (float part = 1 - Step; part > Narrowest; part -= Step) {
        Lines narrower = Break(width * part);
        if (narrower.lines.size() > lines.lines.size()) break;
        if (!LeavesWordAlone(narrower)) return narrower;
    }
    return lines;
}

bool TextBlock::LeavesWordAlone(const Lines& broken) const {
    if (broken.lines.size() < 2) return false;
    const Line& last = broken.lines.back();
    if (last.first == last.end || _letters[last.first - 1].endsLine) return false;
    return std::none_of(_letters.begin() + static_cast<std::ptrdiff_t>(last.first),
                        _letters.begin() + static_cast<std::ptrdiff_t>(last.end) - 1,
                        [](const Letter& letter) { return letter.mayBreak; });
}

}  // namespace stage
