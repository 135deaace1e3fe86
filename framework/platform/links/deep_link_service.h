// What stood in the links that led the player to the game: an invitation, a gift, a server to play on.
//
//     // In each link that has both, or in its part "click_event".
//     links->GetValuesByKeysAndHierarchyAsync(WhileAlive([this](const auto& values) { … }), {"click_event"},
//                                             {"deep_link_value", "deep_link_sub1"});
//
// `./play --link ADDRESS` follows one. After "pellavo://":
//
//     share?…&pk=KEY                                         somebody has shared it: whoever follows gets a present
//     click?deep_link_value=7&deep_link_sub1=invite          that, and an invitation
//     click?deep_link_value=10-KEY&deep_link_sub1=pvbucks    a gift card of ten dollars, for whoever comes first
//     notification?engKey=KEY&origin=…&hri=…                 an opened notification
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/platform/links/link_parameters.h"

namespace Foundation {

class IDeepLinkService {
public:
    virtual ~IDeepLinkService() = default;

    // Once all services have started.
    virtual void Start() = 0;

    // Both call back once, at once or as soon as a link has what is asked for. Names of the address that opened the
    // game count in any case, those of the attribution partner as they are written.
    virtual void GetValueByKeyHierarchyAsync(std::function<void(const std::string& value)> callback,
        std::vector<std::string> hierarchy, std::string key) = 0;
    virtual void GetValuesByKeysAndHierarchyAsync(std::function<void(const std::vector<std::string>& values)> callback,
        std::vector<std::string> hierarchy, std::vector<std::string> keys) = 0;

    // Of the address that opened the game. An empty value counts as none.
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;

    // The player leaves. Whoever comes next has not followed that address.
    virtual void Forget() = 0;
};

class DeepLinkService final : public BaseService<>, public IDeepLinkService {
public:
    void Start() override;
    void GetValueByKeyHierarchyAsync(std::function<void(const std::string& value)> callback,
        std::vector<std::string> hierarchy, std::string key) override;
    void GetValuesByKeysAndHierarchyAsync(std::function<void(const std::vector<std::string>& values)> callback,
        std::vector<std::string> hierarchy, std::vector<std::string> keys) override;
    std::optional<std::string> TryGetValue(const std::string& key) const override;
    void Forget() override;

private:
    struct LinkValueSearcher {
        std::vector<std::string> Keys, Hierarchy;
        std::function<void(const std::vector<std::string>& values)> Callback;
    };

    void OnDispose() override { _valueSearchers.clear(); }
    void Search();
    std::optional<std::vector<std::string>> Find(const LinkValueSearcher& searcher) const;

    LinkParameters _parameters;
    // Those that have found nothing yet.
    std::vector<std::shared_ptr<LinkValueSearcher>> _valueSearchers;
};

}  // namespace Foundation
