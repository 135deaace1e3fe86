/*
 * Takes addresses and queries apart and puts them together again. Both ParseAddress and
 * ResolveAddress first pass their input through Correct, because the strict parser refuses
 * characters that should have been encoded. Parts of an address stay encoded, while queries are
 * split first and decoded afterwards, so that encoded separators remain part of a name or value.
 */
#include "stage/wire/address.h"

#include <charconv>

#include <boost/url/parse.hpp>
#include <boost/url/url.hpp>

namespace stage::wire {

namespace {

namespace urls = boost::urls;

int HexDigit(char c) {
    // If the character isn't a digit, from_chars leaves the value at -1.
    int value = -1;
    std::from_chars(&c, &c + 1, value, 16);
    return value;
}

bool IsEscape(std::string_view text) {
    return text.size() > 2 && text[0] == '%' && HexDigit(text[1]) >= 0 && HexDigit(text[2]) >= 0;
}

// Encodes characters that aren't allowed in an address, such as spaces and letters of other alphabets. People and
// servers often forget to encode them.
std::string Correct(std::string_view text) {
    const std::size_t scheme = std::min(text.find_first_of(":/?#"), text.size());
    const bool hasHost = text.substr(scheme).starts_with("://");
    const std::size_t host = hasHost ? std::min(text.find_first_of("/?#", scheme + 3), text.size()) : 0;
    std::string correct(text.substr(0, host));
    bool isInFragment = false;
    for (std::size_t i = host; i < text.size(); ++i) {
        const char c = text[i];
        const bool isPlain = std::isalnum(static_cast<unsigned char>(c)) ||
                             std::string_view("-._~:/?@!$&'()*+,;=").find(c) != std::string_view::npos;
        // Only the first "#" begins the fragment. A later one is encoded, so "a#b#c" becomes
        // "a#b%23c".
        const bool beginsFragment = c == '#' && !std::exchange(isInFragment, true);
        // A "%" that doesn't begin a valid escape is encoded too: "5%" becomes "5%25", but "%20"
        // stays as it is.
        if (isPlain || beginsFragment || IsEscape(text.substr(i))) correct += c;
        else correct += PercentEncode({&c, 1});
    }
    return correct;
}

int DefaultPort(std::string_view scheme) {
    if (scheme == "http" || scheme == "ws") return 80;
    if (scheme == "https" || scheme == "wss") return 443;
    return 0;
}

}  // namespace

std::string Address::ToText() const {
    const std::string text = scheme + "://" + HostAndPort() + Target();
    return fragment.empty() ? text : text + '#' + fragment;
}

std::string Address::HostAndPort() const {
    return port == DefaultPort(scheme) ? host : host + ':' + std::to_string(port);
}

std::optional<Address> ParseAddress(std::string_view text) {
    const std::string correct = Correct(text);
    const auto parsed = urls::parse_uri(correct);
    if (!parsed || !parsed->has_authority() || parsed->encoded_host().empty()) return std::nullopt;
    urls::url url = *parsed;
    // DefaultPort compares lower-case names, so the scheme has to be normalized before the port is
    // chosen.
    url.normalize_scheme().normalize_path();

    Address address;
    address.scheme = url.scheme();
    address.host = url.encoded_host();
    const std::string port = url.port();
    address.port = port.empty() ? DefaultPort(address.scheme) : std::atoi(port.c_str());
    // Five digits are enough for 65535. A longer port is refused even if its value is small, such
    // as 000080.
    if (port.size() > 5 || address.port > UINT16_MAX) return std::nullopt;
    address.path = url.encoded_path().empty() ? "/" : std::string(url.encoded_path());
    address.query = url.encoded_query();
    address.fragment = url.encoded_fragment();
    return address;
}

std::string ResolveAddress(std::string_view base, std::string_view reference) {
    // The parsed results are views into these strings, which therefore have to exist until the end
    // of the function.
    const std::string correctBase = Correct(base), correctReference = Correct(reference);
    const auto from = urls::parse_uri(correctBase);
    const auto to = urls::parse_uri_reference(correctReference);
    urls::url result;
    return from && to && urls::resolve(*from, *to, result) ? std::string(result.buffer()) : std::string();
}

std::string PercentEncode(std::string_view text) {
    std::string encoded;
    for (const char c : text) {
        if (std::isalnum(static_cast<unsigned char>(c)) || std::string_view("-._~").find(c) != std::string_view::npos) {
            encoded += c;
            continue;
        }
        constexpr char Digits[] = "0123456789ABCDEF";
        // A char may be negative, and shifting it would then give a negative index.
        const auto byte = static_cast<unsigned char>(c);
        encoded += {'%', Digits[byte >> 4], Digits[byte & 15]};
    }
    return encoded;
}

std::string PercentDecode(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (!IsEscape(text.substr(i))) {
            decoded += text[i];
            continue;
        }
        decoded += static_cast<char>(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
        // Skip the two digits; the loop itself steps past the last one.
        i += 2;
    }
    return decoded;
}

Query ParseQuery(std::string_view text) {
    if (text.starts_with('?')) text.remove_prefix(1);
    Query query;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('&'), text.size());
        std::string pair(text.substr(0, end));
        // This removes the "&" as well. The last pair has none, so the count is limited to what is
        // left.
        text.remove_prefix(std::min(end + 1, text.size()));
        if (pair.empty()) continue;
        // Replace these before decoding, so that an encoded plus survives: "a%2Bb+c" becomes "a+b
        // c".
        std::replace(pair.begin(), pair.end(), '+', ' ');
        // Only the first "=" splits, so "a=b=c" gives "a" and "b=c". Without one, the value is
        // empty.
        const std::size_t split = std::min(pair.find('='), pair.size());
        const std::string_view view = pair;
        query.emplace_back(
            PercentDecode(view.substr(0, split)), PercentDecode(view.substr(std::min(split + 1, view.size()))));
    }
    return query;
}

std::string ToText(const Query& query) {
    std::string text;
    for (const auto& [name, value] : query) {
        if (!text.empty()) text += '&';
        text += PercentEncode(name) + '=' + PercentEncode(value);
    }
    return text;
}

}  // namespace stage::wire
