// The places that tokens fly to from the squares of bingo cards. Each medal registers the tokens that it counts:
//
//     Keep(GetFeature<TokenTargets>()->Register(tokenId, View()->FlyTarget(), [this] { UpdateProgress(); }));
//
// To add a medal for another feature, add its template below "Medals" in assets/room/RoomUI.json. The practice server
// deals tokens in every room that has a `squareMinigames` row in the catalogue. Players collect them up to the price in
// that row, or without a limit if the row has no price.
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

    // Makes tokens with this id fly to `place` until the subscription ends. Calls `onLanded` for each that lands.
    stage::Subscription Register(
        std::string tokenId, stage::Ref<stage::RectTransform> place, std::function<void()> onLanded);
    // Registers `place` for tokens that fly as a single image but can be worth more than one. Calls `onLanded` with the
    // number of tokens that the image was worth.
    stage::Subscription Register(
        std::string tokenId, stage::Ref<stage::RectTransform> place, std::function<void(int amount)> onLanded);
    // The newest target for these tokens. nullopt if they don't fly.
    std::optional<Target> Find(const std::string& tokenId) const;

private:
    stage::Event<const std::string&, std::optional<Target>&> _targets;
};

}  // namespace Engine
