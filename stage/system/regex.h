// Regular expressions for texts in any alphabet, with look-ahead and look-behind. Create each one only once and keep
// it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace stage {

class Regex {
public:
    // Throws if the expression is invalid.
    explicit Regex(std::string_view expression);
    ~Regex();
    Regex(Regex&&) noexcept;
    Regex& operator=(Regex&&) noexcept;

    // Whether the expression matches anywhere in the text. To match all of the text, begin with ^ and end with $.
    bool Matches(std::string_view text) const;

    // The whole match, followed by its groups. A group that didn't take part is empty.
    using Match = std::vector<std::string>;
    std::string Replace(std::string_view text, const std::function<std::string(const Match&)>& replacement) const;
    // Replaces every match. The replacement is used as it is, without references to groups.
    std::string Replace(std::string_view text, std::string_view replacement) const;

private:
    struct Compiled;
    std::unique_ptr<Compiled> _compiled;
};

}  // namespace stage
