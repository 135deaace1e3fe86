#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Puts as many words on each page as fit. A word that is too large for a page gets a page of its own. Returns at least
// one page. Paragraphs keep their indent, even at the top of a page.
std::vector<std::string> BreakIntoPages(
    std::string_view story, const std::function<bool(const std::string& page)>& fits);

}  // namespace Engine
