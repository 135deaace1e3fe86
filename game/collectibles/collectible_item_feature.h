// The pieces of collections that the player holds, and how far that brings him.
#pragma once

#include <map>

#include "framework/engine.h"
#include "game/inventory/item_feature.h"

namespace pellavo {
// Only declared here, to keep the protocol header out of this one. Code that creates, copies or
// destroys a TradeAllResponseData must include cmdDataCollectibleTradeAll.pb.h.
class CollectibleTradeAllResponse_Trade;
}

namespace Engine {

struct GameContentCollection;

// How many of each, by the collectible's id. Never below 0.
class CollectibleDictionary {
public:
    // Uses find, so asking for a collectible that the player doesn't hold gives 0 and adds no
    // entry.
    std::int64_t operator[](int collectibleId) const {
        const auto found = _collectibles.find(collectibleId);
        return found == _collectibles.end() ? 0 : found->second;
    }
    // Replaces the count instead of adding to it. A negative count is stored as 0: Set(7, -2)
    // makes [7] return 0.
    void Set(int collectibleId, std::int64_t count) { _collectibles[collectibleId] = std::max<std::int64_t>(count, 0); }

private:
    std::map<int, std::int64_t> _collectibles;
};

// How far one tier of a collection is.
struct CollectionTier {
    int Tier = 1;
    int Achieved = 0;
    int Total = 0;
    // Having more than the total also counts as completed, and so does a tier with nothing to
    // collect, such as a default one with 0 of 0.
    bool Completed() const { return Achieved >= Total; }
};

struct CollectibleDescriptionData {
    std::string Description;
    std::string FbRequestUrl;
};

struct TradeUpResponseData {
    int CollectibleId = 0;
    int RewardedCollectibleId = 0;
    int TradeRatio = 0;
};

struct TradeAllResponseData {
    std::vector<pellavo::CollectibleTradeAllResponse_Trade> Trades;
};

class CollectibleItemFeature final : public BaseItemMapFeature {
public:
    CollectibleItemFeature() : BaseItemMapFeature(ItemType::Collectible) {}

    // Returns a reference to the feature's own dictionary, so it shows later changes and must not
    // outlive the feature.
    const CollectibleDictionary& UserCollectibles() const { return _userCollectibles; }

    // Callers must check for null before they use the collection.
    const GameContentCollection* TryGetCollectibleCollection(int) const { return nullptr; }
    int GetCollectibleTier(const GameContentCollection&, int) const { return 1; }
    // Gives a default tier: number 1, with 0 of 0 achieved.
    CollectionTier GetCurrentTier(int) const { return {}; }
    bool IsContinentComplete(int) const { return false; }
    // Collected, and all there are.
    stage::Vector2 CalculateContinentProgress(int) const { return {}; }
    void LoadCollectionIcon(const GameContentCollection& collection, SpriteCallback onComplete);

    void GetCollectibleDescriptions(const std::vector<int>& collectibleIds,
                                    ResultCallbackOf<std::map<int, CollectibleDescriptionData>> onComplete);
    void TradeUpCollectible(int collectibleId, ResultCallbackOf<TradeUpResponseData> onComplete);
    void TradeAllCollectibles(int collectionId, int tier, ResultCallbackOf<TradeAllResponseData> onComplete);

private:
    CollectibleDictionary _userCollectibles;
};

}  // namespace Engine
