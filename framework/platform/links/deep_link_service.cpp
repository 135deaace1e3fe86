#include "framework/platform/links/deep_link_service.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"
#include "stage/wire/address.h"

namespace Foundation {

namespace {

// Links come from anywhere.
constexpr std::size_t LongestLink = 8192;
constexpr int DeepestLink = 8, MostEncodings = 3;

std::string ToLower(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

std::string Decode(std::string value) {
    for (int i = 0; i < MostEncodings && value.find('%') != value.npos; ++i) value = stage::wire::PercentDecode(value);
    return value;
}

void ParseInto(LinkParameters& parameters, std::string_view address, int depth) {
    const std::size_t begin = address.find('?');
    const bool isAddress = address.find("://") != address.npos;
    if (isAddress && begin == address.npos) return;
    std::string_view query = isAddress ? address.substr(begin + 1) : address;
    query = query.substr(0, query.find('#'));
    for (const auto& [name, value] : stage::wire::ParseQuery(query)) {
        if (name.empty()) continue;
        const auto [place, isNew] = parameters.try_emplace(ToLower(name), Decode(value));
        const std::string stored = place->second;
        if (isNew && depth < DeepestLink && stored.find("://") != stored.npos) ParseInto(parameters, stored, depth + 1);
    }
}

}  // namespace

LinkParameters ParseLink(std::string_view address) {
    LinkParameters parameters;
    if (address.size() <= LongestLink) ParseInto(parameters, address, 1);
    return parameters;
}

void DeepLinkService::Initialize() {
    _parameters = ParseLink(stage::Get<stage::Device>().OpenedLink());
    // Never their values: one of them opens an account.
    std::string names;
    for (const auto& [name, value] : _parameters) names += (names.empty() ? "" : ", ") + name;
    if (!names.empty()) Debugger::Log("[Service][DeepLink] opened by a link with", names);
}

std::optional<std::string> DeepLinkService::TryGetValue(const std::string& key) const {
    const auto found = _parameters.find(ToLower(key));
    return found == _parameters.end() || found->second.empty() ? std::nullopt : std::optional(found->second);
}

}  // namespace Foundation
