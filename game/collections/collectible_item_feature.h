// The collectibles that the player has, and their progress in the collections.
#pragma once

#include <map>

#include "framework/engine.h"
#include "game/inventory/item_feature.h"
#include "game/inventory/joint_claims.h"

namespace Foundation {
class SpriteHolder;
}
namespace pellavo {
class CollectibleTradeAllResponse_Trade;
}

namespace Engine {

struct BuddyUser;
struct GameContentCollectible;
struct GameContentCollection;
struct GameContentModel;

// The number of copies of each collectible, by its id. Never below 0.
class CollectibleDictionary {
public:
    std::int64_t operator[](int collectibleId) const {
        const auto found = _collectibles.find(collectibleId);
        return found == _collectibles.end() ? 0 : found->second;
    }
    void Set(int collectibleId, std::int64_t count) { _collectibles[collectibleId] = std::max<std::int64_t>(count, 0); }
    void Add(int collectibleId, std::int64_t amount);
    std::int64_t Sum() const;
    const std::map<int, std::int64_t>& Counts() const { return _collectibles; }

private:
    std::map<int, std::int64_t> _collectibles;
};

// The progress in one tier of a collection.
struct CollectionTier {
    int Tier = 1;
    int Achieved = 0;
    int Total = 0;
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

class CollectibleItemFeature final : public BaseItemFeature<pellavo::Item> {
public:
    // Raised with the id of a collectible after the player has gained or lost copies of it.
    stage::Event<int> OnCollectibleAdded;

    CollectibleItemFeature() : BaseItemFeature(ItemType::Collectible) {}

    const CollectibleDictionary& UserCollectibles() const { return _userCollectibles; }
    std::int64_t GetAmount() const override { return _userCollectibles.Sum(); }

    // The collection that the collectible belongs to, or null.
    const GameContentCollection* TryGetCollectibleCollection(int collectibleId) const;
    int GetCollectibleTier(const GameContentCollection& collection, int collectibleId) const;

    // The tier that the player is working on: the first incomplete one. If all open tiers are complete, it is the last
    // open tier.
    CollectionTier GetCurrentTier(int collectionId) const;
    CollectionTier GetCurrentTier(const GameContentCollection& collection) const {
        return GetCurrentTier(collection, _userCollectibles);
    }
    CollectionTier GetCurrentTier(const GameContentCollection& collection, const CollectibleDictionary& owned) const;

    // Whether this tier can be collected yet. Some rooms open their last tiers later.
    bool IsTierOpen(const GameContentCollection& collection, int tier) const {
        const int limit = TierLimit(collection);
        return limit < 1 || tier <= limit;
    }
    bool IsCollectionTierComplete(const GameContentCollection& collection, int tier) const;
    bool IsCollectionComplete(const GameContentCollection& collection) const;
    // Whether the player has completed all collections of the continent: its own, and those of its rooms.
    bool IsContinentComplete(int continentId) const;
    // Returns how many different collectibles the player has (x), and how many there are to collect (y).
    stage::Vector2 CalculateContinentProgress(int continentId) const;

    // Loads the images of a collection. If it has none of its own, the common ones are used.
    void LoadCollectibleSprites(int collectionId, ResultCallbackOf<SpriteHolder> onComplete);
    // Loads the image of a collectible. Cuts it out of a larger image if the collectible is a piece of a jigsaw. If the
    // collection has no images of its own, loads the common image for the collectible's rank.
    void LoadCollectibleSprite(const GameContentCollectible& collectible, SpriteCallback onComplete);
    // Loads the image that a set's pieces are cut from. It is plain white if the set has none.
    void LoadPostcard(const GameContentCollection& collection, int tier, SpriteCallback onComplete);
    void LoadCollectionIcon(const GameContentCollection& collection, SpriteCallback onComplete);
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

    // Calls back even if the server doesn't answer. Descriptions that aren't known are then empty.
    void GetCollectibleDescriptions(
        const std::vector<int>& collectibleIds, ResultCallbackOf<std::map<int, CollectibleDescriptionData>> onComplete);
    // Trades several copies of a collectible for one copy of the next collectible in its set.
    void TradeUpCollectible(int collectibleId, ResultCallbackOf<TradeUpResponseData> onComplete);
    // Trades all that can be traded in a set. If this is called again before the answer arrives, only one trade is
    // made, and both callers are called back.
    void TradeAllCollectibles(int collectionId, int tier, ResultCallbackOf<TradeAllResponseData> onComplete);
    // Lets the player choose up to `limit` friends, who each get a copy. Doesn't call back if the player cancels.
    void SendCollectibleToFriend(int collectibleId, std::int64_t limit, ResultCallback onSent);
    // Sends one copy to each friend. The player loses the copies immediately, and gets them back if sending fails.
    void SendCollectible(int collectibleId, const std::vector<BuddyUser>& friends, ResultCallback onSent);

    void SetData(const pellavo::Items& items) override;
    void Reset() override { _userCollectibles = {}; }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;

private:
    void Initialize() override;
    // Loads the images of the collectibles that the player has won in the last round. They must be ready when the
    // player claims their rewards, and pieces of jigsaws have to be cut out first.
    void KeepWonPictures();
    // Shows the collectibles that the player has won in the last round: first each new one, then the sets that they
    // belong to.
    void ShowAchievedCollectiblesPopup();
    void OnSent(const Result<>& sent, int collectibleId, const std::vector<BuddyUser>& friends);

    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Item& item) const override;

    void Deposit(int collectibleId, std::int64_t amount);
    void CutPuzzlePiece(
        const GameContentCollection& collection, const GameContentCollectible& collectible, SpriteCallback onComplete);
    const GameContentModel& Content() const;
    // The highest tier that can be collected. Below 1 if there is no limit.
    int TierLimit(const GameContentCollection& collection) const;
    std::vector<const GameContentCollection*> GetContinentsAllCollections(int continentId) const;

    CollectibleDictionary _userCollectibles;
    JointClaims<Result<TradeUpResponseData>> _trades;
    JointClaims<Result<TradeAllResponseData>> _tradesOfSets;
    std::map<int, CollectibleDescriptionData> _collectibleDescriptions;
    // Pieces that have been cut out. They are kept for as long as a screen shows them.
    std::map<int, std::weak_ptr<const stage::Sprite>> _puzzlePieces;
    // Keeps the images of the collectibles won in the last round in memory.
    std::vector<std::shared_ptr<const stage::Sprite>> _wonPictures;
};

}  // namespace Engine
