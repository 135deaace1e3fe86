/*
 * Chooses which car to show for this player or another one and turns it into cosmetics. The
 * answers are worked out from the catalogue and the inventory at each call, so listeners of
 * OnCosmeticsUpdated have to ask again.
 */
#include "game/garage/garage_feature.h"

#include "game/catalogue/car.h"
#include "game/catalogue/game_content_feature.h"
#include "game/garage/car_items.h"
#include "game/inventory/inventory_bingo_service.h"
#include "protocol/sharedCosmetics.pb.h"

namespace Engine {

void GarageFeature::Initialize() {
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::CarAvatar, [this](const IItemAmountFeature&) { OnCosmeticsUpdated.Raise(); }));
}

std::optional<CarAvatarCosmetics> GarageFeature::GetCurrentCarCosmetics() const {
    const auto& cars = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars;
    const auto owned = std::dynamic_pointer_cast<BaseItemMapFeature>(
        GetService<InventoryBingoService>()->GetItemFeature(ItemType::CarAvatar));
    const GameContentCarAvatar* best = nullptr;
    // The first car in the catalogue is taken without asking who owns it; after that only an owned
    // car of higher rarity replaces it. With rarities 1, 3, 3 and all owned, the second wins,
    // since a tie keeps the earlier one.
    for (const auto& [hri, car] : cars)
        if (!best || (owned && owned->GetAmount(std::string(hri)) > 0 && car->Rarity > best->Rarity)) best = car;
    return best ? std::optional(best->GenerateCarAvatarCosmetics()) : std::nullopt;
}

std::optional<CarAvatarCosmetics> GarageFeature::GetFirstCarCosmetics() const {
    const auto& cars = GetFeature<GameContentFeature>()->GetGameContentModel().CarAvatars;
    // Looks only at the catalogue, not at what is owned.
    return cars.IsEmpty() ? std::nullopt : std::optional(cars.begin()->second->GenerateCarAvatarCosmetics());
}

std::optional<CarAvatarCosmetics> GarageFeature::FromSharedCosmetics(const pellavo::SharedCosmetics& shared) const {
    const GameContentModel& content = GetFeature<GameContentFeature>()->GetGameContentModel();
    const GameContentCarAvatar* const car = content.CarAvatars.Find(shared.caravatar());
    if (!car) return std::nullopt;
    CarAvatarCosmetics cosmetics = car->GenerateCarAvatarCosmetics();
    // Starts from the car as it comes; a slot with an unknown addon is skipped and keeps what it
    // had.
    for (const auto& slot : shared.slots())
        if (const GameContentCarAddon* const addon = content.CarAddons.Find(slot.caraddon()))
            cosmetics.SetAddon(slot.id(), addon);
    return cosmetics;
}

}  // namespace Engine
