#include "stage/screen/text.h"

#include "stage/scene/transform.h"
#include "stage/screen/font.h"

namespace stage {

STAGE_REGISTER(Text);

std::string EscapeRichText(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        // A backslash before "<" makes it an ordinary letter.
        if (letter == '<' || letter == '\\') escaped += '\\';
        escaped += letter;
    }
    return escaped;
}

Text::Text() = default;
Text::~Text() = default;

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
void Text::SetAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical) {
    _horizontalAlignment = horizontal;
    _verticalAlignment = vertical;
    MarkChanged();
}
void Text::SetWraps(bool wraps) {
    _wraps = wraps;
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
    MarkTextChanged();
}
void Text::MarkTextChanged() { MarkWishChanged(); }

float Text::PreferredWidth() const { return static_cast<float>(_text.size()) * _fontSize * 0.5f; }
float Text::PreferredHeight() const { return PreferredHeight(GetRect() ? GetRect()->Width() : 0); }
float Text::PreferredHeight(float width) const {
    const float lines = _wraps && width > 0 ? std::ceil(PreferredWidth() / width) : 1;
    return lines * _fontSize * 1.25f;
}
bool Text::IsOverflowing() const { return PreferredHeight() > GetRect()->Height(); }
std::string Text::VisibleText() const { return _text; }
float Text::PreferredSize(Axis axis) const { return axis == Axis::Horizontal ? PreferredWidth() : PreferredHeight(); }
void Text::Build(Mesh&, float) const {}

}  // namespace stage
