/*
 * Draws a car from a few sprites: a body, two wheels and a driver. The controller keeps what it
 * was asked to show until the view has loaded, then passes it on and fits the car into its place.
 * The car's rarity selects the look, and its parts select the colour.
 */
#include "game/garage/car_avatar.h"

#include <numeric>

#include "game/catalogue/car.h"
#include "game/garage/garage_feature.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/screen/image.h"

namespace Engine {

// How cars of one rarity are drawn.
struct CarLook {
    // One for each colour that it comes in.
    std::vector<std::shared_ptr<const stage::Sprite>> Bodies;
    // Both wheels share this sprite and differ only in their places.
    std::shared_ptr<const stage::Sprite> Wheel;
    // From the lower left corner.
    stage::Vector2 RearWheel, FrontWheel, Seat;
    STAGE_DESCRIBE(CarLook, (), Bodies, Wheel, RearWheel, FrontWheel, Seat)
};

class CarAvatarView final : public BaseView<> {
public:
    void Show(CarRarity rarity, std::size_t colour, int driver) {
        // Looks are stored from index 0, so rarity 1 uses the first. A rarity without a look makes
        // at() throw.
        const CarLook& look = _looks.at(static_cast<std::size_t>(rarity) - 1);
        // The remainder keeps any number in range: colour 7 with three bodies gives body 1. Each
        // look needs at least one body.
        _body->SetSprite(look.Bodies[colour % look.Bodies.size()]);
        _driver->SetSprite(_drivers[static_cast<std::size_t>(driver) % _drivers.size()]);
        _driver->GetRect()->SetAnchoredPosition(look.Seat);
        for (const auto& [wheel, place] : {std::pair{_rearWheel, look.RearWheel}, {_frontWheel, look.FrontWheel}}) {
            wheel->SetSprite(look.Wheel);
            wheel->GetRect()->SetAnchoredPosition(place);
        }
    }
    void PlayAnimation(CarAvatarAnimation animation) { _animation = animation; }

private:
    void OnUpdate() override {
        if (_animation != CarAvatarAnimation::street) return;
        const float seconds = stage::Get<stage::Clock>().DeltaTime();
        for (const auto& wheel : {_rearWheel, _frontWheel}) {
            stage::Transform& turned = wheel->GetTransform();
            // Scaling by the frame time keeps the speed the same at any frame rate. At 540 degrees
            // per second, a frame of 1/60 second turns a wheel by 9 degrees.
            turned.SetLocalRotation({0, 0, turned.LocalRotation().z - _degreesPerSecond * seconds});
        }
    }

    stage::Ref<stage::Image> _body, _rearWheel, _frontWheel, _driver;
    // By rarity.
    std::vector<CarLook> _looks;
    std::vector<std::shared_ptr<const stage::Sprite>> _drivers;
    float _degreesPerSecond = 540;
    CarAvatarAnimation _animation = CarAvatarAnimation::none;

    STAGE_DESCRIBE(CarAvatarView, (BaseView<>), _body, _rearWheel, _frontWheel, _driver, _looks, _drivers,
                   _degreesPerSecond)
};

void CarAvatarController::Init(std::optional<CarAvatarCosmetics> cosmetics, stage::Ref<stage::RectTransform> place,
                               CarAvatarAnimation animation, int driver) {
    _cosmetics = cosmetics ? std::move(cosmetics) : GetFeature<GarageFeature>()->GetCurrentCarCosmetics();
    _place = std::move(place);
    _animation = animation;
    _driver = driver;
    // Without given cosmetics and without a current car, nothing is loaded. The fields are set
    // before this, because OnViewLoaded reads them.
    if (_cosmetics) Initialize();
}

void CarAvatarController::PlayAnimation(CarAvatarAnimation animation) {
    _animation = animation;
    if (View()) View()->PlayAnimation(animation);
}

void CarAvatarController::OnViewLoaded() {
    if (_cosmetics) {
        const std::string parts = _cosmetics->GenerateHash();
        // Adding up the characters of the hash gives the same parts the same colour each time. A
        // hash of "ab" gives 97 + 98 = 195, which is body 3 of four.
        View()->Show(_cosmetics->Avatar->Rarity, std::accumulate(parts.begin(), parts.end(), std::size_t{}), _driver);
    }
    View()->PlayAnimation(_animation);
    if (!_place) return;
    // As large as its place.
    stage::RectTransform& car = *View()->GetRect();
    car.GetObject().SetParent(&_place->GetObject(), stage::Reparent::KeepLocal);
    // Only the width decides the scale: a car 600 wide in a place 300 wide gets 0.5 in both
    // directions.
    const float scale = _place->Width() / car.Width();
    car.SetLocalScale({scale, scale, 1});
    const stage::Rect place = _place->LocalRect();
    // The middle is calculated from the rectangle, so it doesn't depend on where the place has its
    // origin. With x = -150 and width 300 it is 0, and with x = 0 it is 150.
    car.SetLocalPosition({place.x + place.width / 2, place.y + place.height / 2});
}

REGISTER_SCREEN(CarAvatarView, CarAvatarController);

}  // namespace Engine
