#include "framework/platform/links/deep_link_service.h"

#include <functional>

#include "framework/logs/debugger.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/device.h"
#include "stage/system/text.h"

namespace Foundation {

using stage::Json;

namespace {

// The link that opened the game. It is kept when the client restarts.
struct FollowedLink {
    explicit FollowedLink(stage::Stage& stage) : Address(stage.Get<stage::Device>().OpenedLink()) {}
    std::string Address;
};

// Searches the link for the names in `hierarchy`, one after another, and returns the first part that it finds. Null if
// it finds none, or if that part isn't an object.
const Json* TryGetArgs(const std::vector<std::string>& hierarchy, const Json& link) {
    for (const std::string& name : hierarchy) {
        const auto found = link.find(name);
        if (found == link.end()) continue;
        if (found->is_object()) return &*found;
        Debugger::LogError(found->is_null() ? "[Service][DeepLink] TryGetArgs, pair.Value == null"
                                            : "[Service][DeepLink] TryGetArgs, outArgs == null",
            name);
        return nullptr;
    }
    return nullptr;
}

// Returns a value as text. Empty if there is none.
std::string GetValue(const Json& table, const std::string& key) {
    const auto found = table.find(key);
    if (found == table.end() || found->is_null()) return {};
    std::string value = found->is_string() ? found->get<std::string>() : stage::JsonText(*found);
    if (value.empty()) Debugger::LogError("[Service][DeepLink] GetValue, value.IsNullOrEmpty()", key);
    return value;
}

template <class TRange, class TName>
std::string Names(const TRange& range, const TName& name) {
    std::string names;
    for (const auto& one : range) names += (names.empty() ? "" : ", ") + std::invoke(name, one);
    return names;
}

// Returns the values of all keys. Nullopt if one of them is missing.
template <class TFind>
std::optional<std::vector<std::string>> FindAll(const std::vector<std::string>& keys, const TFind& find) {
    std::vector<std::string> values;
    for (const std::string& key : keys) {
        values.push_back(find(key));
        if (values.back().empty()) return std::nullopt;
    }
    return values;
}

}  // namespace

void DeepLinkService::Start() {
    _parameters = ParseLink(stage::Get<FollowedLink>().Address);
    // Log only the names. The values may give access to an account.
    if (!_parameters.empty())
        Debugger::Log(
            "[Service][DeepLink] Start, opened by a link with", Names(_parameters, &LinkParameters::value_type::first));
    if (const auto attribution = GetService<AppsFlyerService>())
        Keep(attribution->OnDeepLinkListUpdated.Subscribe([this] { Search(); }));
    Search();
}

std::optional<std::string> DeepLinkService::TryGetValue(const std::string& key) const {
    const auto found = _parameters.find(stage::ToLower(key));
    return found == _parameters.end() || found->second.empty() ? std::nullopt : std::optional(found->second);
}

void DeepLinkService::Forget() { stage::Get<FollowedLink>().Address.clear(); }

void DeepLinkService::GetValueByKeyHierarchyAsync(
    std::function<void(const std::string& value)> callback, std::vector<std::string> hierarchy, std::string key) {
    GetValuesByKeysAndHierarchyAsync([callback = std::move(callback)](const auto& values) { callback(values[0]); },
        std::move(hierarchy), {std::move(key)});
}

void DeepLinkService::GetValuesByKeysAndHierarchyAsync(
    std::function<void(const std::vector<std::string>& values)> callback, std::vector<std::string> hierarchy,
    std::vector<std::string> keys) {
    _valueSearchers.push_back(std::make_shared<LinkValueSearcher>(
        LinkValueSearcher{std::move(keys), std::move(hierarchy), std::move(callback)}));
    Search();
}

void DeepLinkService::Search() {
    // Loop over a copy: a callback may start another search.
    for (const auto& searcher : std::vector(_valueSearchers)) {
        const auto values = Find(*searcher);
        if (!values || std::erase(_valueSearchers, searcher) == 0) continue;
        Debugger::Log("[Service][DeepLink] values found in the link", Names(searcher->Keys, std::identity()));
        searcher->Callback(*values);
    }
}

std::optional<std::vector<std::string>> DeepLinkService::Find(const LinkValueSearcher& searcher) const {
    if (const auto attribution = GetService<AppsFlyerService>())
        for (const DeepLinkEventsArgs& link : attribution->DeepLinkEventsArgsList()) {
            const Json* const table = TryGetArgs(searcher.Hierarchy, *link.DeepLink);
            if (!table) continue;
            if (auto values = FindAll(searcher.Keys, [&](const std::string& key) { return GetValue(*table, key); }))
                return values;
        }
    return FindAll(searcher.Keys, [&](const std::string& key) { return TryGetValue(key).value_or(""); });
}

}  // namespace Foundation
