// Functions for texts that players write. They work for all alphabets, and don't depend on the system's language.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace stage {

// Returns the length in UTF-16 units. The server and all input limits count in these units. Most emojis have two or
// more.
std::size_t TextLength(std::string_view text);
// Returns a part of the text. `first` and `length` are in UTF-16 units. A letter or emoji that the end would cut in
// half is left out.
std::string TextPart(std::string_view text, std::size_t first, std::size_t length = std::string_view::npos);

// Removes the first character from the text, and returns it. Invalid bytes become the replacement character.
char32_t NextCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

// Whether this is a picture such as ☺ or ©, or an accent that stands alone. False for accents on letters, and for
// mathematical and currency signs.
bool IsPictureOrAccent(char32_t character);

// Whether this is a letter of Hebrew, Arabic or a related script.
bool IsRightToLeftLetter(char32_t character);
// Marks a name or message so that it keeps its own reading direction in a line with other words.
std::string IsolateDirection(std::string text);

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
// Removes white space from both ends.
std::string Trim(std::string_view text);

// Finds the first occurrence, ignoring case and accents: "zoe" finds "Zoë". Use the result only to compare places: it
// isn't an index into `text`, but counts UTF-16 units of the text without accents.
std::optional<std::size_t> FindIgnoringCase(std::string_view text, std::string_view part);

// Returns the code of a country in capitals: "US" for "us" or "en-US". Nullopt if there is no such country.
std::optional<std::string> FindCountry(std::string_view code);

}  // namespace stage
