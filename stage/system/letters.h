// Steps through a text as a reader sees it: an emoji of several characters is one letter, and so is one with accents.
// Places count bytes.
#pragma once

#include <cstddef>
#include <string_view>

namespace stage {

std::size_t NextLetter(std::string_view text, std::size_t place);
std::size_t PreviousLetter(std::string_view text, std::size_t place);

// Where the next word begins, and where the last one began.
std::size_t NextWord(std::string_view text, std::size_t place);
std::size_t PreviousWord(std::string_view text, std::size_t place);

struct TextRange {
    std::size_t begin = 0, end = 0;
    bool operator==(const TextRange&) const = default;
};
// The word at a place, or what stands there between words.
TextRange WordAt(std::string_view text, std::size_t place);

}  // namespace stage
