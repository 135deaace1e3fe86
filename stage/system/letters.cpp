/*
 * Finds the borders of letters and words with ICU's break iterators, directly in UTF-8, so that
 * places stay byte counts. Each public function points a shared iterator at its text and then
 * steps with After or Before. As the iterators are shared, only one thread may use them at a time,
 * and a result of Letters or Words is good only until the next call with another text.
 */
#include "stage/system/letters.h"

#include <memory>

#include <unicode/ubrk.h>

namespace stage {

namespace {

// Finds where letters or words end in a text. There is one object for letters and one for words. Both objects are kept,
// because creating one takes much longer than a search.
class Steps {
public:
    explicit Steps(UBreakIteratorType type) {
        UErrorCode error = U_ZERO_ERROR;
        _steps.reset(ubrk_open(type, "", nullptr, 0, &error));
    }
    // Returns null if ICU fails; After then goes to the end of the text, and Before to its
    // beginning. The iterator keeps its own copy of the view, so the view can be closed, but the
    // text itself must outlive the search.
    UBreakIterator* Over(std::string_view text) {
        UErrorCode error = U_ZERO_ERROR;
        UText view = UTEXT_INITIALIZER;
        utext_openUTF8(&view, text.data(), static_cast<std::int64_t>(text.size()), &error);
        if (_steps) ubrk_setUText(_steps.get(), &view, &error);
        utext_close(&view);
        return U_SUCCESS(error) ? _steps.get() : nullptr;
    }

private:
    struct Close {
        void operator()(UBreakIterator* steps) const { ubrk_close(steps); }
    };
    std::unique_ptr<UBreakIterator, Close> _steps;
};

UBreakIterator* Letters(std::string_view text) {
    static Steps steps(UBRK_CHARACTER);
    return steps.Over(text);
}

UBreakIterator* Words(std::string_view text) {
    static Steps steps(UBRK_WORD);
    return steps.Over(text);
}

std::size_t After(UBreakIterator* steps, std::string_view text, std::size_t place) {
    if (place >= text.size()) return text.size();
    const int next = steps ? ubrk_following(steps, static_cast<int>(place)) : UBRK_DONE;
    return next == UBRK_DONE ? text.size() : static_cast<std::size_t>(next);
}

std::size_t Before(UBreakIterator* steps, std::size_t place) {
    const int last = steps && place > 0 ? ubrk_preceding(steps, static_cast<int>(place)) : UBRK_DONE;
    return last == UBRK_DONE ? 0 : static_cast<std::size_t>(last);
}

bool IsSpace(std::string_view text, std::size_t place) {
    return place < text.size() && (text[place] == ' ' || text[place] == '\n' || text[place] == '\t');
}

}  // namespace

std::size_t NextLetter(std::string_view text, std::size_t place) { return After(Letters(text), text, place); }
std::size_t PreviousLetter(std::string_view text, std::size_t place) { return Before(Letters(text), place); }

std::size_t NextWord(std::string_view text, std::size_t place) {
    UBreakIterator* words = Words(text);
    // ICU also sees a border before a space. In "one two", the step from 0 leads to 3, and the
    // loop goes on to 4.
    place = After(words, text, place);
    while (IsSpace(text, place)) place = After(words, text, place);
    return place;
}

std::size_t PreviousWord(std::string_view text, std::size_t place) {
    UBreakIterator* words = Words(text);
    place = Before(words, place);
    while (place > 0 && IsSpace(text, place)) place = Before(words, place);
    return place;
}

TextRange WordAt(std::string_view text, std::size_t place) {
    UBreakIterator* words = Words(text);
    // The end of the text belongs to its last word.
    if (place >= text.size()) return {Before(words, text.size()), text.size()};
    const std::size_t end = After(words, text, place);
    // Search back from the end, not from `place`: in "one two", place 4 ends at 7 and begins at 4,
    // but searching back from 4 would find 3.
    return {Before(words, end), end};
}

}  // namespace stage
