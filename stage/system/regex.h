// Regular expressions over texts of any alphabet, with look-ahead and look-behind. Make each once and keep it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

class Regex {
public:
    // Throws when the expression itself is wrong.
    explicit Regex(std::string_view expression);
    ~Regex();
    Regex(Regex&&) noexcept;
    Regex& operator=(Regex&&) noexcept;

    // Anywhere in the text; anchor the expression with ^ and $ for all of it.
    bool IsIn(std::string_view text) const;

    // The whole match first, then its groups. A group that took no part is empty.
    using Match = std::vector<std::string>;
    std::string Replace(std::string_view text, const std::function<std::string(const Match&)>& replacement) const;
    // The replacement stands as written.
    std::string Replace(std::string_view text, std::string_view replacement) const;

private:
    struct Compiled;
    std::unique_ptr<Compiled> _compiled;
};

}  // namespace stage
