/*
 * Converts sprite tags to private-use letters and back. A letter is `First` plus the sprite's
 * index on the sheet, so it can be turned back only with a sheet in the same order. Both ways back
 * share one loop and differ in the folder before the name and in how they treat the text between
 * emojis.
 */
#include "stage/screen/emoji_letters.h"

#include "stage/screen/text.h"
#include "stage/system/text.h"

namespace stage {

namespace {

constexpr char32_t First = 0xE000, Last = 0xF8FF;
constexpr std::string_view TagBegin = "<sprite=";

// Turns each emoji into a tag with `folder` before its name, and passes the text between them through `write`.
template <class Write>
std::string Replace(std::string_view text, const Atlas& sheet, const std::string& folder, Write write) {
    std::string result;
    std::string_view words = text;
    while (!text.empty()) {
        // Both views end at the same byte, so the difference in size is the length of the text
        // before this letter. It must be taken before NextCharacter moves on.
        const std::size_t begin = words.size() - text.size();
        const char32_t letter = NextCharacter(text);
        // Private-use letters without a sprite stay in `words` and are written as ordinary text.
        if (letter < First || letter > Last || letter - First >= sheet.Sprites().size()) continue;
        result += write(words.substr(0, begin));
        (((result += TagBegin) += folder) += sheet.Sprites()[letter - First]->AssetName()) += '>';
        words = text;
    }
    return result += write(words);
}

}  // namespace

std::string EmojisToLetters(std::string_view text, const Atlas& sheet) {
    std::string letters;
    while (!text.empty()) {
        const std::size_t begin = text.find(TagBegin), end = begin == text.npos ? begin : text.find('>', begin);
        // Without a closing bracket, the rest is appended unchanged after the loop.
        if (end == text.npos) break;
        letters += text.substr(0, begin);
        const std::string_view tag = text.substr(begin, end + 1 - begin);
        const auto sprite = sheet.Find(tag.substr(TagBegin.size(), tag.size() - TagBegin.size() - 1));
        const auto& all = sheet.Sprites();
        const auto index = static_cast<char32_t>(std::find(all.begin(), all.end(), sprite) - all.begin());
        // The range has room for 6400 sprites. One with a higher index keeps its tag.
        if (sprite && First + index <= Last) AppendCharacter(letters, First + index);
        else letters += tag;
        text.remove_prefix(end + 1);
    }
    return letters += text;
}

std::string EmojisToTags(std::string_view text, const Atlas& sheet) {
    return Replace(text, sheet, "", [](std::string_view words) { return std::string(words); });
}

std::string EmojisToPictures(std::string_view text, const Atlas& sheet) {
    return Replace(text, sheet, sheet.AssetName() + ":", EscapeRichText);
}

}  // namespace stage
