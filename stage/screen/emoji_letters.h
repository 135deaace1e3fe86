// Pictures of a sheet as single letters, for texts that are being written: the caret, a selection and the delete key
// then need not know about them. The letters come from Unicode's private area, in the order of the sheet.
#pragma once

#include <string>
#include <string_view>

#include "stage/screen/texture.h"

namespace stage {

// "<sprite=smile>" becomes a letter, and back. Pictures that the sheet lacks stay as they are written.
std::string EmojisToLetters(std::string_view text, const Atlas& sheet);
std::string EmojisToTags(std::string_view text, const Atlas& sheet);
// For a label with tags: the letters become pictures, everything else shows as it was written. Each picture takes as
// many bytes of the label's plain text as its letter.
std::string EmojisToPictures(std::string_view text, const Atlas& sheet);

}  // namespace stage
