// Splits web addresses into their parts, resolves relative ones, and reads and writes percent encoding and queries.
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
    int port = 0;  // the default port of the scheme if none is given, 0 if unknown
    // The rest of the address, still percent-encoded. The path includes its leading "/", but the query doesn't include
    // the "?" before it, and the fragment doesn't include the "#".
    std::string path;
    std::string query;
    std::string fragment;

    std::string ToText() const;
    // Returns the host, followed by the port if it isn't the scheme's default port.
    std::string HostAndPort() const;
    std::string Target() const { return query.empty() ? path : path + '?' + query; }
};

// Splits an address into its parts. Nullopt if it is relative or invalid. Encodes spaces and other characters that
// aren't allowed.
std::optional<Address> ParseAddress(std::string_view text);

// Resolves `reference` from the absolute address `base`, as a browser follows a link. Empty if either is invalid.
std::string ResolveAddress(std::string_view base, std::string_view reference);

// Encodes everything except letters, digits and "-._~".
std::string PercentEncode(std::string_view text);
// Decodes percent-encoded text. Leaves invalid escapes as they are.
std::string PercentDecode(std::string_view text);

using Query = std::vector<std::pair<std::string, std::string>>;

// Returns decoded names and values in their order, with "+" as a space. Skips a leading "?".
Query ParseQuery(std::string_view text);
// Returns encoded names and values, joined by "&". There is no leading "?".
std::string ToText(const Query& query);

}  // namespace stage::wire
