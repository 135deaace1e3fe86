// Where the game's servers are. The game ships with a list of addresses. When that says where there is a newer one, the
// game starts with it, or with the one that was fetched last should nobody answer. Everybody else keeps full addresses
// in his settings and moves them onto these servers.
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
    // Where stores, social networks and the like are only played. Real servers have none.
    std::string partners;
};

// One list, as it is written: "url" and "backUrl" of a newer one, and under "payload" the addresses of each
// environment.
struct BootstrapDocument {
    std::map<EnvironmentConfig::Environment, EnvConfig> Map;
    std::string Url, BackUrl;

    // Nothing when it makes no sense or names no environment.
    static std::optional<BootstrapDocument> Parse(std::string_view text);
};

// Lives as long as the engine: a client that starts again finds it ready.
class BootstrapLoader {
public:
    explicit BootstrapLoader(stage::Stage& stage);

    // Calls back at once, or when a newer list has come or every try has failed. From then on nothing changes.
    void Ready(std::function<void()> onReady);
    bool IsReady() const { return _isReady; }
    // Whether that environment has addresses.
    bool Knows(EnvironmentConfig::Environment environment) const { return _applied.Map.contains(environment); }
    // In place of the shipped list: tests and the practice server's port.
    void SetShippedDocument(std::string text) { _shipped = std::move(text); }

    static std::string RebaseToAssets(const std::string& url) { return Rebase(url, &EnvConfig::assets); }
    static std::string RebaseToLogin(const std::string& url) { return Rebase(url, &EnvConfig::login); }
    static std::string RebaseToEvents(const std::string& url) { return Rebase(url, &EnvConfig::events); }
    // Empty where nobody plays them.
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
    // One for each try that is left.
    std::vector<std::string> _addresses;
    std::unique_ptr<stage::WebRequest> _request;
    std::vector<std::function<void()>> _waiting;
    bool _isReady = false;
};

// `url` on another server: an absolute one keeps its path, a relative one is added to the base's.
std::string RebaseUrl(const std::string& url, const std::string& base);

}  // namespace Foundation
