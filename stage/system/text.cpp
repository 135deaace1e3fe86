/*
 * Works on UTF-8 texts, but measures them in UTF-16 units. Much of it is built on NextCharacter,
 * which takes one character from the front of a view, so that a loop runs until the view is empty.
 * The search without regard to case goes another way: it compares simplified copies that Plain
 * makes with ICU's normalizers.
 */
#include "stage/system/text.h"

#include <cstring>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/uloc.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include "stage/system/letters.h"

namespace stage {

// The text must not be empty, because U8_NEXT reads the first byte without a check. Invalid bytes
// give U+FFFD and still move the view forward, so loops over damaged texts end.
char32_t NextCharacter(std::string_view& text) {
    UChar32 character = 0;
    std::size_t size = 0;
    U8_NEXT(text.data(), size, text.size(), character);
    text.remove_prefix(size);
    return character < 0 ? 0xFFFD : static_cast<char32_t>(character);
}

// The macro checks nothing, so the character has to be a valid code point. Four bytes are enough
// for each of these.
void AppendCharacter(std::string& text, char32_t character) {
    char bytes[U8_MAX_LENGTH];
    std::size_t size = 0;
    U8_APPEND_UNSAFE(bytes, size, character);
    text.append(bytes, size);
}

namespace {

// Maps one character to exactly one other, so ToUpper leaves ß as it is instead of making SS.
std::string Map(std::string_view text, UChar32 (*change)(UChar32)) {
    std::string changed;
    changed.reserve(text.size());
    while (!text.empty()) AppendCharacter(changed, change(NextCharacter(text)));
    return changed;
}

// Removes case and accents from a text, to compare it with others. Some keyboards have no accents, others add them as
// separate characters, and Turkish has two kinds of i.
icu::UnicodeString Plain(std::string_view text) {
    auto plain = icu::UnicodeString::fromUTF8(text);
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* const folding = icu::Normalizer2::getNFKCCasefoldInstance(error);
    const icu::Normalizer2* const takingApart = icu::Normalizer2::getNFDInstance(error);
    // Fold first, then take apart: É becomes é, then e and a separate accent, which the loop below
    // removes.
    if (U_SUCCESS(error)) plain = takingApart->normalize(folding->normalize(plain, error), error);
    // Runs backwards, so that a removal doesn't move the units that are still to be checked.
    for (std::int32_t i = plain.length(); i-- > 0;)
        if (u_getCombiningClass(plain[i]) != 0) plain.remove(i, 1);
    return plain.findAndReplace(u"ı", u"i");
}

}  // namespace

std::size_t TextLength(std::string_view text) {
    // Characters above U+FFFF count as 2, so "a" followed by U+1F600 has the length 3.
    std::size_t length = 0;
    while (!text.empty()) length += U16_LENGTH(NextCharacter(text));
    return length;
}

std::string TextPart(std::string_view text, std::size_t first, std::size_t length) {
    // The sum could overflow if a caller passes a huge length to get the whole rest.
    const std::size_t end = length > std::string_view::npos - first ? std::string_view::npos : first + length;
    const std::string_view whole = text;
    std::size_t place = 0;
    const char* begin = nullptr;
    const char* stop = nullptr;
    while (!text.empty() && place < end) {
        const char* here = text.data();
        const std::size_t after = place + U16_LENGTH(NextCharacter(text));
        // Takes only characters that lie completely inside the range. In "a" followed by U+1F600,
        // the second one reaches from 1 to 3, so a length of 2 leaves it out.
        if (place >= first && after <= end) {
            if (!begin) begin = here;
            stop = text.data();
        }
        place = after;
    }
    if (!begin) return {};
    // Don't split a letter: half a flag would become a letter, and a letter would lose its accent.
    const auto cut = static_cast<std::size_t>(stop - whole.data());
    const std::size_t last = PreviousLetter(whole, cut);
    // If the letter that begins at last doesn't end at the cut, the cut is inside it, and the part
    // ends before that letter. If nothing would remain then, the cut stays where it is.
    if (NextLetter(whole, last) != cut && whole.data() + last > begin) stop = whole.data() + last;
    return {begin, stop};
}

// Uses the general category. So contains emoji such as U+1F600, and Sk contains accents that stand
// alone, such as ^, and the skin tones of emoji. Combining accents such as U+0301 belong to Mn and
// don't count.
bool IsPictureOrAccent(char32_t character) {
    // This character turns the one before it into a picture.
    constexpr char32_t AsPicture = 0xFE0F;
    return character == AsPicture ||
           (U_GET_GC_MASK(static_cast<UChar32>(character)) & (U_GC_SO_MASK | U_GC_SK_MASK)) != 0;
}

bool IsRightToLeftLetter(char32_t character) {
    const UCharDirection direction = u_charDirection(static_cast<UChar32>(character));
    return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
}

std::string IsolateDirection(std::string text) {
    // One such letter is enough. The two invisible characters then isolate the text, so that it
    // doesn't change the order of what is around it. Other texts stay free of them.
    for (std::string_view rest = text; !rest.empty();)
        if (IsRightToLeftLetter(NextCharacter(rest))) return "\u2068" + text + "\u2069";
    return text;
}

std::string ToLower(std::string_view text) { return Map(text, u_tolower); }
std::string ToUpper(std::string_view text) { return Map(text, u_toupper); }

// Remembers where the first character that isn't a space begins and where the last one ends.
// Spaces between them stay, and a text of spaces alone leaves begin null.
std::string Trim(std::string_view text) {
    const char* begin = nullptr;
    const char* end = nullptr;
    while (!text.empty()) {
        const char* here = text.data();
        if (u_isUWhiteSpace(NextCharacter(text))) continue;
        if (!begin) begin = here;
        end = text.data();
    }
    return begin ? std::string(begin, end) : std::string();
}

std::optional<std::size_t> FindIgnoringCase(std::string_view text, std::string_view part) {
    const icu::UnicodeString wanted = Plain(part);
    // An empty part is found at the beginning of every text. So is one of which Plain leaves
    // nothing, such as a single accent.
    const std::int32_t place = wanted.isEmpty() ? 0 : Plain(text).indexOf(wanted);
    return place < 0 ? std::nullopt : std::optional(static_cast<std::size_t>(place));
}

std::optional<std::string> FindCountry(std::string_view code) {
    // Only what follows the last hyphen is looked up: "pt-BR" gives "BR", and "de" without a
    // hyphen gives "DE". "zh-Hans" gives nothing, since "HANS" isn't in the list.
    if (const std::size_t language = code.rfind('-'); language != std::string_view::npos)
        code.remove_prefix(language + 1);
    const std::string wanted = ToUpper(code);
    for (const char* const* country = uloc_getISOCountries(); *country; ++country)
        if (wanted == *country) return wanted;
    return std::nullopt;
}

}  // namespace stage
