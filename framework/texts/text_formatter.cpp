/*
 * Fills numbered placeholders in a text and moves web addresses to another server. Both operations
 * leave the formatter unchanged and return a new result, so one formatter can serve many values.
 * WithBaseUrl separates the path from the old server and appends it to the base, which Normalized
 * has given a scheme and a closing slash.
 */
#include "framework/texts/text_formatter.h"

#include <charconv>

#include "stage/system/text.h"

namespace Foundation {

namespace {

bool StartsWithScheme(std::string_view address) {
    const std::string lower = stage::ToLower(address.substr(0, 8));
    return lower.starts_with("http://") || lower.starts_with("https://");
}

std::string Normalized(std::string_view baseUrl) {
    std::string base = stage::Trim(baseUrl);
    if (base.empty()) return "https:///";
    if (!StartsWithScheme(base)) base = "https://" + base;
    if (!base.ends_with('/')) base += '/';
    return base;
}

}  // namespace

std::string TextFormatter::GetFormattedString(std::span<const stage::FormatValue> values) const {
    if (values.empty()) return FormattedText;
    std::string result;
    std::string_view rest = FormattedText;
    // Each round copies the text before a brace, then inserts a value or copies just the brace.
    // Inserted values aren't searched again, and "{{0}" gives a brace followed by the first value.
    while (!rest.empty()) {
        const std::size_t open = rest.find('{');
        result += rest.substr(0, open);
        if (open == std::string_view::npos) break;
        rest.remove_prefix(open);

        std::int32_t place = 0;
        const char* end = rest.data() + rest.size();
        const auto [after, error] = std::from_chars(rest.data() + 1, end, place);
        // from_chars accepts a minus sign, so without the last test "{-0}" would count as place 0.
        // The order matters: rest[1] is read only after a number has been found there.
        const bool isPlace = error == std::errc() && after != end && *after == '}' && place >= 0 && rest[1] != '-';
        if (isPlace && static_cast<std::size_t>(place) < values.size()) {
            result += values[static_cast<std::size_t>(place)].Text();
            rest.remove_prefix(static_cast<std::size_t>(after + 1 - rest.data()));
        } else {
            result += '{';
            rest.remove_prefix(1);
        }
    }
    return result;
}

TextFormatter TextFormatter::WithBaseUrl(std::string_view baseUrl) const {
    const std::string address = stage::Trim(FormattedText);
    if (address.empty()) return *this;
    std::string_view path = address;
    if (StartsWithScheme(path)) {
        const std::size_t hostEnd = path.find('/', path.find("//") + 2);
        if (hostEnd != std::string_view::npos && hostEnd > path.find("//") + 2) path.remove_prefix(hostEnd + 1);
    }
    while (path.starts_with('/')) path.remove_prefix(1);
    return TextFormatter(Normalized(baseUrl) + std::string(path));
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::TextFormatter);
}
