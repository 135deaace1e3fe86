/*
 * Answers questions about collections from the catalogue and the player's counts: how a collection
 * is drawn, where a collectible stands in its set, and what can be traded or claimed. The
 * functions change nothing and keep no state apart from one empty list. A collectible's
 * RollingGroupId is the key of its set throughout.
 */
#include "game/collections/collection_data.h"

#include <algorithm>

#include "game/catalogue/collection.h"
#include "game/catalogue/room.h"

namespace Engine {

namespace {

// True for an empty set, so IsComplete is also true for a set that doesn't exist.
bool HasAll(const std::vector<const GameContentCollectible*>& set, const CollectibleDictionary& owned) {
    return std::ranges::all_of(set, [&](const auto* collectible) { return owned[collectible->Id] > 0; });
}

}  // namespace

CollectionDisplayType DisplayTypeOf(const GameContentCollection& collection) {
    return static_cast<CollectionDisplayType>(collection.CollectionDisplayTypeId);
}

bool IsPuzzle(const GameContentCollection& collection) {
    const CollectionDisplayType type = DisplayTypeOf(collection);
    return type == CollectionDisplayType::Puzzle || type == CollectionDisplayType::WorldTour;
}

// The set must exist. If the collectible isn't in it, the result is the size of the set, which is
// no valid index.
int IndexInSet(const GameContentCollection& collection, const GameContentCollectible& collectible) {
    const auto& set = *collection.Collectibles.Find(collectible.RollingGroupId);
    const auto isIt = [&](const auto* other) { return other->Id == collectible.Id; };
    return static_cast<int>(std::ranges::find_if(set, isIt) - set.begin());
}

std::string PostcardOf(const GameContentCollection& collection, int tier) {
    return collection.PuzzleTexture + (tier > 1 ? std::to_string(tier - 1) : "");
}

std::optional<CollectibleBall> BallOf(
    const GameContentCollection& collection, const GameContentCollectible& collectible) {
    constexpr std::string_view Letters = "BINGO", Shapes = "bingo";
    constexpr int BallsOfLetter = 15;
    // Group 0 becomes a huge number in the unsigned type, so the single comparison below rejects
    // groups under 1 and over 5.
    const auto column = static_cast<std::size_t>(collectible.RollingGroupId - 1);
    if (DisplayTypeOf(collection) != CollectionDisplayType::Balls || column >= Letters.size()) return {};
    // Each letter covers 15 numbers. The fifth collectible of group 3 has column 2 and index 4,
    // which gives 2 * 15 + 4 + 1 = 35 with the letter N.
    const int number = static_cast<int>(column) * BallsOfLetter + IndexInSet(collection, collectible) + 1;
    return CollectibleBall{Letters[column], number, std::string("ball-") + Shapes[column]};
}

const std::vector<const GameContentCollectible*>& CollectionData::Set() const {
    // Static, because the method returns a reference that must outlive the call.
    static const std::vector<const GameContentCollectible*> none;
    const auto* const set = Collection ? Collection->Collectibles.Find(Tier) : nullptr;
    return set ? *set : none;
}

// Counts different collectibles, so extra copies add nothing.
int CollectionData::Owned() const {
    return static_cast<int>(std::ranges::count_if(
        Set(), [this](const auto* collectible) { return UserCollectibles[collectible->Id] > 0; }));
}

bool CollectionData::IsComplete() const { return HasAll(Set(), UserCollectibles); }

bool CollectionData::IsSaga() const { return Collection->Room && Collection->Room->IsSagaRoom; }

bool CanTradeUp(const GameContentCollection& collection, const CollectibleDictionary& owned,
    const GameContentCollectible& collectible) {
    const auto* const set = collection.Collectibles.Find(collectible.RollingGroupId);
    // More than the ratio is needed, not just as many: with a ratio of 3 the player needs 4 copies
    // and keeps 1. A ratio of 0 turns trading off.
    return set && set->back()->Id != collectible.Id && collection.CollectiblesTradeupRatio > 0 &&
           owned[collectible.Id] > collection.CollectiblesTradeupRatio;
}

bool CanUseAce(const GameContentCollection& collection, const CollectibleDictionary& owned,
    const GameContentCollectible& collectible) {
    const int tier = collectible.RollingGroupId;
    const auto* const set = collection.Collectibles.Find(tier);
    if (!set) return false;
    const auto* const before = collection.Collectibles.Find(tier - 1);
    const bool isLast = std::prev(collection.Collectibles.end())->first == tier;
    // A full set takes aces only if it is the final entry. An unfinished one needs a full set
    // before it, or none at all, as with the first.
    return HasAll(*set, owned) ? isLast : !before || HasAll(*before, owned);
}

}  // namespace Engine
