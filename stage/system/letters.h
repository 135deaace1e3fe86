// Steps through a text letter by letter, as a reader sees it: an emoji of several characters is one letter, and so is a
// letter with its accents. Places are counted in bytes.
#pragma once

#include <cstddef>
#include <string_view>

namespace stage {

std::size_t NextLetter(std::string_view text, std::size_t place);
std::size_t PreviousLetter(std::string_view text, std::size_t place);

// Return the nearest place after this one, or before it, where a word begins. If there is none, return the end or the
// beginning of the text.
std::size_t NextWord(std::string_view text, std::size_t place);
std::size_t PreviousWord(std::string_view text, std::size_t place);

struct TextRange {
    std::size_t begin = 0, end = 0;
    bool operator==(const TextRange&) const = default;
};
// Returns the word at this place, or the characters there if it is between words.
TextRange WordAt(std::string_view text, std::size_t place);

}  // namespace stage
