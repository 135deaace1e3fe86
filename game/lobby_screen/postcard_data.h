// What a room's postcard shows.
#pragma once

#include <memory>
#include <string>

#include "game/catalogue/room.h"

namespace stage {
class Sprite;
}

namespace Engine {

class CollectibleDictionary;
struct GameContentCollection;

struct PostcardData {
    const GameContentRoom& RoomData;
    const GameContentContinent& Continent;
    int UserLevel = 1;

    // Null if there are no souvenirs to collect.
    const GameContentCollection* RoomCollection = nullptr;
    const GameContentCollection* ContinentCollection = nullptr;
    int RoomCollectionTier = 0;
    int ContinentCollectionTier = 0;
    const CollectibleDictionary& UserCollectibles;

    // The images of the place, and of the ball that lives there.
    std::shared_ptr<const stage::Sprite> Postcard;
    std::shared_ptr<const stage::Sprite> Host;
    // Replaces the room's name, unless it is null.
    std::shared_ptr<const stage::Sprite> RoomTitleIcon;
    std::shared_ptr<const stage::Sprite> TourIcon;

    // Whether the room is open at the moment. The player's level and achievements are not considered here.
    bool IsPlayable = false;
    bool TagLuckNumbers = false;
    // The achievement that the player still needs to enter the room. Empty for none.
    std::string UnlockAchievementName;

    bool IsLockedByLevel() const { return UserLevel < RoomData.UnlockLevelId; }
    bool IsLockedByAchievement() const { return !IsLockedByLevel() && !UnlockAchievementName.empty(); }
    bool IsLocked() const { return IsLockedByLevel() || IsLockedByAchievement(); }
};

}  // namespace Engine
