// A player's car on the screen, with all that is on it, and its driver.
//
//     Create<CarAvatarController>()->Init(cosmetics, View()->_place, {.Animation = CarAvatarAnimation::idle,
//         .Location = CarAvatarLocation::Passport, .Driver = picture, .OnShown = done});
//
// The place gives the size. With its controller the car goes back to CarAvatarLoaderFeature, and the next screen has it
// at once. docs/templates.md tells how to add a car; what somebody drives is the practice server's to say,
// practice/features/garage.h.
#pragma once

#include <functional>
#include <optional>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/catalogue/car_avatar_cosmetics.h"
#include "game/player/profile_picture.h"

namespace Engine {

class CarAvatarLoaderFeature;
class CarAvatarView;

// In `street` its wheels turn.
enum class CarAvatarAnimation { none, idle, street };
BOOST_DESCRIBE_ENUM(CarAvatarAnimation, none, idle, street)

// Where it stands. On small pictures cars leave nothing behind.
enum class CarAvatarLocation { Default, MyRides, CarshopSmall, CarshopBig, Street, Passport, Small };
BOOST_DESCRIBE_ENUM(CarAvatarLocation, Default, MyRides, CarshopSmall, CarshopBig, Street, Passport, Small)

struct CarAvatarOptions {
    CarAvatarAnimation Animation = CarAvatarAnimation::none;
    CarAvatarLocation Location = CarAvatarLocation::Default;
    // Otherwise the player sits in it himself.
    std::optional<PlayerPicture> Driver;
    // Once, also when there is no car to show. Not when the controller has ended before.
    std::function<void()> OnShown;
};

class CarAvatarController final : public BaseViewController<CarAvatarView> {
public:
    // Fills `place` with the car. Without cosmetics it is the player's own.
    void Init(std::optional<CarAvatarCosmetics> cosmetics, stage::Ref<stage::RectTransform> place,
        CarAvatarOptions options = {});

    // Puts a part on, or takes the slot's part off.
    void LoadAddon(const std::string& slotId, const GameContentCarAddon* addon);
    // Also before it has been loaded.
    void PlayAnimation(CarAvatarAnimation animation);

private:
    void OnViewLoaded() override {}
    void OnChildrenDisposed() override;
    void InitializeAutoInTransition() override {}
    void Show(const stage::Ref<CarAvatarView>& car);

    std::weak_ptr<CarAvatarLoaderFeature> _loader;
    std::optional<CarAvatarCosmetics> _cosmetics;
    stage::Ref<stage::RectTransform> _place;
    CarAvatarOptions _options;
};

}  // namespace Engine
