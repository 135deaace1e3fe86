// A collection that somebody has opened: whose things those are, and which of its sets shows.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/collections/collectible_item_feature.h"
#include "stage/core/enum.h"

namespace Engine {

struct GameContentCollectible;
struct GameContentCollection;

// How a collection is drawn. Whatever the catalogue names besides stands on a shelf.
enum class CollectionDisplayType {
    Collection = 1,
    Puzzle = 2,
    Balls = 3,
    Stickers = 4,
    WorldTour = 5,
    Dishes = 6,
    Buttons = 8,
    Collection15 = 11,
    Spookies = 91,
    SpookiesBonus = 904,
};
BOOST_DESCRIBE_ENUM(CollectionDisplayType, Collection, Puzzle, Balls, Stickers, WorldTour, Dishes, Buttons,
    Collection15, Spookies, SpookiesBonus)

CollectionDisplayType DisplayTypeOf(const GameContentCollection& collection);
// Its things are pieces of one picture.
bool IsPuzzle(const GameContentCollection& collection);

// Where it stands in its set, from 0.
int IndexInSet(const GameContentCollection& collection, const GameContentCollectible& collectible);

// The picture of a set: "puzzle_201", "puzzle_2011", "puzzle_2012".
std::string PostcardOf(const GameContentCollection& collection, int tier);

struct CollectibleBall {
    char Letter;
    int Number;
    // Of the theme.
    std::string Shape;
};
// Nothing for a collection of other things.
std::optional<CollectibleBall> BallOf(
    const GameContentCollection& collection, const GameContentCollectible& collectible);

struct CollectionData {
    const GameContentCollection* Collection = nullptr;
    // The set that shows. Each rolling group of the catalogue is one.
    int Tier = 1;
    CollectibleDictionary UserCollectibles;
    bool IsMyCollection = true;
    // The things are on their way to the player, and nothing can be traded yet.
    bool IsAfterRound = false;
    // For a set that stands on a screen of its own: whoever looks closely at a thing is led to the whole collection.
    bool LeadsToCollection = false;

    // The collectibles of the set, each made from doubles of the one before. Empty when there is no such set.
    const std::vector<const GameContentCollectible*>& Set() const;
    int Owned() const;
    bool IsComplete() const;
    bool IsSaga() const;
    bool MayTrade() const { return IsMyCollection && !IsAfterRound; }
};

// One of them stays, and something must come after it.
bool CanTradeUp(const GameContentCollection& collection, const CollectibleDictionary& owned,
    const GameContentCollectible& collectible);
// An ace completes the first set that isn't, or goes into the last when all are.
bool CanUseAce(const GameContentCollection& collection, const CollectibleDictionary& owned,
    const GameContentCollectible& collectible);

}  // namespace Engine
