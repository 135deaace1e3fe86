// Finds the game's servers. The game comes with a list of their addresses, which may say where to get a newer list. The
// newer list is fetched at the start. If that fails, the last list that was fetched is used. Some settings contain
// complete addresses. The functions below replace the server in such an address with the one from the list.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/core/environment_config.h"
#include "framework/texts/text_formatter.h"
#include "stage/net/web_request.h"

namespace stage {
class Stage;
}

namespace Foundation {

struct EnvConfig {
    std::string assets, cdn, login, events;
    // The address at which the practice server simulates stores, social networks and other partners. Empty for real
    // servers.
    std::string partners;
};

// A list of addresses. In its JSON, "url" and "backUrl" say where a newer list is, and "payload" contains the addresses
// for each environment.
struct BootstrapDocument {
    std::map<EnvironmentConfig::Environment, EnvConfig> Map;
    std::string Url, BackUrl;

    // Reads a list of addresses. Nullopt if the text can't be read or names no environment.
    static std::optional<BootstrapDocument> Parse(std::string_view text);
};

// Lives as long as the engine, so the addresses are still known when the client restarts.
class BootstrapLoader {
public:
    explicit BootstrapLoader(stage::Stage& stage);

    // Fetches a newer list on the first call. Calls back when the list has arrived or all attempts have failed, or
    // immediately if that has already happened. The addresses don't change after that.
    void Ready(std::function<void()> onReady);
    bool IsReady() const { return _isReady; }
    // Whether there are addresses for this environment.
    bool Knows(EnvironmentConfig::Environment environment) const { return _applied.Map.contains(environment); }
    // Replaces the list that comes with the game, for tests and the showroom.
    void SetShippedDocument(std::string text) { _shipped = std::move(text); }

    static std::string RebaseToAssets(const std::string& url) { return Rebase(url, &EnvConfig::assets); }
    static std::string RebaseToLogin(const std::string& url) { return Rebase(url, &EnvConfig::login); }
    static std::string RebaseToEvents(const std::string& url) { return Rebase(url, &EnvConfig::events); }
    // Returns the address at which the practice server simulates the game's partners. Empty for real servers.
    static std::string PracticePartners();
    static TextFormatter BindTemplateToCdn(const TextFormatter& text);

private:
    void Fetch();
    void OnFetched();
    void Begin();
    static std::string Rebase(const std::string& url, std::string EnvConfig::*base);
    static const EnvConfig* CurrentConfig();

    std::optional<std::string> _shipped;
    BootstrapDocument _applied;
    // The addresses at which to look for a newer list. There is one entry for each remaining attempt.
    std::vector<std::string> _addresses;
    std::unique_ptr<stage::WebRequest> _request;
    std::vector<std::function<void()>> _waiting;
    bool _isReady = false;
};

// Returns `url` with the server of `base`. An absolute address keeps its path; a relative one is appended to `base`.
std::string RebaseUrl(const std::string& url, const std::string& base);

}  // namespace Foundation
