#include "stage/screen/font.h"

namespace stage {

namespace {

constexpr float MadeBold = 0.022f;
constexpr float MadeItalic = 0.2f;

}  // namespace

void Font::Complete() {
    Cut& normal = _cuts[0];
    if (!normal.face && !_fallbacks.empty()) normal = _fallbacks.front();
    if (!normal.face) return;
    for (std::size_t i = 1; i < _cuts.size(); ++i) {
        if (_cuts[i].face) continue;
        const bool isBold = i & 1, isItalic = i & 2;
        _cuts[i] = isItalic && isBold ? _cuts[static_cast<std::size_t>(FontStyle::Bold)] : normal;
        if (isBold && !isItalic) _cuts[i].style.weight += MadeBold;
        if (isItalic) _cuts[i].style.slant = MadeItalic;
    }
    _ascent = normal.face->Ascent();
    _descent = normal.face->Descent();
}

const Font::Cut* Font::CutFor(FontStyle style, char32_t letter, bool asEmoji) const {
    const Cut& own = _cuts[static_cast<std::size_t>(style)];
    if (!own.face) return nullptr;
    if (!asEmoji && own.face->Has(letter)) return &own;
    for (const Cut& cut : _fallbacks)
        if (cut.face->HasColors() == asEmoji && cut.face->Has(letter)) return &cut;
    for (const Cut& cut : _fallbacks)
        if (cut.face->Has(letter)) return &cut;
    return &own;
}

}  // namespace stage
