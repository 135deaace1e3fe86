// What a room's card shows.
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

    // Nothing where nothing is collected.
    const GameContentCollection* RoomCollection = nullptr;
    const GameContentCollection* ContinentCollection = nullptr;
    int RoomCollectionTier = 0;
    int ContinentCollectionTier = 0;
    const CollectibleDictionary& UserCollectibles;

    // The place, and who lives there.
    std::shared_ptr<const stage::Sprite> Postcard;
    std::shared_ptr<const stage::Sprite> Host;
    // Replaces the title.
    std::shared_ptr<const stage::Sprite> RoomTitleIcon;
    std::shared_ptr<const stage::Sprite> TourIcon;

    // Can be entered now, as far as the calendar goes.
    bool IsPlayable = false;
    bool TagLuckNumbers = false;
    // What the player has to achieve first. Empty for nothing.
    std::string UnlockAchievementName;

    bool IsLockedByLevel() const { return UserLevel < RoomData.UnlockLevelId; }
    bool IsLockedByAchievement() const { return !IsLockedByLevel() && !UnlockAchievementName.empty(); }
    bool IsLocked() const { return IsLockedByLevel() || IsLockedByAchievement(); }
};

}  // namespace Engine
