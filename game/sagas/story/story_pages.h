// Breaks a story into pages.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// As many words on each page as fit; a word that is larger than a page stands alone. There is always a page. Paragraphs
// keep their indent, also at the top of one.
std::vector<std::string> BreakIntoPages(
    std::string_view story, const std::function<bool(const std::string& page)>& fits);

}  // namespace Engine
