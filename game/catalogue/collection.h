// The collections that players complete in rooms and on continents, and the achievements for that.
#pragma once

#include <string>
#include <vector>

#include "stage/core/ordered_map.h"

namespace pellavo {
class Achievement;
class Card;
class Collectible;
class Collection;
class Package;
}  // namespace pellavo

namespace Engine {

struct GameContentContinent;
struct GameContentRoom;

struct GameContentCollectible {
    explicit GameContentCollectible(const pellavo::Collectible& row);

    int Id;
    const std::string& Name;
    const std::string& TextureName;
    int Rank;
    // The tier that the collectible belongs to.
    int RollingGroupId;
    int ObtainableInMuseum;
    // Whether the collectible can't be sent to friends.
    bool IsExclusive;
};

struct GameContentCollection {
    explicit GameContentCollection(const pellavo::Collection& row);

    int Id;
    const std::string& Name;
    const std::string& IconTexture;
    const std::string& PuzzleTexture;
    int CollectiblesTradeupRatio;
    int CollectionDisplayTypeId;
    bool IsWorldTour;
    bool ShowInPassport;
    bool FbStoryRequestEnabled;
    bool FbStoryShareEnabled;
    bool SendToFriendEnabled;

    // The collectibles of each tier. The catalogue calls a tier "rolling group".
    stage::OrderedMap<int, std::vector<const GameContentCollectible*>> Collectibles;
    // The achievement for completing each tier, by the id of the tier. Both ids are numbers written as text.
    stage::OrderedMap<std::string, std::string> RollingGroupsCompletionAchievementIds;

    // The continent and the room that have this collection. Each is null if there is none.
    const GameContentContinent* Continent = nullptr;
    const GameContentRoom* Room = nullptr;
};

struct GameContentAchievement {
    explicit GameContentAchievement(const pellavo::Achievement& row);

    int Id;
    const std::string& Name;
    const std::string& TextureId;
    bool FbStoryShareEnabled;
    // The reward. Null if there is none.
    const pellavo::Package* Package = nullptr;
};

struct GameContentCard {
    explicit GameContentCard(const pellavo::Card& row);

    const std::string& Id;
    const std::string& Hri;
    int CollectibleId;
    const std::string& Pack;
};

}  // namespace Engine
