// Cars and their add-ons.
#pragma once

#include <string>
#include <vector>

#include "stage/core/enum.h"
#include "stage/core/ordered_map.h"

namespace pellavo {
class CarAddon;
class CarAvatar;
}  // namespace pellavo

namespace Engine {

class CarAvatarCosmetics;
class GameContentShopPack;
struct GameContentCarAvatar;
struct GameContentPackage;

enum class CarRarity { Common = 1, Uncommon, Rare, Epic, Legendary };
BOOST_DESCRIBE_ENUM(CarRarity, Common, Uncommon, Rare, Epic, Legendary)

struct GameContentCarAddon {
    static constexpr const char* TypeLimited = "limited";
    static constexpr const char* TypeGlobal = "global";
    static constexpr const char* IconSuffix = "_Icon";
    static constexpr const char* ShopPackPreviewSuffix = "_ShopPack";

    GameContentCarAddon(const pellavo::CarAddon& row, const GameContentShopPack* shopPack);

    // The price in the game's own currencies. Null if the add-on costs real money, or isn't for sale.
    const GameContentPackage* Price() const;
    std::string IconAssetName() const { return AssetName + IconSuffix; }
    std::string ShopPackPreviewAssetName() const { return AssetName + ShopPackPreviewSuffix; }

    const std::string& Hri;
    const std::string& Name;
    const std::string& Description;
    const std::string& Type;
    const std::string& AssetName;
    CarRarity Rarity;
    bool IsTrophy;
    // Whether the add-on fits every car. If so, `GlobalSlotId` is its slot on all of them.
    bool IsGlobal;
    const std::string& GlobalSlotId;
    const GameContentShopPack* ShopPack;
    // The last car in the catalogue that lists this add-on. Null if there is none.
    const GameContentCarAvatar* ParentCarAvatar = nullptr;
};

struct CarAvatarSlot {
    static constexpr const char* SkinSlot = "skin";
    static constexpr const char* ParticlesSlot = "particles";
    static constexpr const char* FlagSlot = "flag";
    static constexpr const char* WheelsSlot = "wheels";

    std::string Id;
    // The position among the car's slots, not counting the slot for skins.
    int Index = 0;
    std::vector<const GameContentCarAddon*> Addons;
};

struct GameContentCarAvatar {
    explicit GameContentCarAvatar(const pellavo::CarAvatar& row);

    const CarAvatarSlot* GetSlot(const std::string& slotId) const { return Slots.Find(slotId); }
    const CarAvatarSlot* GetSkins() const { return GetSlot(CarAvatarSlot::SkinSlot); }
    // The car's slots, except the slot for skins and those for global add-ons.
    std::vector<const CarAvatarSlot*> GetAttachmentSlots() const;
    // Null for a car without skins.
    const GameContentCarAddon* DefaultSkin() const;
    // The car with its default skin, and no other add-ons.
    CarAvatarCosmetics GenerateCarAvatarCosmetics() const;

    const std::string& Hri;
    const std::string& Name;
    const std::string& Description;
    const std::string& AssetName;
    CarRarity Rarity;
    stage::OrderedMap<std::string, CarAvatarSlot> Slots;
};

}  // namespace Engine
