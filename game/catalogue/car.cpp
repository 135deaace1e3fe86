/*
 * Turns catalogue rows into cars and add-ons, and picks the skin that a car wears by default. The
 * text members refer to strings inside the row, so the row must outlive the object. A car is built
 * without slots, and DefaultSkin returns null until its skin slot is filled.
 */
#include "game/catalogue/car.h"

#include "content/gcCarAddon.pb.h"
#include "content/gcCarAvatar.pb.h"
#include "game/catalogue/car_avatar_cosmetics.h"
#include "game/catalogue/shop_pack.h"

namespace Engine {

GameContentCarAddon::GameContentCarAddon(const pellavo::CarAddon& row, const GameContentShopPack* shopPack)
    : Hri(row.hri()),
      Name(row.name()),
      Description(row.description()),
      Type(row.type()),
      AssetName(row.assetname()),
      Rarity(static_cast<CarRarity>(row.rarity())),
      IsTrophy(row.istrophy()),
      IsGlobal(Type == TypeGlobal),
      GlobalSlotId(row.globalslotid()),
      ShopPack(shopPack) {}

const GameContentPackage* GameContentCarAddon::Price() const { return ShopPack ? ShopPack->PricePackage : nullptr; }

GameContentCarAvatar::GameContentCarAvatar(const pellavo::CarAvatar& row)
    : Hri(row.hri()),
      Name(row.name()),
      Description(row.description()),
      AssetName(row.assetname()),
      Rarity(static_cast<CarRarity>(row.rarity())) {}

std::vector<const CarAvatarSlot*> GameContentCarAvatar::GetAttachmentSlots() const {
    std::vector<const CarAvatarSlot*> slots;
    // The first add-on decides for the whole slot: if it is global, the slot is left out. A slot
    // without add-ons is kept.
    for (const auto& [id, slot] : Slots)
        if (id != CarAvatarSlot::SkinSlot && (slot.Addons.empty() || !slot.Addons.front()->IsGlobal))
            slots.push_back(&slot);
    return slots;
}

const GameContentCarAddon* GameContentCarAvatar::DefaultSkin() const {
    const CarAvatarSlot* const skins = GetSkins();
    return skins && !skins->Addons.empty() ? skins->Addons.front() : nullptr;
}

CarAvatarCosmetics GameContentCarAvatar::GenerateCarAvatarCosmetics() const {
    CarAvatarCosmetics cosmetics(*this);
    // For a car without skins this passes null, which leaves the new car with no parts.
    cosmetics.SetAddon(CarAvatarSlot::SkinSlot, DefaultSkin());
    return cosmetics;
}

}  // namespace Engine
