// A car among the prizes for a set or an album isn't shown as an icon, but as a car with the player in it.
#pragma once

#include <optional>

#include "game/cars/car_avatar.h"
#include "game/cars/garage_feature.h"
#include "game/inventory/item_kinds.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// Takes the cars out of `prizes`, and returns the look of the first one. If there is none, or the game doesn't know it,
// returns nullopt and takes nothing.
inline std::optional<CarAvatarCosmetics> ExtractCar(pellavo::Items& prizes, const GarageFeature& garage) {
    const auto cars = EntriesOf<pellavo::Item>(prizes, ItemType::CarAvatar);
    auto car = cars.empty() ? std::nullopt : garage.TryGetCosmeticsByCarHri(cars.front().id());
    if (car) prizes.mutable_container()->mutable_artifacts()->clear_caravatars();
    return car;
}

}  // namespace Engine
