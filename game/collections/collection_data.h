// What a screen needs to show a collection: which set is open, and which collectibles the owner has.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/collections/collectible_item_feature.h"
#include "stage/core/enum.h"

namespace Engine {

struct GameContentCollectible;
struct GameContentCollection;

// How a collection is drawn: Puzzle and WorldTour as a jigsaw, all others as a shelf. The popup for collections can't
// show Stickers, Spookies and SpookiesBonus.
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
// Whether the collectibles are the pieces of an image.
bool IsPuzzle(const GameContentCollection& collection);

// The position in the set, from 0.
int IndexInSet(const GameContentCollection& collection, const GameContentCollectible& collectible);

// The name of a set's image. If the first set has "puzzle_201", the second has "puzzle_2011", and the third
// "puzzle_2012".
std::string PostcardOf(const GameContentCollection& collection, int tier);

struct CollectibleBall {
    char Letter;
    int Number;
    // The name of the shape in the theme.
    std::string Shape;
};
// Returns nullopt if the collection doesn't consist of balls.
std::optional<CollectibleBall> BallOf(
    const GameContentCollection& collection, const GameContentCollectible& collectible);

struct CollectionData {
    const GameContentCollection* Collection = nullptr;
    // The set that is shown. The catalogue calls a set "rolling group".
    int Tier = 1;
    CollectibleDictionary UserCollectibles;
    bool IsMyCollection = true;
    // Whether the set is shown at the end of a round. Nothing can be traded there, because the player hasn't claimed
    // the new collectibles yet.
    bool IsAfterRound = false;
    // Whether the popup for a collectible has a button that opens the whole collection. Set this for screens that show
    // a single set.
    bool LeadsToCollection = false;

    // Returns the collectibles of the set. Their order matters: copies of one can be traded for the next. Empty if
    // there is no such set.
    const std::vector<const GameContentCollectible*>& Set() const;
    int Owned() const;
    bool IsComplete() const;
    bool IsSaga() const;
    bool MayTrade() const { return IsMyCollection && !IsAfterRound; }
};

// Whether copies of a collectible can be traded for the next one. One copy must be left, and the last collectible of a
// set can't be traded.
bool CanTradeUp(const GameContentCollection& collection, const CollectibleDictionary& owned,
    const GameContentCollectible& collectible);
// Whether the player can exchange an ace for this collectible. They must have completed the previous set, and not yet
// this one. In the last set, they can still use aces after completing it.
bool CanUseAce(const GameContentCollection& collection, const CollectibleDictionary& owned,
    const GameContentCollectible& collectible);

}  // namespace Engine
