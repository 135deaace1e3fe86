// The player's own car, as a part of any screen. Events in the template can make it drive:
//
//     "_onDriveOff": { "target": "Car", "call": "PlayDriving" }
#include "framework/ui/view_controller.h"
#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"

namespace Engine {

// Shows the player's car in whatever template includes it, and animates it on request. The view's
// functions just raise OnAnimation; the controller remembers the animation and plays it on the
// car. It has to remember, because the car is replaced whenever the cosmetics are updated.
enum class CarAnimStartState { NoAnimation, IdleAnimation, DrivingAnimation };
BOOST_DESCRIBE_ENUM(CarAnimStartState, NoAnimation, IdleAnimation, DrivingAnimation)

class PlayerCarView final : public SubView<> {
public:
    stage::Event<CarAvatarAnimation> OnAnimation;
    void PlayDriving() { OnAnimation.Raise(CarAvatarAnimation::street); }
    void PlayIdle() { OnAnimation.Raise(CarAvatarAnimation::idle); }
    void StopCar() { OnAnimation.Raise(CarAvatarAnimation::none); }

    stage::Ref<stage::RectTransform> _carContainer;
    // Counts only at loading. Later animations come through OnAnimation.
    CarAnimStartState _onCreatedAnimState = CarAnimStartState::NoAnimation;

    STAGE_DESCRIBE(PlayerCarView, (SubView<>), PlayDriving, PlayIdle, StopCar, _carContainer, _onCreatedAnimState)
};

class PlayerCarController final : public BaseViewController<PlayerCarView> {
    void OnViewLoaded() override {
        // The cast goes by number, so the values of both enums must agree: IdleAnimation is 1 and
        // becomes the CarAvatarAnimation with the value 1.
        _animation = static_cast<CarAvatarAnimation>(View()->_onCreatedAnimState);
        Keep(View()->OnAnimation.Subscribe([this](CarAvatarAnimation animation) {
            _animation = animation;
            _car->PlayAnimation(animation);
        }));
        Keep(GetFeature<GarageFeature>()->OnCosmeticsUpdated.Subscribe([this] { ShowCar(); }));
        ShowCar();
    }

    void ShowCar() {
        // Remove the old car before its successor takes the same container.
        if (_car) _car->Dispose();
        _car = Create<CarAvatarController>();
        // Passing the remembered animation lets a car that was driving go on driving after it is
        // replaced.
        _car->Init({}, View()->_carContainer, {.Animation = _animation});
    }

    CarAvatarAnimation _animation{};
    std::shared_ptr<CarAvatarController> _car;
};
REGISTER_SCREEN(PlayerCarView, PlayerCarController);

}  // namespace Engine
