// Texts as players write them. Letters of every alphabet change case, independent of the system's language.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace stage {

// Lengths and places count 16-bit units, as input limits and the server do: an emoji counts two.
std::size_t TextLength(std::string_view text);
// A character that would be cut in half is left out.
std::string TextPart(std::string_view text, std::size_t first, std::size_t length = std::string_view::npos);

// Takes the first character off the text. Broken bytes read as the sign for them.
char32_t NextCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

// Pictures such as ☺ and ©, and accents that stand alone. Not those on letters, nor the signs of mathematics and money.
bool IsPictureOrAccent(char32_t character);

// A letter of Hebrew, Arabic or one of their neighbours.
bool IsReadFromTheRight(char32_t character);
// For a name or message in a line with other words: it keeps its order, whichever side those are read from.
std::string InItsOwnOrder(std::string text);

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
// Without the white space at both ends.
std::string Trim(std::string_view text);

// The place of the first occurrence. Accents count as little: "Zoe" finds Zoë.
std::optional<std::size_t> FindIgnoringCase(std::string_view text, std::string_view part);

// The two letters of a country, from "us" or "en-US"; nothing when there is no such country.
std::optional<std::string> FindCountry(std::string_view code);

}  // namespace stage
