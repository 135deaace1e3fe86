// The cars that players drive, with all that is mounted on them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/garage/car_avatar_cosmetics.h"

namespace pellavo {
class Items;
}

namespace Engine {

struct ShopModel;

// One shelf of its shop.
struct CarShopCategoryData {
    std::string Name;
    std::shared_ptr<const ShopModel> Model;
};

class GarageFeature final : public BaseFeature {
public:
    // The player's own car looks different from now on.
    stage::Event<> OnCosmeticsUpdated;

    // The player's own: the best that he has, and everybody has the first one. Nothing without a catalogue.
    std::optional<CarAvatarCosmetics> GetCurrentCarCosmetics() const;
    // The one that everybody begins with.
    std::optional<CarAvatarCosmetics> GetFirstCarCosmetics() const;
    // Another player's. Nothing for a car that the catalogue does not know.
    std::optional<CarAvatarCosmetics> FromSharedCosmetics(const pellavo::SharedCosmetics& shared) const;

    // Whenever the shop has new offers.
    void InitCategories(std::vector<CarShopCategoryData>) {}
    // Drives a new car in, if there is one among these.
    void ShowPurchasedCar(const pellavo::Items&, int) {}

private:
    void Initialize() override;
};

}  // namespace Engine
