/*
 * Shows a car in a given place and gives it back to the loader's pool when the controller is
 * disposed. Init starts the loading, and Show fits out and places the car when it arrives.
 * LoadAddon and PlayAnimation record their choice before they look for a view, so that Show can
 * apply what was chosen in the meantime.
 */
#include "game/cars/car_avatar.h"

#include "game/cars/car_avatar_loader_feature.h"
#include "game/cars/car_avatar_view.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/car.h"

namespace Engine {

namespace {

bool IsWithoutEffects(CarAvatarLocation location) {
    return location == CarAvatarLocation::Small || location == CarAvatarLocation::CarshopSmall;
}

}  // namespace

void CarAvatarController::Init(
    std::optional<CarAvatarCosmetics> cosmetics, stage::Ref<stage::RectTransform> place, CarAvatarOptions options) {
    _cosmetics = cosmetics ? std::move(cosmetics) : GetFeature<GarageFeature>()->GetCurrentCarCosmetics();
    _place = std::move(place);
    _options = std::move(options);
    // Remove the user id, so that pressing the driver does nothing.
    if (_options.Driver) _options.Driver->UserId = 0;
    if (!_cosmetics) {
        // There is no car to wait for, but the caller is still told. Emptying OnShown before the
        // call keeps it from running twice.
        if (const auto onShown = std::exchange(_options.OnShown, {})) onShown();
        return;
    }
    const auto cars = GetFeature<CarAvatarLoaderFeature>();
    // Kept as a weak pointer, so that disposal can tell whether the loader still exists.
    _loader = cars;
    cars->Instantiate(this, *_cosmetics, WhileAlive([this](const stage::Ref<CarAvatarView>& car) { Show(car); }),
        IsWithoutEffects(_options.Location));
}

void CarAvatarController::Show(const stage::Ref<CarAvatarView>& car) {
    // The place may have gone while the car was loading.
    if (car && !_place) GetFeature<CarAvatarLoaderFeature>()->ReturnCarAvatarViewToPool(car);
    if (car && _place) {
        Initialize(*car, false);
        car->SetDriver(_options.Driver);
        car->PlaceIn(*_place);
        car->PlayAnimation(_options.Animation);
        // Put on the parts that were chosen while the car was loading.
        GetFeature<CarAvatarLoaderFeature>()->ApplyCosmetics(
            car, *_cosmetics, IsWithoutEffects(_options.Location), [] {});
    }
    if (const auto onShown = std::exchange(_options.OnShown, {})) onShown();
}

void CarAvatarController::LoadAddon(const std::string& slotId, const GameContentCarAddon* addon) {
    if (!_cosmetics) return;
    _cosmetics->SetAddon(slotId, addon);
    const auto car = View();
    if (!car) return;
    GetFeature<CarAvatarLoaderFeature>()->ApplyCosmetics(
        car, *_cosmetics, IsWithoutEffects(_options.Location), WhileAlive([this, slotId] {
            // The view is checked again, because it may have gone before the parts were ready.
            if (View()) View()->Dip(slotId);
        }));
}

void CarAvatarController::PlayAnimation(CarAvatarAnimation animation) {
    _options.Animation = animation;
    if (View()) View()->PlayAnimation(animation);
}

void CarAvatarController::OnChildrenDisposed() {
    const auto cars = _loader.lock();
    // When the client restarts, the loader may already be disposed, and can't take the car back.
    if (!cars || cars->IsDisposed()) return;
    // Stopping covers a car that is still loading, and the next line one that has arrived.
    cars->StopLoader(this);
    if (View()) cars->ReturnCarAvatarViewToPool(View());
}

}  // namespace Engine
