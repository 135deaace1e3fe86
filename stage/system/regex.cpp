/*
 * Searches UTF-8 texts with ICU, which works on UTF-16, so texts are converted on the way in and
 * out. The expression is compiled once in the constructor. Each search then makes its own matcher
 * with a time limit, so searches share only the pattern, which they don't change.
 */
#include "stage/system/regex.h"

#include <stdexcept>

#include <unicode/regex.h>

#include "stage/core/log.h"

namespace stage {

namespace {

// The time limit for a search. Some texts are written to make an expression search forever.
constexpr std::int32_t MostMilliseconds = 100;

icu::UnicodeString ToUnicode(std::string_view text) {
    return icu::UnicodeString::fromUTF8({text.data(), static_cast<std::int32_t>(text.size())});
}

std::string ToUtf8(const icu::UnicodeString& text) {
    std::string bytes;
    return text.toUTF8String(bytes);
}

// Callers learn of a search that was given up only from this warning: Matches returns false, and
// Replace leaves the rest of the text as it was.
void WarnIfGivenUp(UErrorCode error) {
    if (U_FAILURE(error))
        LogWarning("[Stage][Regex] the search in a text was given up: " + std::string(u_errorName(error)));
}

}  // namespace

struct Regex::Compiled {
    std::unique_ptr<icu::RegexPattern> pattern;

    // The matcher refers to the text and doesn't copy it, so the text has to outlive it. Both
    // callers keep it in a local variable for that reason.
    std::unique_ptr<icu::RegexMatcher> Over(const icu::UnicodeString& text) const {
        UErrorCode error = U_ZERO_ERROR;
        std::unique_ptr<icu::RegexMatcher> matcher(pattern->matcher(text, error));
        matcher->setTimeLimit(MostMilliseconds, error);
        return matcher;
    }
};

Regex::Regex(std::string_view expression) : _compiled(std::make_unique<Compiled>()) {
    UErrorCode error = U_ZERO_ERROR;
    _compiled->pattern.reset(icu::RegexPattern::compile(ToUnicode(expression), 0, error));
    if (U_FAILURE(error))
        throw std::invalid_argument(
            "invalid regular expression " + std::string(expression) + ": " + u_errorName(error));
}

// These are defined here because the unique_ptr can only delete Compiled where that type is
// complete.
Regex::~Regex() = default;
Regex::Regex(Regex&&) noexcept = default;
Regex& Regex::operator=(Regex&&) noexcept = default;

bool Regex::Matches(std::string_view text) const {
    const icu::UnicodeString subject = ToUnicode(text);
    UErrorCode error = U_ZERO_ERROR;
    const bool isFound = _compiled->Over(subject)->find(error);
    WarnIfGivenUp(error);
    return isFound;
}

std::string Regex::Replace(std::string_view text, const std::function<std::string(const Match&)>& replacement) const {
    const icu::UnicodeString subject = ToUnicode(text);
    const auto matcher = _compiled->Over(subject);
    UErrorCode error = U_ZERO_ERROR;
    icu::UnicodeString result;
    // The end of the last match, in UTF-16 units. Replacing [0-9]+ by # in "a1b22" copies "a",
    // adds #, and sets this to 2. Then it copies "b", adds #, and sets this to 5, which gives
    // "a#b#".
    std::int32_t copied = 0;
    while (matcher->find(error) && U_SUCCESS(error)) {
        Match match;
        // groupCount doesn't count the whole match, which is group 0, so the last group is
        // included.
        for (std::int32_t group = 0; group <= matcher->groupCount(); ++group)
            match.push_back(ToUtf8(matcher->group(group, error)));
        const std::int32_t start = matcher->start(error);
        result.append(subject, copied, start - copied);
        result.append(ToUnicode(replacement(match)));
        copied = matcher->end(error);
    }
    WarnIfGivenUp(error);
    // Adds what follows the last match. This also runs after a search was given up, so no text is
    // lost.
    result.append(subject, copied, subject.length() - copied);
    return ToUtf8(result);
}

std::string Regex::Replace(std::string_view text, std::string_view replacement) const {
    return Replace(text, [&](const Match&) { return std::string(replacement); });
}

}  // namespace stage
