// Shows a player's car, with everything on it and its driver.
//
//     Create<CarAvatarController>()->Init(cosmetics, View()->_place, {.Animation = CarAvatarAnimation::idle,
//         .Location = CarAvatarLocation::Passport, .Driver = picture, .OnShown = done});
//
// The car is scaled to the width of `_place`. When the controller ends, the car returns to CarAvatarLoaderFeature, so
// that the next screen can show it immediately. docs/templates.md explains how to add a car. GarageFeature knows which
// car the player drives.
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

// `street`: the car drives, and its wheels turn.
enum class CarAvatarAnimation { none, idle, street };
BOOST_DESCRIBE_ENUM(CarAvatarAnimation, none, idle, street)

// Where the car is shown. `Small` and `CarshopSmall` hide its trail.
enum class CarAvatarLocation { Default, MyRides, CarshopSmall, CarshopBig, Street, Passport, Small };
BOOST_DESCRIBE_ENUM(CarAvatarLocation, Default, MyRides, CarshopSmall, CarshopBig, Street, Passport, Small)

struct CarAvatarOptions {
    CarAvatarAnimation Animation = CarAvatarAnimation::none;
    CarAvatarLocation Location = CarAvatarLocation::Default;
    // The driver of the car. If nullopt, the player drives.
    std::optional<PlayerPicture> Driver;
    // Called when the car is visible, or when it is clear that there is none to show. Not called if the controller ends
    // first.
    std::function<void()> OnShown;
};

class CarAvatarController final : public BaseViewController<CarAvatarView> {
public:
    // Shows the car in `place`. Without cosmetics, shows the player's own car.
    void Init(std::optional<CarAvatarCosmetics> cosmetics, stage::Ref<stage::RectTransform> place,
        CarAvatarOptions options = {});

    // Puts a part on the car. If `addon` is null, removes the part that is in the slot.
    void LoadAddon(const std::string& slotId, const GameContentCarAddon* addon);
    // Can be called before the car is loaded.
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
