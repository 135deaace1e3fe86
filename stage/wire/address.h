// Web addresses: their pieces, relative ones, percent coding and queries.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace stage::wire {

struct Address {
    std::string scheme;  // lower case
    std::string host;
    int port = 0;  // the scheme's own where none is written, 0 for an unknown one
    // Still percent-encoded. The path begins with "/", query and fragment come without "?" and "#".
    std::string path;
    std::string query;
    std::string fragment;

    std::string ToText() const;
    // Without the scheme's own port.
    std::string HostAndPort() const;
    std::string Target() const { return query.empty() ? path : path + '?' + query; }
};

// Nothing for a relative address or one that makes no sense. Spaces and the like are encoded on the way.
std::optional<Address> ParseAddress(std::string_view text);

// `reference` as seen from the absolute address `base`, as a browser follows a link. Empty when either makes no sense.
std::string ResolveAddress(std::string_view base, std::string_view reference);

// Leaves only letters, digits and "-._~" as they are.
std::string PercentEncode(std::string_view text);
// Escapes that are none stay as written.
std::string PercentDecode(std::string_view text);

using Query = std::vector<std::pair<std::string, std::string>>;

// Names and values decoded, "+" as a space, in order; a leading "?" is skipped.
Query ParseQuery(std::string_view text);
// Encoded and joined by "&", without a leading "?".
std::string ToText(const Query& query);

}  // namespace stage::wire
