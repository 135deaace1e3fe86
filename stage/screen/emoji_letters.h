// Turns emojis into single letters while a text is being edited. The caret, the selection and the delete key then treat
// them like any other letter. Each image on the sprite sheet has its own letter, from Unicode's private use area.
#pragma once

#include <string>
#include <string_view>

#include "stage/screen/texture.h"

namespace stage {

// EmojisToLetters turns "<sprite=smile>" into a letter, and EmojisToTags turns the letter back. If the sheet doesn't
// have the picture, the tag stays as it is.
std::string EmojisToLetters(std::string_view text, const Atlas& sheet);
std::string EmojisToTags(std::string_view text, const Atlas& sheet);
// Turns the letters into tags that a label shows as images. Escapes all other text, so that tags typed by players are
// shown as text. An image takes as many bytes in the label's plain text as its letter does here, so the caret's
// position is the same in both.
std::string EmojisToPictures(std::string_view text, const Atlas& sheet);

}  // namespace stage
