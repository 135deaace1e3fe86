// A player's car on the screen, with its driver.
//
//     Create<CarAvatarController>()->Init(cosmetics, View()->_avatarContainer, CarAvatarAnimation::street);
#pragma once

#include <optional>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/garage/car_avatar_cosmetics.h"

namespace Engine {

class CarAvatarView;

// In `street` its wheels turn.
enum class CarAvatarAnimation { none, idle, street };
BOOST_DESCRIBE_ENUM(CarAvatarAnimation, none, idle, street)

class CarAvatarController final : public BaseViewController<CarAvatarView> {
public:
    // Fills `place` with the car. Without cosmetics it is the player's own. `driver`: whose ball sits in it.
    void Init(std::optional<CarAvatarCosmetics> cosmetics, stage::Ref<stage::RectTransform> place,
              CarAvatarAnimation animation, int driver);

    // Also before it has been loaded.
    void PlayAnimation(CarAvatarAnimation animation);

private:
    std::string DefaultAssetName() const override { return "CarAvatar"; }
    void OnViewLoaded() override;

    std::optional<CarAvatarCosmetics> _cosmetics;
    stage::Ref<stage::RectTransform> _place;
    CarAvatarAnimation _animation = CarAvatarAnimation::none;
    int _driver = 0;
};

}  // namespace Engine
