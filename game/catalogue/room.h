// Rooms, and the continents that they belong to.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "stage/core/enum.h"

namespace pellavo {
class ContinentRoom;
class ContinentRoomPregameProduct;
class Continent;
class ContinentGroup;
class Pattern;
class Room;
class Room_MinClientVersion;
class Room_PowerupCooldown;
}  // namespace pellavo

namespace Engine {

struct GameContentCollectible;

enum class RoomType {
    Tutorial = 0,
    Standard = 1,
    NoPowerUps = 2,
    Blackout = 3,
    SpeedBalls = 4,
    Nitro = 6,
    BlackoutNitroNoLightning = 7,
    Soda = 8,
    Scrumble = 9,
    Candy = 10,
    Gems = 11,
    Halloween = 12,
    Winter = 14,
    WinterIce = 15,
    Xox = 16,
    Easter = 17,
    Stickers = 18,
    BonAppetit = 19,
    Birds = 20,
    Reindeer = 21,
    Chimney = 22,
    WinterGames = 23,
    Cupid = 24,
    Parade = 25,
    OverTheRainbow = 26,
    EggRoll = 27,
    FlowerPower = 28,
    DriveIn = 29,
    IntoTheWild = 30,
    FairyForest = 32,
    SaintPatrickNew = 33,
};
BOOST_DESCRIBE_ENUM(RoomType, Tutorial, Standard, NoPowerUps, Blackout, SpeedBalls, Nitro, BlackoutNitroNoLightning,
    Soda, Scrumble, Candy, Gems, Halloween, Winter, WinterIce, Xox, Easter, Stickers, BonAppetit, Birds, Reindeer,
    Chimney, WinterGames, Cupid, Parade, OverTheRainbow, EggRoll, FlowerPower, DriveIn, IntoTheWild, FairyForest,
    SaintPatrickNew)

struct GameContentRoom {
    // Rooms with this id or a higher one belong to sagas.
    static constexpr int SagasRoomIdsRange = 60000;

    // The catalogue has an old and a new table of rooms. `newer` is the room's row in the new one, or an empty message
    // if it has none there.
    GameContentRoom(const pellavo::ContinentRoom& row, const pellavo::Room& newer);

    int Id;
    const std::string& Name;
    int ContinentId;
    int CollectionId;
    int CardPriceCurrencyId;
    // The level and the achievement that players need to enter the room. The achievement is 0 if none is needed.
    int UnlockLevelId;
    int UnlockAchievementId;
    int MaxShadowTier;
    int IntermissionShowPattern;
    int FeaturedRoomsDisplayOrderId;
    bool IsHighRollersRoom;
    Engine::RoomType RoomType;
    bool IsTutorialRoom;
    bool IsSagaRoom;

    const std::string& AssetName;
    const std::string& Hri;
    const pellavo::Room_PowerupCooldown& PowerupCooldown;
    bool SinglePlayer;
    int IntermissionInMs;
    int DelayBetweenBallsInMs;
    // The highest tier of the room's collection that players can collect. Below 1 if there is no limit.
    // `RollingGroupLimitSystem` is for staff accounts, `RollingGroupLimit` for all other players.
    int RollingGroupLimitSystem;
    int RollingGroupLimit;
    const pellavo::Room_MinClientVersion& MinClientVersions;
    // The newest client version that may enter. 0 if there is no limit.
    int MaxClientVersion = 0;
    bool ShowUnlockPopup;
    // Milliseconds since 1970, or 0 if not set.
    std::int64_t WebappStartsAt;
    std::int64_t AllStartsAt;
    std::int64_t AllEndsAt;

    std::vector<const GameContentCollectible*> ShadowCollectibles;
    std::vector<const pellavo::ContinentRoomPregameProduct*> PregameProducts;
    std::vector<const pellavo::Pattern*> AdditionalPatterns;
};

// A group of rooms: all rooms of a continent, or the current room of a saga.
struct RoomGroup {
    std::vector<const GameContentRoom*> Rooms;
};

struct GameContentContinent : RoomGroup {
    explicit GameContentContinent(const pellavo::Continent& row);

    int Id;
    const std::string& Name;
    const std::string& Description;
    bool IsActive;
    int DisplayOrderId;
    const std::string& LobbyTexture;
    // The id of the continent's collection. 0 or less if it has none.
    int CollectionId;
    int ContinentGroupId;
};

struct GameContentContinentGroup {
    explicit GameContentContinentGroup(const pellavo::ContinentGroup& row);

    int Id;
    const std::string& Name;
    // The continents of this group.
    std::vector<const GameContentContinent*> RoomGroups;
};

}  // namespace Engine
