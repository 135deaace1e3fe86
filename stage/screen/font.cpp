/*
 * Fills in the styles that a font has no face for, and picks a face for each letter, where a
 * fallback can replace both a missing normal face and a missing letter.
 */
#include "stage/screen/font.h"

namespace stage {

namespace {

constexpr float MadeBold = 0.022f;
constexpr float MadeItalic = 0.2f;

}  // namespace

void Font::Complete() {
    StyledFace& normal = _faces[0];
    if (!normal.face && !_fallbacks.empty()) normal = _fallbacks.front();
    if (!normal.face) return;
    for (std::size_t i = 1; i < _faces.size(); ++i) {
        if (_faces[i].face) continue;
        const bool isBold = i & 1, isItalic = i & 2;
        // Bold has index 1 and BoldItalic 3, so the bold face is ready by now. Its added weight is
        // copied along, and only the slant remains to be set.
        _faces[i] = isItalic && isBold ? _faces[static_cast<std::size_t>(FontStyle::Bold)] : normal;
        if (isBold && !isItalic) _faces[i].style.weight += MadeBold;
        if (isItalic) _faces[i].style.slant = MadeItalic;
    }
    _ascent = normal.face->Ascent();
    _descent = normal.face->Descent();
}

const Font::StyledFace* Font::FaceFor(FontStyle style, char32_t letter, bool asEmoji) const {
    const StyledFace& own = _faces[static_cast<std::size_t>(style)];
    if (!own.face) return nullptr;
    if (!asEmoji && own.face->Has(letter)) return &own;
    for (const StyledFace& fallback : _fallbacks)
        if (fallback.face->HasColors() == asEmoji && fallback.face->Has(letter)) return &fallback;
    // No fallback of the wanted kind has the letter, so a coloured one may stand in for a plain
    // one, or the reverse.
    for (const StyledFace& fallback : _fallbacks)
        if (fallback.face->Has(letter)) return &fallback;
    return &own;
}

}  // namespace stage
