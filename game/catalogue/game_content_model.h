// Records of the game's content, in tables by key. The other headers in this folder define most kinds of records.
//
//     const GameContentRoom* room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
//
// You may keep a pointer to a record: it stays valid after a newer catalogue has been loaded.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "game/catalogue/content_table.h"

namespace pellavo {
class Level;
class RoomDiscount;
class TimedBooster;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;
struct GameContentAchievement;
struct GameContentBadge;
struct GameContentCarAddon;
struct GameContentCarAvatar;
struct GameContentCard;
struct GameContentCardMinigame;
struct GameContentChest;
struct GameContentCollectible;
struct GameContentCollection;
struct GameContentContinent;
struct GameContentContinentGroup;
struct GameContentCountry;
struct GameContentPackage;
struct GameContentPrize;
struct GameContentProfilePicture;
struct GameContentRandomPackage;
struct GameContentRoom;
struct GameContentTimeRange;

struct GameContentModel {
    template <class Record>
    using ById = ContentTable<int, Record>;
    template <class Record>
    using ByText = ContentTable<std::string_view, Record>;

    ById<GameContentContinent> Continents;
    std::vector<const GameContentCollection*> Collections;
    ById<GameContentAchievement> Achievements;
    ById<GameContentCollectible> Collectibles;
    ById<GameContentCollection> CollectionsById;
    ById<GameContentRoom> Rooms;
    ById<GameContentContinentGroup> ContinentGroups;
    ById<GameContentPrize> PrizePackages;
    std::vector<const GameContentCountry*> Countries;
    ByText<GameContentProfilePicture> ProfilePictures;
    ByText<GameContentPackage> Packages;
    ByText<GameContentPackage> PackagesByHri;
    ByText<GameContentShopPack> ShopPacks;
    ByText<GameContentShopPack> ShopPacksByHri;
    ByText<GameContentTimeRange> TimeRanges;
    ByText<GameContentChest> ChestsByHri;
    ByText<pellavo::TimedBooster> TimedBoosters;
    ByText<std::string> MinigameTokenTextures;
    ByText<GameContentCarAvatar> CarAvatars;
    ByText<GameContentCarAddon> CarAddons;
    ByText<GameContentBadge> Badges;
    ByText<GameContentCardMinigame> CardMinigames;
    // The key is the card's CollectibleId, not its Id.
    ById<GameContentCard> Cards;
    ById<pellavo::Level> Levels;
    ByText<GameContentRandomPackage> RandomPackages;
    ByText<pellavo::RoomDiscount> RoomDiscounts;

    // Owns the records that the tables point to, except those that are rows of the catalogue.
    std::shared_ptr<const void> Records;
};

}  // namespace Engine
