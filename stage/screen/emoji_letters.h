// Turns emojis into single letters while a text is being edited. The caret, the selection and the delete key then treat
// them like any other letter. The letters are from Unicode's private use area, in the order of the sheet.
#pragma once

#include <string>
#include <string_view>

#include "stage/screen/texture.h"

namespace stage {

// EmojisToLetters turns "<sprite=smile>" into a letter, and EmojisToTags turns the letter back. If the sheet doesn't
// have the picture, the tag stays as it is.
std::string EmojisToLetters(std::string_view text, const Atlas& sheet);
std::string EmojisToTags(std::string_view text, const Atlas& sheet);
// Turns the letters into tags, for a label that shows pictures. Everything else is shown as it was written. In the
// label's plain text, each picture takes as many bytes as its letter.
std::string EmojisToPictures(std::string_view text, const Atlas& sheet);

}  // namespace stage
