// Provides what was in the links that brought the player to the game: an invitation, a gift, a server to play on.
//
//     // Two values, from the part "click_event" of a link, or from the link that opened the game.
//     links->GetValuesByKeysAndHierarchyAsync(WhileAlive([this](const auto& values) { … }), {"click_event"},
//                                             {"deep_link_value", "deep_link_sub1"});
//
// `./play --link ADDRESS` follows a link. These can come after "pellavo://":
//
//     share?…&pk=KEY                                         shared by another player, gives a gift
//     click?deep_link_value=7&deep_link_sub1=invite          an invitation from player 7, who becomes a friend
//     click?deep_link_value=10-KEY&deep_link_sub1=pvbucks    a gift card of ten dollars, for one player only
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

    // Called once, when the framework's services have started.
    virtual void Start() = 0;

    // These functions search for values in links. They call back once: immediately if there is already a link that
    // contains all of the values, otherwise when one arrives. Names are case-sensitive in links from the attribution
    // partner, but not in the link that opened the game.
    virtual void GetValueByKeyHierarchyAsync(std::function<void(const std::string& value)> callback,
        std::vector<std::string> hierarchy, std::string key) = 0;
    virtual void GetValuesByKeysAndHierarchyAsync(std::function<void(const std::vector<std::string>& values)> callback,
        std::vector<std::string> hierarchy, std::vector<std::string> keys) = 0;

    // Reads a parameter of the link that opened the game. An empty one counts as missing.
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;

    // Forgets the link that opened the game, so that the client ignores it after a restart. Call this before another
    // player signs in, because only the first player has followed the link.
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
    // The searches that haven't found anything yet.
    std::vector<std::shared_ptr<LinkValueSearcher>> _valueSearchers;
};

}  // namespace Foundation
