/*
 * Divides a text into pages by adding one word at a time to the last page and asking `fits` about
 * the result.
 */
#include "game/sagas/story/story_pages.h"

namespace Engine {

std::vector<std::string> BreakIntoPages(
    std::string_view story, const std::function<bool(const std::string& page)>& fits) {
    constexpr std::string_view Gaps = " \n";
    std::vector<std::string> pages(1);
    std::size_t begin = std::min(story.find_first_not_of(Gaps), story.size());
    std::string_view gap = story.substr(0, begin);
    while (begin < story.size()) {
        const std::size_t end = std::min(story.find_first_of(Gaps, begin), story.size());
        const std::string word(story.substr(begin, end - begin));
        std::string longer = pages.back() + std::string(gap) + word;
        const std::size_t line = gap.rfind('\n');
        // Without the check for an empty page, an oversized first word would leave the first page
        // blank. On a new page, only the part of the gap after its last line break stays: "\n  "
        // leaves two spaces, " " nothing.
        if (pages.back().empty() || fits(longer)) pages.back() = std::move(longer);
        else pages.push_back(line == gap.npos ? word : std::string(gap.substr(line + 1)) + word);
        begin = std::min(story.find_first_not_of(Gaps, end), story.size());
        gap = story.substr(end, begin - end);
    }
    return pages;
}

}  // namespace Engine
