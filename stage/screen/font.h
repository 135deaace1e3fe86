// A font in four styles, with fallbacks for letters that it doesn't have.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include <boost/describe/enum.hpp>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/screen/face.h"

namespace stage {

enum class FontStyle { Normal, Bold, Italic, BoldItalic };
BOOST_DESCRIBE_ENUM(FontStyle, Normal, Bold, Italic, BoldItalic)

class Font final : public Asset {
public:
    struct StyledFace {
        std::shared_ptr<const Face> face;
        FaceStyle style;
    };

    // Sets the face of a style. After the last call of Set and AddFallback, call Complete: it derives the missing
    // styles from the others.
    void Set(FontStyle style, StyledFace face) { _faces[static_cast<std::size_t>(style)] = std::move(face); }
    void AddFallback(StyledFace face) { _fallbacks.push_back(std::move(face)); }
    void Complete();

    // Returns a face that has this letter: the style's own face or a fallback. If none has it, returns the style's own
    // face. Null if no face could be read for the style.
    const StyledFace* FaceFor(FontStyle style, char32_t letter, bool asEmoji) const;

    // The height of a line above and below its baseline, in ems. The same for all styles, even if a line needs
    // fallbacks.
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }
    float LineHeight() const { return _ascent + _descent; }

private:
    std::array<StyledFace, 4> _faces;
    std::vector<StyledFace> _fallbacks;
    float _ascent = 0.95f;
    float _descent = 0.25f;
};

}  // namespace stage
