/*
 * Finds out which servers the client uses in its environment and moves addresses onto them. Ready
 * parses the list shipped with the program and tries to download a newer one from the addresses in
 * it. If every attempt fails, the list stored by an earlier download is used, and if that can't be
 * parsed, the shipped one stays. Begin then runs the waiting callbacks. The functions that rebase
 * addresses read the applied list through CurrentConfig, so call them after Ready has reported
 * back.
 */
#include "framework/net/bootstrap_loader.h"

#include "framework/core/client.h"
#include "stage/assets/assets.h"
#include "stage/assets/text_asset.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/net/web_request.h"
#include "stage/system/preferences.h"
#include "stage/system/text.h"
#include "stage/wire/address.h"

namespace Foundation {

namespace {

using Environment = EnvironmentConfig::Environment;

// With a main and a backup address this makes up to 6 requests, which at 5 seconds each can delay
// the start by about 30 seconds.
constexpr int AttemptsPerAddress = 3;
constexpr double FetchSeconds = 5;
constexpr const char* StoredList = "bootstrap.cache.json";

std::string TextOf(const stage::Json& json, const char* key) {
    const auto found = json.find(key);
    return found != json.end() && found->is_string() ? found->get<std::string>() : std::string();
}

std::optional<Environment> FindEnvironment(const std::string& name) {
    static const std::map<std::string, Environment> names{{"development", Environment::development},
        {"dev", Environment::development}, {"integration", Environment::integration}, {"int", Environment::integration},
        {"qa", Environment::qa}, {"staging", Environment::staging}, {"production", Environment::production},
        {"prod", Environment::production}};
    // The name is trimmed and put in lower case first, so " Prod " also means production. Parse
    // skips names that are not in the table.
    const auto found = names.find(stage::ToLower(stage::Trim(name)));
    return found == names.end() ? std::nullopt : std::optional(found->second);
}

// Completes the address of a server. Returns an empty text if the input isn't an address.
std::string NormalizedBase(const std::string& base) {
    std::string text = stage::Trim(base);
    if (text.empty()) return {};
    const std::string lower = stage::ToLower(text.substr(0, 8));
    if (!lower.starts_with("http://") && !lower.starts_with("https://"))
        text = (text.starts_with("//") ? "https:" : "https://") + text;
    // Repairs a doubled scheme by removing the first 8 characters, and the next line removes the
    // third slash after a scheme.
    if (text.starts_with("https://https://")) text.erase(0, 8);
    if (const std::size_t slashes = text.find(":///"); slashes != std::string::npos) text.erase(slashes + 3, 1);
    // The closing slash matters when paths are resolved against this address: by the usual rules
    // for URLs, "c" against "/a/b" gives "/a/c", but against "/a/b/" it gives "/a/b/c".
    if (!text.ends_with('/')) text += '/';
    const auto address = stage::wire::ParseAddress(text);
    return address && !address->host.empty() ? address->ToText() : std::string();
}

}  // namespace

std::optional<BootstrapDocument> BootstrapDocument::Parse(std::string_view text) {
    // The arguments turn exceptions off and allow comments in the JSON. Malformed text gives a
    // value that is not an object, which the next line rejects.
    const stage::Json json = stage::Json::parse(text, nullptr, false, true);
    if (!json.is_object() || !json.contains("payload") || !json["payload"].is_object()) return std::nullopt;
    BootstrapDocument document{{}, TextOf(json, "url"), TextOf(json, "backUrl")};
    for (const auto& [name, value] : json["payload"].items()) {
        const auto environment = FindEnvironment(name);
        if (environment && value.is_object())
            document.Map.insert_or_assign(
                *environment, EnvConfig{TextOf(value, "assets"), TextOf(value, "cdn"), TextOf(value, "login"),
                                  TextOf(value, "events"), TextOf(value, "partners")});
    }
    // A list without any known environment counts as invalid, so it can't replace a usable one.
    return document.Map.empty() ? std::nullopt : std::optional(std::move(document));
}

BootstrapLoader::BootstrapLoader(stage::Stage&) {}

void BootstrapLoader::Ready(std::function<void()> onReady) {
    if (_isReady) return onReady();
    _waiting.push_back(std::move(onReady));
    // A download is already running, and its end will call this callback as well.
    if (_request) return;
    if (!_shipped) {
        const auto shipped = stage::Get<stage::Assets>().Load<stage::TextAsset>("Embedded/bootstrap");
        _shipped = shipped ? shipped->Text() : std::string();
    }
    // A missing or invalid asset gives an empty document. It has no addresses, so the client
    // begins at once without a download.
    _applied = BootstrapDocument::Parse(*_shipped).value_or(BootstrapDocument{});
    // Each address is entered three times in a row, so the backup address is tried only after
    // three failures of the main one. Blank addresses are left out.
    for (const std::string& address : {_applied.Url, _applied.BackUrl})
        if (!stage::Trim(address).empty()) _addresses.insert(_addresses.end(), AttemptsPerAddress, address);
    _addresses.empty() ? Begin() : Fetch();
}

void BootstrapLoader::Fetch() {
    _request = std::make_unique<stage::WebRequest>(_addresses.front());
    _request->SetTimeout(FetchSeconds);
    _request->SetHeader("Cache-Control", "no-cache, no-store, max-age=0");
    _request->Send(stage::InAnyCase([this] { OnFetched(); }));
}

void BootstrapLoader::OnFetched() {
    // Take the request out of the member first: its data is still needed below, and Fetch may put
    // a new request there.
    const auto request = std::move(_request);
    auto& preferences = stage::Get<stage::Preferences>();
    auto document =
        request->Result() == stage::WebResult::Success ? BootstrapDocument::Parse(request->Data()) : std::nullopt;
    // A successful answer that isn't a valid list, such as the login page of a public network,
    // counts as a failed attempt. Only text that was parsed is stored.
    if (document) {
        preferences.SetString(StoredList, request->Data());
        preferences.Save();
    } else {
        _addresses.erase(_addresses.begin());
        if (!_addresses.empty()) return Fetch();
        document = BootstrapDocument::Parse(preferences.GetString(StoredList));
    }
    if (document) _applied = std::move(*document);
    Begin();
}

void BootstrapLoader::Begin() {
    // Set this before running the callbacks, so that a callback which calls Ready again is
    // answered at once instead of being queued.
    _isReady = true;
    for (const auto& onReady : std::exchange(_waiting, {})) onReady();
}

// Returns null if the applied list lacks the environment, which is production as long as there is
// no client or resolver. The pointer leads into the applied list, so don't keep it across a
// reload.
const EnvConfig* BootstrapLoader::CurrentConfig() {
    const Client* client = Client::BaseInstance();
    const auto environment =
        client && client->GetConfigResolver() ? client->GetConfigResolver()->GetEnvironment() : Environment::production;
    const auto& map = stage::Get<BootstrapLoader>()._applied.Map;
    const auto found = map.find(environment);
    return found == map.end() ? nullptr : &found->second;
}

std::string BootstrapLoader::Rebase(const std::string& url, std::string EnvConfig::*base) {
    const EnvConfig* config = CurrentConfig();
    return config ? RebaseUrl(url, config->*base) : url;
}

std::string RebaseUrl(const std::string& url, const std::string& base) {
    const auto server = stage::wire::ParseAddress(NormalizedBase(base));
    std::string path = stage::Trim(url);
    if (!server || path.empty()) return url;
    // A complete address keeps its path and query and takes only scheme, host and port from the
    // server. A path in the base has no effect here.
    if (auto address = stage::wire::ParseAddress(path)) {
        address->scheme = server->scheme;
        address->host = server->host;
        address->port = server->port;
        return address->ToText();
    }
    // Without its leading slashes the path is resolved below the base's own path and not at the
    // root of the host: "/img/a.png" with a base path of "/v2/" becomes "/v2/img/a.png". A path of
    // slashes alone becomes empty.
    path.erase(0, path.find_first_not_of('/'));
    const std::string resolved = stage::wire::ResolveAddress(server->ToText(), path);
    return resolved.empty() ? url : resolved;
}

std::string BootstrapLoader::PracticePartners() {
    const EnvConfig* config = CurrentConfig();
    return config ? config->partners : std::string();
}

TextFormatter BootstrapLoader::BindTemplateToCdn(const TextFormatter& text) {
    const EnvConfig* config = CurrentConfig();
    const std::string base = config ? NormalizedBase(config->cdn) : std::string();
    // Without a usable address for the environment, the template is returned unchanged.
    return base.empty() ? text : text.WithBaseUrl(base);
}

}  // namespace Foundation
