#include "framework/platform/links/link_parameters.h"

#include <algorithm>

#include "stage/system/text.h"
#include "stage/wire/address.h"

namespace Foundation {

namespace {

// Limits for links, because they can come from anywhere.
constexpr std::size_t LongestLink = 8192;
constexpr int DeepestLink = 8, MostEncodings = 3;

std::string Decode(std::string value) {
    for (int i = 0; i < MostEncodings && value.find('%') != value.npos; ++i) value = stage::wire::PercentDecode(value);
    return value;
}

bool IsText(std::string_view bytes) {
    constexpr char32_t Broken = 0xFFFD;
    while (!bytes.empty())
        if (stage::NextCharacter(bytes) == Broken) return false;
    return true;
}

// Whether the text is an address, such as "https://…" or "pellavo://…". False for JSON that only contains an address.
bool IsAddress(std::string_view text) {
    const std::size_t end = text.find("://");
    return end != text.npos && end > 0 &&
           std::all_of(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(end),
               [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; });
}

// Returns the query of an address. A text that isn't an address counts as a query. Some mail programs write "&amp;"
// between the parameters: this is replaced with "&".
std::string QueryOf(std::string_view text) {
    if (IsAddress(text)) text = text.substr(std::min(text.find('?'), text.size()));
    std::string query(text.substr(0, text.find('#')));
    for (std::size_t at = 0; (at = query.find("&amp;", at)) != query.npos; ++at) query.erase(at + 1, 4);
    return query;
}

void ParseInto(LinkParameters& parameters, std::string_view text, int depth) {
    // If the query contains a parameter several times, join its values with commas.
    stage::wire::Query query;
    for (auto& [name, value] : stage::wire::ParseQuery(QueryOf(text))) {
        const std::string key = stage::ToLower(name);
        const auto same =
            std::find_if(query.begin(), query.end(), [&](const auto& known) { return known.first == key; });
        if (same != query.end()) same->second += ',' + value;
        else if (!key.empty()) query.emplace_back(key, std::move(value));
    }
    for (const auto& [name, value] : query) {
        std::string decoded = Decode(value);
        // Skip values that aren't valid text: a message to the server can't contain them.
        if (!IsText(decoded)) continue;
        const auto [place, isNew] = parameters.try_emplace(name, std::move(decoded));
        const std::string stored = place->second;
        if (isNew && depth < DeepestLink && IsAddress(stored)) ParseInto(parameters, stored, depth + 1);
    }
}

}  // namespace

LinkParameters ParseLink(std::string_view address) {
    LinkParameters parameters;
    if (address.size() <= LongestLink) ParseInto(parameters, address, 1);
    return parameters;
}

}  // namespace Foundation
