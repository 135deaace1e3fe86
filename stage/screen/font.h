// A family of letters in four styles, and what steps in where it lacks one.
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
    struct Cut {
        std::shared_ptr<const Face> face;
        FaceStyle style;
    };

    // Missing styles are made from the normal one.
    void Set(FontStyle style, Cut cut) { _cuts[static_cast<std::size_t>(style)] = std::move(cut); }
    void AddFallback(Cut cut) { _fallbacks.push_back(std::move(cut)); }
    void Complete();

    // Who has this letter. Nothing when the font has no readable file at all.
    const Cut* CutFor(FontStyle style, char32_t letter, bool asEmoji) const;

    // Of a line, in ems. The same for all styles, and whatever fallbacks a line needs.
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }
    float LineHeight() const { return _ascent + _descent; }

private:
    std::array<Cut, 4> _cuts;
    std::vector<Cut> _fallbacks;
    float _ascent = 0.95f;
    float _descent = 0.25f;
};

}  // namespace stage
