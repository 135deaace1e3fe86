// Where tokens fly to from the squares of cards: every medal says here which ones it counts.
//
//     Keep(GetFeature<TokenTargets>()->Register(tokenId, View()->FlyTarget(), [this] { UpdateProgress(); }));
//
// A medal of another feature is a template below "Medals" in assets/room/RoomUI.json. The practice server deals and
// banks the tokens of every room that has a squareMinigames row in the catalogue; a row without a price has no limit.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/scene/transform.h"

namespace Engine {

class TokenTargets final : public BaseFeature {
public:
    struct Target {
        stage::Ref<stage::RectTransform> Place;
        std::function<void(int amount)> OnLanded;
    };

    // Tokens with this id fly there, and it hears of each that lands. It ends with its subscription.
    stage::Subscription Register(
        std::string tokenId, stage::Ref<stage::RectTransform> place, std::function<void()> onLanded);
    // With how many it stands for.
    stage::Subscription Register(
        std::string tokenId, stage::Ref<stage::RectTransform> place, std::function<void(int amount)> onLanded);
    // Nothing for tokens that stay where they are. Of several the newest.
    std::optional<Target> Find(const std::string& tokenId) const;

private:
    stage::Event<const std::string&, std::optional<Target>&> _targets;
};

}  // namespace Engine
