// What players collect in rooms and on continents, and what completing it is worth.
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
    // The tier that it belongs to.
    int RollingGroupId;
    int ObtainableInMuseum;
    // Cannot be sent to friends.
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

    // Its tiers: the collectibles of each rolling group.
    stage::OrderedMap<int, std::vector<const GameContentCollectible*>> Collectibles;
    // Rolling group to the achievement for completing it; both are numbers in decimal.
    stage::OrderedMap<std::string, std::string> RollingGroupsCompletionAchievementIds;

    // Where it is collected. Nothing when no place has it.
    const GameContentContinent* Continent = nullptr;
    const GameContentRoom* Room = nullptr;
};

struct GameContentAchievement {
    explicit GameContentAchievement(const pellavo::Achievement& row);

    int Id;
    const std::string& Name;
    const std::string& TextureId;
    bool FbStoryShareEnabled;
    // Nothing when it is an honour only.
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
