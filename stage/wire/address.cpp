#include "stage/wire/address.h"

#include <charconv>

#include <curl/curl.h>

namespace stage::wire {

namespace {

// The same reading of addresses as the web requests have.
constexpr unsigned Lenient = CURLU_NON_SUPPORT_SCHEME | CURLU_URLENCODE;

struct Freer {
    void operator()(CURLU* url) const { curl_url_cleanup(url); }
    void operator()(char* text) const { curl_free(text); }
};
using Url = std::unique_ptr<CURLU, Freer>;

bool Set(const Url& url, std::string_view text) {
    return url && curl_url_set(url.get(), CURLUPART_URL, std::string(text).c_str(), Lenient) == CURLUE_OK;
}

std::string Get(const Url& url, CURLUPart part) {
    char* text = nullptr;
    if (curl_url_get(url.get(), part, &text, 0) != CURLUE_OK) return {};
    const std::unique_ptr<char, Freer> owner(text);
    return text;
}

int DefaultPort(std::string_view scheme) {
    if (scheme == "http" || scheme == "ws") return 80;
    if (scheme == "https" || scheme == "wss") return 443;
    return 0;
}

int HexDigit(char c) {
    int value = -1;
    std::from_chars(&c, &c + 1, value, 16);
    return value;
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
    const Url url(curl_url());
    if (text.find("://") == text.npos || !Set(url, text)) return std::nullopt;

    Address address;
    address.scheme = Get(url, CURLUPART_SCHEME);
    for (char& c : address.scheme) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    address.host = Get(url, CURLUPART_HOST);
    const std::string port = Get(url, CURLUPART_PORT);
    address.port = port.empty() ? DefaultPort(address.scheme) : std::atoi(port.c_str());
    address.path = Get(url, CURLUPART_PATH);
    address.query = Get(url, CURLUPART_QUERY);
    address.fragment = Get(url, CURLUPART_FRAGMENT);
    return address;
}

std::string ResolveAddress(std::string_view base, std::string_view reference) {
    const Url url(curl_url());
    // The second one replaces the first as far as it goes.
    return Set(url, base) && Set(url, reference) ? Get(url, CURLUPART_URL) : std::string();
}

std::string PercentEncode(std::string_view text) {
    std::string encoded;
    for (const char c : text) {
        if (std::isalnum(static_cast<unsigned char>(c)) || std::string_view("-._~").find(c) != std::string_view::npos) {
            encoded += c;
            continue;
        }
        constexpr char Digits[] = "0123456789ABCDEF";
        const auto byte = static_cast<unsigned char>(c);
        encoded += {'%', Digits[byte >> 4], Digits[byte & 15]};
    }
    return encoded;
}

std::string PercentDecode(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isEscape =
            text[i] == '%' && i + 2 < text.size() && HexDigit(text[i + 1]) >= 0 && HexDigit(text[i + 2]) >= 0;
        if (!isEscape) {
            decoded += text[i];
            continue;
        }
        decoded += static_cast<char>(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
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
        text.remove_prefix(std::min(end + 1, text.size()));
        if (pair.empty()) continue;
        std::replace(pair.begin(), pair.end(), '+', ' ');
        const std::size_t split = std::min(pair.find('='), pair.size());
        const std::string_view view = pair;
        query.emplace_back(PercentDecode(view.substr(0, split)),
                           PercentDecode(view.substr(std::min(split + 1, view.size()))));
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
