#include "game/sagas/story/story_pages.h"

namespace Engine {

std::vector<std::string> BreakIntoPages(
    std::string_view story, const std::function<bool(const std::string& page)>& fits) {
    constexpr std::string_view Gaps = " \n";
    std::vector<std::string> pages(1);
    std::string_view gap;
    std::size_t begin = story.find_first_not_of(Gaps);
    while (begin != story.npos) {
        const std::size_t end = std::min(story.find_first_of(Gaps, begin), story.size());
        const std::string word(story.substr(begin, end - begin));
        std::string longer = pages.back().empty() ? word : pages.back() + std::string(gap) + word;
        if (pages.back().empty() || fits(longer)) pages.back() = std::move(longer);
        else pages.push_back(word);
        begin = story.find_first_not_of(Gaps, end);
        gap = story.substr(end, std::min(begin, story.size()) - end);
    }
    return pages;
}

}  // namespace Engine
